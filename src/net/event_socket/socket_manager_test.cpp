/*
 * Runs socket managers against test servers and checks the events they raise as well as the
 * packets the servers record. The clock is frozen, so a test advances it by hand to reach a ping,
 * a timeout or a reconnection, and pumps updates until a state or an entry appears. `_log` holds
 * what the root socket's handlers saw, in order; Make leaves the first events in it, while Connect
 * waits for the connection and then clears it. Most tests use TestEventServer, and OfferUpgrade
 * scripts the server's side where the order of steps within an upgrade matters.
 */
#include "net/event_socket/socket_manager.h"

#include <future>

#include "engine/base/clock.h"
#include "net/hub/testing.h"
#include "net/testing/test_event_server.h"

namespace net {
namespace {

using engine::Clock;
using engine::TimeSpan;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using enum SocketManagerState;

// The `&` in the session id shows whether URIs escape it. The empty list of upgrades keeps a
// manager on polling, and the times are in milliseconds: a ping every 25 s, with 5 s for its
// answer.
const std::string NoUpgrades = R"({"sid":"a&b","upgrades":[],"pingInterval":25000,"pingTimeout":5000})";

class SocketManagerTest : public HubTest {
 protected:
  // From here on, delays measured with this clock pass when a test advances it, however long the
  // test really takes.
  SocketManagerTest() { Clock::Freeze(); }
  ~SocketManagerTest() override { Clock::Unfreeze(); }

  // Opens a manager whose root socket logs all events.
  std::unique_ptr<SocketManager> Make(const TestEventServer& server, SocketOptions options = {}) {
    // This overrides the caller's options, so that a reconnection is due after exactly 1 s, 2 s
    // and so on.
    options.DelayJitter = 0;
    auto manager = std::make_unique<SocketManager>(Uri(server.Address()), std::move(options));
    // With AutoConnect, the first "connecting" is raised within this call, before a handler is
    // attached. That is why the logs of first connections begin with "connect".
    const auto root = manager->GetRootSocket();
    for (const std::string event : {"connecting", "connect", "connect_error", "connect_timeout", "disconnect",
                                    "reconnect", "reconnect_attempt", "reconnect_failed", "reconnecting"}) {
      root->On(event, [this, event](auto&&...) { _log.push_back(event); });
    }
    // Errors are logged by their message instead of the event's name, so tests can tell them
    // apart.
    root->On("error", [this](auto&, auto&, const ValueList& arguments) {
      _log.push_back(arguments.at(0).As<EventSocketError>().what());
    });
    root->On("say", [this](auto&, const SocketPacket& packet, const ValueList& arguments) {
      // The entry is the arguments as JSON, followed by the attachments in angle brackets. An
      // attachment "picture" and an empty one end it with `<picture><>`.
      _log.push_back("say " + Value(arguments).ToText());
      for (const Bytes& bytes : packet.Attachments) _log.back() += "<" + std::string(AsText(bytes)) + ">";
    });
    return manager;
  }
  // As the log is empty afterwards, a later wait for "connect" can only be met by a new
  // connection. An upgrade may still be going on when this returns.
  std::unique_ptr<SocketManager> Connect(const TestEventServer& server, SocketOptions options = {}) {
    auto manager = Make(server, std::move(options));
    EXPECT_TRUE(UpdateUntilLogged("connect"));
    _log.clear();
    return manager;
  }

  using HubTest::UpdateUntil;
  static bool UpdateUntil(const SocketManager& manager, SocketManagerState state) {
    return UpdateUntil([&] { return manager.State() == state; });
  }
  static bool UpdateUntilClosed(const SocketManager& manager) {
    // The state alone is not enough, because the request with the disconnect packet can still be
    // under way after the manager has closed.
    return UpdateUntil([&] { return manager.State() == Closed && ActiveConnections() == 0; });
  }
  static bool UpdateUntilCounted(const TestEventServer& server, const std::string& entry, int count = 1) {
    // The count must match exactly, so a packet that was sent too often is not accepted as a
    // success.
    return UpdateUntil([&] { return server.Count(entry) == count; });
  }
  bool UpdateUntilLogged(const std::string& entry) {
    // This searches the whole log, so an old entry would end the wait at once. Tests that wait for
    // the same entry again clear the log first.
    return UpdateUntil([&] { return std::ranges::find(_log, entry) != _log.end(); });
  }

  std::vector<std::string> _log;
};

// The same conversation runs three times: over polling with no upgrade on offer, over a web socket
// from the start, and over polling that turns into a web socket.
TEST_F(SocketManagerTest, WorksOverEachTransport) {
  for (const std::string way : {"polling", "web socket", "polling, then web socket"}) {
    SCOPED_TRACE(way);
    TestEventServer server;
    if (way == "polling") server.Handshake = NoUpgrades;
    server.WritesLengthsInDigits = way == "polling";
    const bool isSocket = way == "web socket";
    _log.clear();
    const auto manager =
        Make(server, {.TransportKind = isSocket ? EventTransportKind::WebSocket : EventTransportKind::Polling});
    const auto chat = manager->GetSocket("/chat");
    // The server has not admitted this socket yet. Emit still returns true, as the event is queued
    // until then.
    EXPECT_TRUE(chat->Emit("early"));
    ASSERT_TRUE(UpdateUntilCounted(server, R"(42/chat,["early"])"));
    // The client sends "5" to complete the upgrade, so the rest of this round runs over the web
    // socket.
    if (way.ends_with("then web socket")) ASSERT_TRUE(UpdateUntilCounted(server, "5"));
    EXPECT_TRUE(UpdateUntil([&] { return !chat->Id().empty(); }));
    EXPECT_EQ(manager->GetRootSocket()->Id() + " " + chat->Id(), "a&b /chat#a&b");

    const auto root = manager->GetRootSocket();
    const auto log = [&](EventSocket& socket, auto&, const ValueList& arguments) {
      _log.push_back(socket.Namespace + " " + Value(arguments).ToText());
    };
    // Both sockets draw their acknowledgement ids from one sequence: this event leaves as
    // `421["add",...]`, the next one as `42/chat,2["add"]`.
    root->EmitWithAck("add", log, {1, "two, \"three\""});
    chat->EmitWithAck("add", log);
    // Attachments leave the JSON and are replaced by numbered placeholders. The empty one keeps
    // its number, 1, and is sent as well.
    root->Emit("send", {"a", Bytes{'b', 'c'}, Bytes(), 2});
    ASSERT_TRUE(UpdateUntilLogged("/chat []"));
    // The answer to id 2 has already arrived, and its handler must not run again. The exact list
    // below contains "/chat []" once.
    server.Push("43/chat,2[]");  // a duplicate
    // The 2 in `452-` announces two attachments. The second is empty and must still be counted, or
    // the event would remain incomplete.
    server.Push(R"(452-["say",{"_placeholder":true,"num":0},{"_placeholder":true,"num":1}])", {"picture", ""});
    server.Push(R"(42["say",1.5,"Grüße 🎉"])");
    // ToText escapes letters beyond ASCII, the emoji as a surrogate pair. It also writes whole
    // numbers with a fraction, so the 1 that was sent appears as 1.0 in the log.
    const std::string letters = R"(say [1.5,"Gr\u00FC\u00DFe \uD83C\uDF89"])";
    ASSERT_TRUE(UpdateUntilLogged(letters));
    EXPECT_THAT(_log, ElementsAre("connect", R"(/ [1.0,"two, \"three\""])", "/chat []",
                                  R"(say [{"_placeholder":true,"num":0.0},{"_placeholder":true,"num":1.0}]<picture><>)",
                                  letters));

    const std::string sent = R"(452-["send","a",{"_placeholder":true,"num":0},{"_placeholder":true,"num":1},2]<bc><>)";
    // One active connection means that the posts have ended and just the poll or the web socket is
    // left.
    ASSERT_TRUE(UpdateUntil([&] { return server.Count(sent) == 1 && ActiveConnections() == 1; }));
    manager->Close();
    EXPECT_EQ(_log.back(), "disconnect");
    EXPECT_FALSE(chat->Emit("late"));
    ASSERT_TRUE(UpdateUntilClosed(*manager));
    EXPECT_THAT(server.Log(), AllOf(Contains(R"(421["add",1,"two, \"three\""])"), Contains(R"(42/chat,2["add"])")));
    if (way == "polling") EXPECT_THAT(server.Log(), AllOf(Contains("41"), Contains("41/chat")));
  }
}

// The three events are emitted before the server admits the socket: one on the first connection,
// one between connections and one on the second. They must arrive once, in that order, after the
// admission.
TEST_F(SocketManagerTest, QueuesEventsUntilTheServerAdmitsTheirSocket) {
  for (const EventTransportKind kind : {EventTransportKind::Polling, EventTransportKind::WebSocket}) {
    TestEventServer server;
    server.IsAdmittingLate = true;
    const auto manager = Connect(server, {.TransportKind = kind});
    const auto chat = manager->GetSocket("/chat");
    chat->EmitWithAck("first", [&](auto&&...) { _log.push_back("answer"); });
    ASSERT_TRUE(UpdateUntilCounted(server, "40/chat"));
    // The socket has asked to join but has not been admitted, so "first" is still queued. It has
    // to survive the failure together with its acknowledgement handler.
    server.HangUp();
    ASSERT_TRUE(UpdateUntil(*manager, Reconnecting));
    chat->Emit("second");
    Clock::Advance(TimeSpan::FromSeconds(1));
    ASSERT_TRUE(UpdateUntilCounted(server, "40/chat", 2));
    chat->Emit("third");
    // The root socket is open already, so its event overtakes the queued ones. Its arrival shows
    // that the new connection works while "/chat" is still waiting.
    manager->GetRootSocket()->Emit("meanwhile");
    ASSERT_TRUE(UpdateUntilCounted(server, R"(42["meanwhile"])"));
    EXPECT_FALSE(chat->IsOpen());

    server.Admit("/chat");
    ASSERT_TRUE(UpdateUntilLogged("answer"));
    ASSERT_TRUE(UpdateUntilCounted(server, R"(42/chat,["third"])"));
    const std::vector<std::string> log = server.Log();
    // The comparison starts at "meanwhile". An event of "/chat" that had been sent before the
    // admission would lie ahead of it and be missing from the list.
    const auto meanwhile = std::ranges::find(log, R"(42["meanwhile"])");
    std::vector<std::string> events;
    std::ranges::copy_if(meanwhile, log.end(), std::back_inserter(events),
                         [](const std::string& entry) { return entry.starts_with("42"); });
    EXPECT_THAT(events, ElementsAre(R"(42["meanwhile"])", R"(42/chat,1["first"])", R"(42/chat,["second"])",
                                    R"(42/chat,["third"])"));
    EXPECT_THAT(log, Not(Contains(testing::StartsWith("dropped"))));
  }
}

TEST_F(SocketManagerTest, SendsNoMoreAtATimeThanServersAccept) {
  TestEventServer server;
  server.Handshake = NoUpgrades;
  const auto manager = Make(server);
  const std::string picture(100'000, 'x');
  // No update runs within this loop, so events with 2,000,000 letters in all are waiting when
  // sending starts, far more than a single one.
  for (int i = 0; i < 20; ++i) manager->GetRootSocket()->Emit("show", {picture});
  EXPECT_TRUE(UpdateUntilCounted(server, "42[\"show\",\"" + picture + "\"]", 20));
}

TEST_F(SocketManagerTest, SendsTheParametersThatTheServerExpects) {
  TestEventServer server;
  server.Handshake = NoUpgrades;
  // Both managers use the same server, whose log goes on, so "hello" is expected once in the first
  // round and twice in the second.
  int count = 0;
  for (const bool isOnHandshakeOnly : {true, false}) {
    const auto manager = Connect(
        server, {.ExtraQuery = {{"token", "a%2Bb"}, {"flag", ""}}, .ExtraQueryOnHandshakeOnly = isOnHandshakeOnly});
    manager->GetRootSocket()->Emit("hello");
    ASSERT_TRUE(UpdateUntilCounted(server, R"(42["hello"])", ++count));
    // Extra parameters are appended as they are: `a%2Bb` does not become `a%252Bb`, and an empty
    // value leaves the bare name `flag`.
    EXPECT_THAT(server.Last("handshake").Target,
                testing::MatchesRegex(R"(/events/\?EIO=3&transport=polling&t=[0-9]+-0&token=a%2Bb&flag)"));
    // Unlike the extra parameters, the session id is escaped: "a&b" becomes "a%26b".
    EXPECT_THAT(server.Last("post").Target, HasSubstr("&sid=a%26b"));
    EXPECT_EQ(server.Last("post").Target.ends_with("&token=a%2Bb&flag"), !isOnHandshakeOnly);
    EXPECT_EQ(server.Last("post").Header("Content-Type"), "application/octet-stream");
    manager->Close();
    ASSERT_TRUE(UpdateUntilClosed(*manager));  // the disconnect packet is a request, too
  }
}

TEST_F(SocketManagerTest, ReconnectsWithTheOptionsThatAHandlerHasChanged) {
  TestEventServer server;
  server.Handshake = NoUpgrades;
  const auto manager = Connect(server, {.ExtraQuery = {{"token", "old"}}});
  // The event comes before the URI of the announced attempt is built, so the new token must be
  // part of that very attempt.
  manager->GetRootSocket()->On("reconnecting", [](EventSocket& socket, auto&&...) {
    socket.Manager()->Options().ExtraQuery = {{"token", "new"}};
  });
  server.HangUp();
  ASSERT_TRUE(UpdateUntil(*manager, Reconnecting));
  Clock::Advance(TimeSpan::FromSeconds(1));
  ASSERT_TRUE(UpdateUntilLogged("connect"));
  EXPECT_THAT(server.Last("handshake").Target, testing::EndsWith("&token=new"));
}

TEST_F(SocketManagerTest, KeepsPollingIfNoWebSocketOpens) {
  TestEventServer server;
  // The refused web socket must go unnoticed by the program. The list at the end has neither an
  // error nor a disconnect.
  server.Set("socket", Answer(403, "no"));
  const auto manager = Connect(server);
  ASSERT_TRUE(UpdateUntilCounted(server, "socket"));
  // The refused request is over at this point, and the poll is what remains.
  ASSERT_TRUE(UpdateUntil([&] { return ActiveConnections() == 1; }));
  server.Push(R"(42["say"])");
  ASSERT_TRUE(UpdateUntilLogged("say []"));
  EXPECT_THAT(_log, ElementsAre("say []"));
}

// A server that offers a web socket beside polling. `probed` gets the socket with the client's first message, `polled`
// each later poll.
auto OfferUpgrade(auto probed, auto polled) {
  // Sorts the requests of a connection into three kinds: one with an Upgrade header opens the web
  // socket, one without a session id gets the handshake, and the others count as polls. A poll
  // stays unanswered unless `polled` sends a response.
  return [probed, polled](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      if (!request->Header("Upgrade").empty()) {
        TestWebSocket socket(client, *request);
        // The client's probe is consumed here, so `probed` decides when, and whether, to answer
        // it.
        socket.Read();
        return probed(client, socket);
      }
      if (request->Target.find("&sid=") == std::string::npos) {
        // The intervals of 9e9 ms are about 104 days, so no ping or timeout interferes with the
        // scripted steps.
        const std::string open = R"(0{"sid":"1","upgrades":["websocket"],"pingInterval":9e9,"pingTimeout":9e9})";
        // The response holds two packets with their lengths in front. The second, `40`, admits the
        // root socket, so it needs no poll for that.
        client.Send(Answer(200, std::to_string(open.size()) + ":" + open + "2:40"));
      } else {
        polled(client);
      }
    }
  };
}

TEST_F(SocketManagerTest, KeepsPollingIfTheWebSocketFailsDuringTheUpgrade) {
  // The server's callbacks run on other threads while the test pumps updates, hence the atomic
  // pointer and the promise.
  std::atomic<TestConnection*> poll = nullptr;
  std::promise<void> end;
  const auto mayHangUp = end.get_future().share();
  TestServer server(OfferUpgrade(
      [&](TestConnection& client, TestWebSocket& socket) {
        // With the probe answered, the failure comes in the middle of the upgrade, and not while
        // the web socket is opening.
        socket.Send({.Payload = "3probe"});
        // The time limit lets the server's thread end even if the test fails before it sets the
        // promise.
        mayHangUp.wait_for(std::chrono::seconds(20));
        client.HangUp();
      },
      [&](TestConnection& client) {
        // The first poll is kept open for the test to answer, and a later one gets the event at
        // once.
        if (poll) {
          client.Send(Answer(200, R"(11:42["again"])"));
        } else {
          poll = &client;
        }
      }));
  SocketManager manager(Uri(server.Address()));
  bool isAgain = false;
  manager.GetRootSocket()->On("again", [&](auto&&...) { isAgain = true; });
  ASSERT_TRUE(UpdateUntil(manager, Upgrading));
  end.set_value();
  ASSERT_TRUE(UpdateUntil(manager, Open));
  ASSERT_TRUE(UpdateUntil([&] { return poll != nullptr; }));
  // This packet carries no event and merely ends the poll that was held back. "again" can then
  // arrive only if the manager goes on to poll after the failed upgrade.
  poll.load()->Send(Answer(200, "1:6"));
  EXPECT_TRUE(UpdateUntil([&] { return isAgain; }));
  EXPECT_EQ(manager.ReconnectAttempt(), 0);
}

// Servers send a packet at once, and its attachments when they next can.
TEST_F(SocketManagerTest, ReceivesAPacketBeforeTheUpgradeAndItsAttachmentAfterIt) {
  std::promise<TestConnection*> polled;
  const auto poll = polled.get_future().share();
  TestServer server(OfferUpgrade(
      [&](TestConnection& client, TestWebSocket& socket) {
        // The probe is answered once a poll is waiting, so that the packet can still come by
        // polling while the upgrade is in progress.
        poll.wait_for(std::chrono::seconds(20));
        socket.Send({.Payload = "3probe"});
        // This waits for the client's next message after the probe, so the attachment does not
        // overtake the packet it belongs to.
        socket.Read();
        // The leading byte 4 is the packet's type. The handler must get "picture" without it.
        socket.Send({.Opcode = TestFrame::Binary, .Payload = "\4picture"});
        client.WaitForEnd();
      },
      [&](TestConnection& client) { polled.set_value(&client); }));
  SocketManager manager(Uri(server.Address()));
  std::string picture;
  manager.GetRootSocket()->On(
      "say", [&](auto&, const SocketPacket& packet, auto&) { picture = AsText(packet.Attachments.at(0)); });
  ASSERT_TRUE(UpdateUntil(manager, Upgrading));
  // `451-` announces one attachment, which this response lacks. The incomplete packet has to be
  // kept while the transport changes, or the attachment would have nothing to join.
  poll.get()->Send(Answer(200, R"(41:451-["say",{"_placeholder":true,"num":0}])"));
  EXPECT_TRUE(UpdateUntil([&] { return picture == "picture"; }));
}

TEST_F(SocketManagerTest, ReconnectsWhenTheAnswerToAPollIsLost) {
  std::atomic<int> polls = 0;
  TestServer server(OfferUpgrade([](auto&&...) {},
                                 [&](TestConnection& client) {
                                   // Just the first poll is cut off. If it were repeated, the
                                   // second would be left waiting and the manager would not start
                                   // to reconnect.
                                   if (polls++ == 0) client.HangUp();
                                 }));
  SocketManager manager(Uri(server.Address()));
  manager.Open();
  EXPECT_TRUE(UpdateUntil(manager, Reconnecting));
}

TEST_F(SocketManagerTest, RepeatsAHandshakeWithoutAnswerBeforeItGivesUp) {
  TestEventServer server;
  server.Set("handshake", "");
  const auto manager = Make(server);
  ASSERT_TRUE(UpdateUntil(*manager, Reconnecting));
  // The second request is the repetition that a handshake is allowed, in contrast to a poll. Both
  // belong to the first attempt, as the clock has not moved.
  EXPECT_EQ(server.Count("handshake"), 2);
}

TEST_F(SocketManagerTest, Reconnects) {
  // The first round loses a polling connection. The second uses the test server's own handshake,
  // which offers an upgrade, and loses a web socket.
  for (const std::string& handshake : {NoUpgrades, TestEventServer().Handshake}) {
    TestEventServer server;
    server.Handshake = handshake;
    const auto manager = Connect(server);
    const auto chat = manager->GetSocket("/chat");
    // The handler belongs to the lost connection, and the test fails if anything calls it, be it
    // the failure or the reconnection.
    chat->EmitWithAck("wait", [&](auto&&...) { ADD_FAILURE(); });
    if (handshake != NoUpgrades) ASSERT_TRUE(UpdateUntilCounted(server, "5"));
    ASSERT_TRUE(UpdateUntil([&] { return !chat->Id().empty(); }));
    // The event is emitted while the failure is still being handled. It must be queued and reach
    // the server after the reconnection, as the last check of the round shows.
    manager->GetRootSocket()->On("disconnect", [&](auto&&...) { chat->Emit("back soon"); });
    _log.clear();
    // An upgrade changes the transport in the options, so the second round reconnects with a web
    // socket straight away instead of a polling handshake.
    const std::string again = handshake == NoUpgrades ? "handshake" : "socket";
    server.Set(again, Answer(503, "busy"));
    server.HangUp();
    ASSERT_TRUE(UpdateUntil(*manager, Reconnecting));
    EXPECT_FALSE(chat->IsOpen());
    EXPECT_TRUE(chat->Emit("hello"));
    HttpLibraryManager::OnUpdate();
    // One millisecond before the delay of 1 s has passed, the count is still the 1 of the first
    // connection.
    Clock::Advance(TimeSpan::FromMilliseconds(999));
    HttpLibraryManager::OnUpdate();
    EXPECT_EQ(server.Count(again), 1);

    Clock::Advance(TimeSpan::FromMilliseconds(1));
    ASSERT_TRUE(UpdateUntil([&] { return manager->ReconnectAttempt() == 2; }));
    // The refused attempt adds an error but no second "disconnect", as there was no connection to
    // lose. Its message must not reveal the session parameter.
    EXPECT_THAT(_log, ElementsAre(HasSubstr("internal error"), "disconnect", "reconnect_attempt", "reconnecting",
                                  "connecting", AllOf(HasSubstr("503 Reason: busy"), Not(HasSubstr("sid")))));
    _log.clear();
    server.Set(again, std::nullopt);
    // The second attempt waits for twice the delay.
    Clock::Advance(TimeSpan::FromSeconds(2));
    ASSERT_TRUE(UpdateUntilLogged("connect"));
    // "reconnect" comes before "connect", so a handler of the latter can rely on the former having
    // run.
    EXPECT_THAT(_log, ElementsAre("reconnect_attempt", "reconnecting", "connecting", "reconnect", "connect"));
    EXPECT_TRUE(UpdateUntilCounted(server, R"(42/chat,["back soon"])"));
  }
}

TEST_F(SocketManagerTest, WaitsLongerAfterEachAttempt) {
  TestEventServer server;
  server.Set("handshake", Answer(503, "busy"));
  // The first failure sets the count to 1, and seven failed attempts raise it to 8, where the
  // manager gives up. This makes eight handshakes in all.
  const auto manager = Make(server, {.MaxReconnectAttempts = 8});
  // The delay grows by 1 s with each attempt until it reaches MaxReconnectDelay, 5 s, where it
  // stays.
  for (const int seconds : {1, 2, 3, 4, 5, 5, 5}) {
    ASSERT_TRUE(UpdateUntil(*manager, Reconnecting));
    // The clock stops 1 ms short of the delay, so an attempt that starts too early is caught as
    // well as one that starts too late.
    Clock::Advance(TimeSpan::FromMilliseconds(seconds * 1000 - 1));
    HttpLibraryManager::OnUpdate();
    EXPECT_EQ(manager->State(), Reconnecting);
    Clock::Advance(TimeSpan::FromMilliseconds(1));
    HttpLibraryManager::OnUpdate();
    EXPECT_EQ(manager->State(), Opening);
  }
  ASSERT_TRUE(UpdateUntilClosed(*manager));
  EXPECT_EQ(_log.back(), "reconnect_failed");
  EXPECT_EQ(server.Count("handshake"), 8);
}

TEST_F(SocketManagerTest, ClosesIfItMayNotReconnect) {
  TestEventServer server;
  const auto manager = Connect(server, {.TransportKind = EventTransportKind::WebSocket, .ReconnectEnabled = false});
  server.HangUp();
  ASSERT_TRUE(UpdateUntilClosed(*manager));
  // With reconnection turned off, the failure is reported and the socket disconnects, with no
  // "reconnect_attempt" and no "reconnect_failed".
  EXPECT_THAT(_log, ElementsAre(HasSubstr("internal error"), "disconnect"));
}

TEST_F(SocketManagerTest, ClosesWhenTheProgramQuits) {
  for (const EventTransportKind kind : {EventTransportKind::Polling, EventTransportKind::WebSocket}) {
    TestEventServer server;
    server.Handshake = NoUpgrades;
    const auto manager = Connect(server, {.TransportKind = kind});
    HttpLibraryManager::OnUpdate();
    HttpLibraryManager::OnQuit();
    EXPECT_TRUE(UpdateUntilClosed(*manager));
    // The flag is static, so it would still be set for the next round and for later tests.
    HttpLibraryManager::IsQuitting = false;
  }
}

TEST_F(SocketManagerTest, NoticesWhenTheServerStopsResponding) {
  TestEventServer server;
  server.Handshake = NoUpgrades;
  const auto manager = Connect(server);
  HttpLibraryManager::OnUpdate();
  // Advances the clock, exchanges two events and returns the number of pings so far. The answers
  // prove that the server has handled what was sent before them.
  const auto pingsAfter = [&](double seconds) {
    Clock::Advance(TimeSpan::FromSeconds(seconds));
    for (int i = 0; i < 2; ++i) {  // the ping is sent with the first event or with the second
      manager->GetRootSocket()->EmitWithAck("x", [&](auto&&...) { _log.push_back("answer"); });
      EXPECT_TRUE(UpdateUntilLogged("answer"));
      _log.clear();
    }
    EXPECT_TRUE(UpdateUntil([] { return ActiveConnections() == 1; }));  // the poll
    return server.Count("2");
  };
  // A ping is due when more than 25 s have passed since the last one: 25 s are not enough and 26 s
  // are. After that ping, 24 s are too few again, and 2 s more bring the second.
  EXPECT_EQ(pingsAfter(25), 0);
  EXPECT_EQ(pingsAfter(1), 1);
  EXPECT_EQ(pingsAfter(24), 1);
  EXPECT_EQ(pingsAfter(2), 2);

  server.AnswersPings = false;
  // The third ping gets no answer, although the server still answers the events.
  EXPECT_EQ(pingsAfter(26), 3);
  Clock::Advance(TimeSpan::FromSeconds(60));
  HttpLibraryManager::OnUpdate();
  EXPECT_EQ(manager->State(), Open) << "the program itself was busy, so the server is not to blame";
  // Time that passes in small steps counts in full. Six steps of 0.9 s make 5.4 s, which exceeds
  // the 5 s allowed for the answer.
  for (int i = 0; i < 6; ++i) {
    Clock::Advance(TimeSpan::FromSeconds(0.9));
    HttpLibraryManager::OnUpdate();
  }
  EXPECT_EQ(manager->State(), Reconnecting);
  Clock::Advance(TimeSpan::FromSeconds(1));
  ASSERT_TRUE(UpdateUntilLogged("connect"));
  HttpLibraryManager::OnUpdate();
  Clock::Advance(TimeSpan::FromSeconds(6));  // the lost pong must not affect the new connection
  HttpLibraryManager::OnUpdate();
  EXPECT_EQ(manager->State(), Open);
}

TEST_F(SocketManagerTest, NoticesSilenceDuringTheUpgrade) {
  TestEventServer server;
  server.Handshake = R"({"sid":"a","upgrades":["websocket"],"pingInterval":2000,"pingTimeout":2000})";
  // The poll without an answer keeps the upgrade from completing, so the manager remains in this
  // state until the silence is noticed.
  server.Set("poll", TestEventServer::Silence);
  const auto manager = Make(server);
  ASSERT_TRUE(UpdateUntil(*manager, Upgrading));
  // The ping is due after 2 s and its answer 2 s later. The state is still checked at 3.6 s, and
  // the fifth step leads to 4.5 s, past the limit of 4 s.
  for (int i = 0; i < 5; ++i) {
    EXPECT_EQ(manager->State(), Upgrading);
    Clock::Advance(TimeSpan::FromSeconds(0.9));
    HttpLibraryManager::OnUpdate();
  }
  EXPECT_EQ(manager->State(), Reconnecting);
}

TEST_F(SocketManagerTest, KeepsWaitingWhileTheServerHasNoEvents) {
  TestEventServer server;
  server.Handshake = R"({"sid":"a","upgrades":[],"pingInterval":600000,"pingTimeout":5000})";
  const auto manager = Connect(server);
  HttpLibraryManager::OnUpdate();
  // The first ping is due after 10 minutes, so for 9 minutes nothing but the waiting poll exists.
  // It must not time out like an ordinary request.
  Clock::Advance(TimeSpan::FromMinutes(9));
  for (int i = 0; i < 3; ++i) HttpLibraryManager::OnUpdate();
  server.Push(R"(42["say"])");
  ASSERT_TRUE(UpdateUntilLogged("say []"));
  // A single handshake shows that the event came over the first connection.
  EXPECT_EQ(server.Count("handshake"), 1);
}

TEST_F(SocketManagerTest, WorksDuringALongDownload) {
  HttpLibraryManager::SetMaxConnectionsPerServer(1);
  TestEventServer server;
  server.Handshake = NoUpgrades;
  server.Set("socket", TestEventServer::Silence);
  const auto manager = Connect(server);
  // The Upgrade header makes the server treat this request as a web socket, which it leaves
  // unanswered, so the download lasts for the rest of the test. The name needs its class, as the
  // fixture's own Make hides it.
  const auto download = HubTest::Make(server.Address(), [](auto& r) { r.SetHeader("Upgrade", "slow"); })->Send();
  ASSERT_TRUE(UpdateUntilCounted(server, "socket"));
  // The limit of one connection is used up, so the event would wait behind the download if the
  // limit applied to it.
  manager->GetRootSocket()->Emit("hello");
  EXPECT_TRUE(UpdateUntilCounted(server, R"(42["hello"])"));
}

TEST_F(SocketManagerTest, RejectsInvalidHandshakes) {
  // The first handshake lacks all fields but the id, the second has an interval of 0, and in the
  // third case the server does not answer at all.
  const std::pair<std::string, std::string> cases[] = {
      {R"({"sid":"1"})", "handshake is invalid"},
      {R"({"sid":"1","upgrades":[],"pingInterval":0,"pingTimeout":5})", "handshake is invalid"},
      {TestEventServer::Silence, "in time"},
  };
  for (const auto& [handshake, reason] : cases) {
    TestEventServer server;
    server.Handshake = handshake;
    const bool isSilent = handshake == TestEventServer::Silence;
    if (isSilent) server.Set("handshake", handshake);
    _log.clear();
    const auto manager = Make(server);
    ASSERT_TRUE(UpdateUntilCounted(server, "handshake"));
    // ConnectTimeout is 20 s by default, and the clock has to reach it by hand.
    if (isSilent) Clock::Advance(TimeSpan::FromSeconds(20));
    ASSERT_TRUE(UpdateUntil(*manager, Reconnecting));
    EXPECT_THAT(_log, Contains(HasSubstr(reason)));
    // The flag counts as 1 or 0: "connect_timeout" is expected once for the silent server and not
    // at all for an invalid handshake, which did arrive.
    EXPECT_EQ(std::ranges::count(_log, "connect_timeout"), isSilent);
  }
}

TEST_F(SocketManagerTest, ReportsErrors) {
  TestEventServer server;
  server.Handshake = NoUpgrades;
  const auto manager = Connect(server);
  const auto root = manager->GetRootSocket();
  // An exception in a handler becomes an "error" event and does not stop the packets behind it, as
  // "say" still arrives.
  root->On("fail", [](auto&&...) { throw engine::Error("broken"); });
  // This one fails while an error is being reported. It must not be reported in turn, which could
  // go on forever, so "broken, too" is missing from the log.
  root->On("error", [](auto&&...) { throw engine::Error("broken, too"); });
  // The three error packets have different contents: a text is shown as JSON, an object as its
  // code and message, and a missing message leaves "3: ".
  server.Push(R"(44"not allowed")");
  server.Push(R"(44{"code":3,"message":"bad request"})");
  server.Push(R"(44{"code":3})");
  server.Push(R"(42["fail"])");
  // No socket has this name, so the packet is ignored without an error.
  server.Push("42/unknown,[]");
  server.Push(R"(42["say"])");
  ASSERT_TRUE(UpdateUntilLogged("say []"));
  EXPECT_THAT(_log, ElementsAre("server error: \"not allowed\"", "3: bad request", "3: ", "a handler failed: broken",
                                "say []"));
  _log.clear();
  // The body starts with the complete packet `1:6`, but `9:` then promises nine letters where one
  // is left.
  server.Set("poll", Answer(200, "1:69:3"));
  // The packet ends the poll that is already waiting, so that the next one gets the invalid body.
  server.Push("6");
  EXPECT_TRUE(UpdateUntil([&] { return !_log.empty(); }));
  // Later polls get the same body and can repeat the error, so just the first entry is compared.
  EXPECT_THAT(_log.front(), HasSubstr("longer than the body"));
  EXPECT_EQ(manager->State(), Open);

  struct Failing : DefaultEventSocketEncoder {
    std::optional<std::string> Encode(const ValueList&) const override { throw engine::Error("no letters"); }
  };
  const auto mute = Connect(server, {.Encoder = std::make_shared<Failing>()});
  // Emit reports the encoder's exception as an "error" event and returns false. No update runs
  // after Connect has cleared the log, so the first manager's repeated errors cannot get into it.
  EXPECT_FALSE(mute->GetRootSocket()->Emit("x"));
  EXPECT_THAT(_log, ElementsAre("internal error: \"x\" cannot be encoded: no letters"));

  // Wrong arguments throw at the caller instead of raising an event: a reserved name, even with a
  // capital letter, a value that JSON cannot express, and a socket name without a slash.
  EXPECT_THROW(root->Emit("Connect"), engine::ArgumentError);
  EXPECT_THROW(root->Emit("x", {engine::Error("no JSON")}), engine::ArgumentError);
  EXPECT_THROW(manager->GetSocket("chat"), engine::ArgumentError);
}

TEST_F(SocketManagerTest, CallsHandlersInOrder) {
  TestEventServer server;
  const auto manager = Connect(server);
  const auto root = manager->GetRootSocket();
  const auto add = [&](const std::string& name) {
    return root->On("order", [this, name](auto&&...) { _log.push_back(name); });
  };
  add("a");
  int late = 0;
  // This handler changes the list while it is being walked. The one it removes must not run any
  // more, and the one it adds must wait for the next event.
  root->On("order", [&](auto&&...) {
    root->Off(late);
    add("next time");
  });
  late = add("removed");
  // Without decoding, the handler gets the payload as the raw text `["order"]`.
  root->OnWithDecodeFlag("order", [&](auto&, auto& packet, auto&) { _log.push_back(packet.Payload); }, false);
  // Handlers for a type of packet run after those for the event's name, so "any" also marks the
  // end of the calls.
  root->OnEventType(SocketPacketType::Event, [&](auto&&...) { _log.push_back("any"); });
  server.Push(R"(42["order"])");
  ASSERT_TRUE(UpdateUntilLogged("any"));
  EXPECT_THAT(_log, ElementsAre("a", R"(["order"])", "any"));
}

// A socket that disconnects, a manager that closes and a manager that is destroyed all have to
// deliver the queued events first and the goodbye last.
TEST_F(SocketManagerTest, SendsEverythingBeforeItCloses) {
  for (const EventTransportKind kind : {EventTransportKind::Polling, EventTransportKind::WebSocket}) {
    for (const std::string how : {"disconnect", "close", "drop"}) {
      TestEventServer server;
      server.Handshake = NoUpgrades;
      auto manager = Connect(server, {.TransportKind = kind});
      EXPECT_EQ(manager->Transport(), kind);
      const auto root = manager->GetRootSocket();
      for (const char* event : {"a", "b", "c"}) root->Emit(event);
      if (how == "disconnect") root->Disconnect();
      if (how == "close") manager->Close();
      if (how == "drop") manager.reset();
      // The connections are counted because there may be no manager left to ask for its state.
      ASSERT_TRUE(UpdateUntil([] { return ActiveConnections() == 0; }));
      std::vector<std::string> expected = {server.Log().front(), R"(42["a"])", R"(42["b"])", R"(42["c"])", "41"};
      // A web socket sends a ping between the last event and the goodbye. The expected order is
      // therefore a, b, c, "2", "41".
      if (kind == EventTransportKind::WebSocket) expected.insert(expected.end() - 1, "2");  // its answer confirms them
      EXPECT_THAT(server.Log(), ElementsAreArray(expected)) << how;
      if (kind == EventTransportKind::WebSocket) continue;
      // Five bytes have room for the packet "41" and its framing but not for an event, so the
      // events went out in an earlier post.
      EXPECT_EQ(server.Last("post").Body.size(), 5u) << "servers drop events that arrive with the disconnect packet";
    }
  }
}

TEST_F(SocketManagerTest, SocketsLeaveAndReturnWhenTheServerHasHandledTheRest) {
  TestEventServer server;
  // The test answers the pings itself, which lets it look at what the manager holds back before
  // each answer.
  server.AnswersPings = false;
  const auto manager = Connect(server, {.TransportKind = EventTransportKind::WebSocket});
  const auto chat = manager->GetSocket("/chat");
  ASSERT_TRUE(UpdateUntil([&] { return chat->IsOpen(); }));
  chat->Emit("bye");
  chat->Disconnect(false);
  chat->Open();
  ASSERT_TRUE(UpdateUntilCounted(server, "2"));
  HttpLibraryManager::OnUpdate();
  // The goodbye of "/chat" is still missing, because the server has not confirmed that it has
  // handled "bye".
  EXPECT_EQ(server.Log().back(), "2");
  // This answer releases "41/chat", followed by another ping. The socket may not join again before
  // that one is answered too, so "40/chat" still has the count of the first visit.
  server.Push("3");
  ASSERT_TRUE(UpdateUntilCounted(server, "2", 2));
  HttpLibraryManager::OnUpdate();
  EXPECT_THAT(server.Log(), testing::IsSupersetOf({R"(42/chat,["bye"])", "41/chat"}));
  EXPECT_EQ(server.Count("40/chat"), 1);
  server.Push("3");
  EXPECT_TRUE(UpdateUntil([&] { return chat->IsOpen(); }));

  const auto root = manager->GetRootSocket();
  root->Emit("bye");
  root->Disconnect(false);
  root->Open();
  ASSERT_TRUE(UpdateUntilCounted(server, "2", 3));
  HttpLibraryManager::OnUpdate();
  // The root leaves together with the connection, so its return needs a new one. That one starts
  // after the answer to the ping, with no delay, as the clock does not move.
  EXPECT_EQ(manager->State(), Reconnecting);
  server.Push("3");
  EXPECT_TRUE(UpdateUntil([&] { return root->IsOpen(); }));
}

TEST_F(SocketManagerTest, AbandonsAServerThatDoesNotConfirmTheLastEvents) {
  TestEventServer server;
  server.AnswersPings = false;
  const auto manager = Connect(server, {.TransportKind = EventTransportKind::WebSocket});
  manager->GetRootSocket()->Emit("bye");
  manager->Close();
  ASSERT_TRUE(UpdateUntilCounted(server, "2"));
  // The connection stays up after Close while the manager waits for the answer that confirms
  // "bye".
  EXPECT_EQ(ActiveConnections(), 1);
  // The answer does not come, and after 21 s the manager no longer waits for it.
  Clock::Advance(TimeSpan::FromSeconds(21));
  EXPECT_TRUE(UpdateUntilClosed(*manager));
}

TEST_F(SocketManagerTest, ClosesWithItsLastSocket) {
  TestEventServer server;
  const auto manager = Connect(server);
  const auto chat = manager->GetSocket("/chat");
  chat->On("disconnect", [&](auto&&...) { _log.push_back("no chat"); });
  ASSERT_TRUE(UpdateUntil([&] { return chat->IsOpen(); }));
  // A goodbye from the server is final: this socket refuses further events, and asking for the
  // name creates a new one.
  server.Push("41/chat");
  ASSERT_TRUE(UpdateUntilLogged("no chat"));
  EXPECT_FALSE(chat->Emit("x"));
  EXPECT_NE(manager->GetSocket("/chat"), chat);
  // The new socket has no handlers, so "no chat" appears once in the log. The manager stays open
  // as long as the root socket does.
  manager->GetSocket("/chat")->Disconnect();
  EXPECT_NE(manager->State(), Closed);
  manager->GetRootSocket()->Disconnect();
  ASSERT_TRUE(UpdateUntilClosed(*manager));
  EXPECT_THAT(_log, ElementsAre("no chat", "disconnect"));

  manager->Open();  // and again
  EXPECT_TRUE(UpdateUntil(*manager, Open));
}

TEST_F(SocketManagerTest, SocketsLeaveAndComeBack) {
  for (const std::string name : {"/", "/chat"}) {
    SCOPED_TRACE(name);
    // Packets of the root socket carry no name: `42["later"]` as opposed to `42/chat,["later"]`.
    const std::string prefix = name == "/" ? "" : name + ",";
    TestEventServer server;
    server.Handshake = NoUpgrades;
    const auto manager = Connect(server);
    const auto socket = manager->GetSocket(name);
    const auto other = manager->GetSocket("/other");
    socket->On("news", [&](auto&&...) { _log.push_back("news"); });
    ASSERT_TRUE(UpdateUntil([&] { return socket->IsOpen() && other->IsOpen(); }));

    // Posts now remain unanswered, so the first event is on its way while the next one has to
    // queue.
    server.Set("post", TestEventServer::Silence);
    socket->Emit("lost");
    ASSERT_TRUE(UpdateUntil([&] { return server.Last("post").Body.find("lost") != std::string::npos; }));
    socket->Emit("soon");  // queued, as the request above does not end
    // The argument makes this a temporary goodbye: the socket keeps its handlers and its queue,
    // and Emit still accepts events.
    socket->Disconnect(false);
    EXPECT_FALSE(socket->IsOpen());
    EXPECT_TRUE(socket->Emit("later"));
    server.HangUp();
    ASSERT_TRUE(UpdateUntil(*manager, Reconnecting));
    // The new connection needs posts that are answered again.
    server.Set("post", std::nullopt);
    Clock::Advance(TimeSpan::FromSeconds(1));
    ASSERT_TRUE(UpdateUntil([&] { return other->IsOpen(); }));
    EXPECT_FALSE(socket->IsOpen()) << "it stays away from later connections";

    socket->Open();
    const std::string later = "42" + prefix + R"(["later"])";
    ASSERT_TRUE(UpdateUntilCounted(server, later));
    const std::vector<std::string> log = server.Log();
    // Events queued before the goodbye must precede those emitted after it.
    EXPECT_LT(std::ranges::find(log, "42" + prefix + R"(["soon"])"), std::ranges::find(log, later));
    // The handler was attached before the goodbye and must still be in place.
    server.Push("42" + prefix + R"(["news"])");
    EXPECT_TRUE(UpdateUntilLogged("news"));
  }
}

TEST_F(SocketManagerTest, SocketsThatReturnBeforeTheyAreAdmittedJoinOnce) {
  TestEventServer server;
  server.IsAdmittingLate = true;
  const auto manager = Connect(server);
  const auto chat = manager->GetSocket("/chat");
  chat->On("news", [&](auto&&...) { _log.push_back("news"); });
  server.Push(R"(42/chat,["news"])");  // from before an earlier goodbye
  ASSERT_TRUE(UpdateUntilLogged("news"));
  chat->Disconnect(false);
  chat->Open();
  chat->Disconnect();
  // The first request to join is still open, so neither the return nor this new socket may send
  // another. The late admission then opens the socket that has the name by that time.
  const auto successor = manager->GetSocket("/chat");
  // This event is sent after everything above, so once it has arrived, a second "40/chat" would
  // have been counted.
  manager->GetRootSocket()->Emit("done");
  ASSERT_TRUE(UpdateUntilCounted(server, R"(42["done"])"));
  EXPECT_EQ(server.Count("40/chat"), 1);
  server.Admit("/chat");
  EXPECT_TRUE(UpdateUntil([&] { return successor->IsOpen(); }));
}

TEST_F(SocketManagerTest, SocketsCanJoinAfterTheRootHasLeft) {
  // The root can leave for a while or for good, and neither may keep other sockets from working.
  for (const bool isForGood : {false, true}) {
    TestEventServer server;
    server.Handshake = NoUpgrades;
    const auto manager = Connect(server);
    const auto other = manager->GetSocket("/other");
    ASSERT_TRUE(UpdateUntil([&] { return other->IsOpen(); }));
    manager->GetRootSocket()->Disconnect(isForGood);
    ASSERT_TRUE(UpdateUntilCounted(server, "41"));
    const auto chat = manager->GetSocket("/chat");
    // The socket that was there before must be open at the end as well, not just the new one.
    EXPECT_TRUE(UpdateUntil([&] { return chat->IsOpen() && other->IsOpen(); }));
  }
}

TEST_F(SocketManagerTest, SocketsStayClosedIfAHandlerClosesThemWhenTheConnectionFails) {
  TestEventServer server;
  server.Handshake = NoUpgrades;
  const auto manager = Connect(server);
  const auto chat = manager->GetSocket("/chat");
  // The handler runs in the middle of the failure. Closing there must prevail over the
  // reconnection that would otherwise follow, or "/chat" would go on queueing events.
  manager->GetRootSocket()->On("disconnect", [&](auto&&...) { manager->Close(); });
  server.HangUp();
  ASSERT_TRUE(UpdateUntilLogged("disconnect"));
  EXPECT_FALSE(chat->Emit("late"));
}

// Two transports, 13 moments and three acts, without the two acts skipped for "disconnect", make
// 74 runs. A run goes through one chain: "/chat" connects, an acknowledgement brings "say", its
// handler hangs up, and the failure leads to the reconnection.
TEST_F(SocketManagerTest, CanBeClosedOrReleasedInEachHandler) {
  for (const EventTransportKind kind : {EventTransportKind::Polling, EventTransportKind::WebSocket}) {
    for (const std::string moment :
         {"connecting", "connect", "say", "event", "ack", "chat", "error", "disconnect", "reconnect_attempt",
          "reconnecting", "reconnect", "connect_error", "reconnect_failed"}) {
      for (const std::string act : {"close", "drop", "close and open"}) {
        if (moment == "disconnect" && act != "drop") continue;  // closing would raise it again
        SCOPED_TRACE(moment + ", " + act + (kind == EventTransportKind::Polling ? ", polling" : ", web socket"));
        TestEventServer server;
        // Connecting waits for Open, so the handlers are attached in time for the first
        // "connecting".
        SocketOptions options{.TransportKind = kind, .AutoConnect = false, .DelayJitter = 0};
        if (moment == "connect_error") server.Set("handshake", TestEventServer::Silence);
        if (moment == "connect_error") server.Set("socket", TestEventServer::Silence);
        // The first failure already reaches a limit of 1, so "reconnect_failed" follows without
        // another attempt.
        if (moment == "reconnect_failed") options.MaxReconnectAttempts = 1;
        auto manager = std::make_unique<SocketManager>(Uri(server.Address()), options);
        Ending at{moment, [&] {
                    // This destroys the manager while its connection is calling the handler, the
                    // case for which the connection is held by a shared pointer.
                    if (act == "drop") return manager.reset();
                    manager->Close();
                    if (act == "close and open") manager->Open();
                  }};
        const auto root = manager->GetRootSocket();
        const auto chat = manager->GetSocket("/chat");
        for (const std::string_view event : ReservedEvents) {
          // Two handlers per event leave one to be called when the first drops the manager. That
          // second one must not run.
          for (int i = 0; i < 2; ++i) root->On(event, [&, event](auto&&...) { at(std::string(event)); });
        }
        for (const std::string event : {"connecting", "say", "event"}) {
          root->On(event, [&, event](auto&&...) { at(event); });
        }
        chat->On("connect", [&](auto&&...) {
          at("chat");
          // After the act, the chain must stop here, as there may be no manager left to carry on
          // with.
          if (at.isDone) return;
          root->EmitWithAck("x", [&](auto&&...) {
            server.Push(R"(42["say"])");
            // The second event can still be pending when the handlers of the first close or drop
            // the manager.
            server.Push(R"(42["say"])");
            at("ack");
          });
        });
        root->On("say", [&](auto&&...) { server.HangUp(); });

        manager->Open();
        const bool isStuckOpening = moment == "connect_error";
        // Neither transport gets an answer, so the clock has to reach the connect timeout of 20 s.
        if (isStuckOpening) Clock::Advance(TimeSpan::FromSeconds(20));
        ASSERT_TRUE(UpdateUntil([&] {
          // The handler may have destroyed the manager, hence the first check. Advancing by 1 s in
          // each pass lets the delay before the next attempt run out.
          if (manager && manager->State() == Reconnecting) Clock::Advance(TimeSpan::FromSeconds(1));
          return at.isDone;
        }));
        if (act == "close and open") {
          if (isStuckOpening) server.Set("handshake", std::nullopt);
          if (isStuckOpening) server.Set("socket", std::nullopt);
          // Open was called within the handler, right after Close. The rest of the interrupted
          // work must not close the manager again.
          EXPECT_EQ(manager->State(), Opening);
          continue;
        }
        ASSERT_TRUE(UpdateUntil([&] { return ActiveConnections() == 0; }));
        if (manager) EXPECT_EQ(manager->State(), Closed);
        if (!manager) EXPECT_THAT(at.late, IsEmpty());
        // `root` keeps the socket alive beyond its manager, and it must then refuse events.
        EXPECT_FALSE(root->Emit("x"));
      }
    }
  }
}

}  // namespace
}  // namespace net
