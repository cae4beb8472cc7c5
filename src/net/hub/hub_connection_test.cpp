/*
 * Runs a HubConnection against a scripted server and compares what its handlers report with the
 * requests that the server received. A test first sets the server's answers, then opens the
 * connection and pumps updates until a condition holds. Handlers write to a log and an error list
 * that belong to the fixture, so tests with several rounds clear or account for earlier entries.
 * Time is frozen and moves when a test advances the clock, so delays can be checked on both sides
 * of their limit. Wait for a request or state before advancing the clock; otherwise the timer
 * under test may not have started.
 */
#include "net/hub/hub_connection.h"

#include <set>

#include "engine/base/clock.h"
#include "net/hub/convert_to.h"
#include "net/hub/testing.h"
#include "net/json/json_mapper.h"
#include "net/testing/test_hub_server.h"

namespace net {
namespace {

using engine::Clock;
using engine::TimeSpan;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using enum HubConnectionState;

// These names are also part of the server's request names, such as "connect webSockets". The order
// is the one in which a connection falls back from one transport to the next.
const std::vector<std::string> Transports = {"webSockets", "serverSentEvents", "longPolling"};

// The handlers installed by Make capture the fixture. Tests hold their connections in local
// variables, which are gone before the fixture is.
class HubConnectionTest : public HubTest {
 protected:
  // With real time running, checks such as "nothing happens after 4.9 seconds" would depend on the
  // speed of the machine.
  HubConnectionTest() { Clock::Freeze(); }
  ~HubConnectionTest() override { Clock::Unfreeze(); }

  // Makes the server reject all other transports.
  static void AllowOnly(TestHubServer& server, const std::string& transport) {
    // Only the connect requests are refused, so the connection falls through to the wanted
    // transport. Call this before Open, or the connection may already have chosen another one.
    for (const std::string& other : Transports) {
      if (other != transport) server.Set("connect " + other, Answer(500, "closed"));
    }
  }

  // The connection gets the hub that _chat holds now. A test that wants a new hub has to replace
  // _chat before calling this.
  std::unique_ptr<HubConnection> Make(const TestHubServer& server) {
    auto connection = std::make_unique<HubConnection>(Uri(server.Address()), HubList{_chat});
    // States are logged with a capital and events in lower case, so "Connected", "connected" shows
    // that the state changed before the event ran.
    connection->OnStateChanged = [this](auto&, auto, HubConnectionState state) {
      _log.push_back(engine::ToText(state));
    };
    connection->OnConnected = [this](auto&) { _log.push_back("connected"); };
    connection->OnReconnecting = [this](auto&) { _log.push_back("reconnecting"); };
    connection->OnReconnected = [this](auto&) { _log.push_back("reconnected"); };
    connection->OnClosed = [this](auto&) { _log.push_back("closed"); };
    connection->OnError = [this](auto&, const std::string& reason) { _errors.push_back(reason); };
    connection->OnNonHubMessage = [this](auto&, const Value& data) { _log.push_back("data " + data.ToText()); };
    return connection;
  }
  // The entries from opening are dropped, so tests see only what follows. EXPECT is used because
  // gtest's ASSERT macros need a function that returns void.
  std::unique_ptr<HubConnection> Connect(const TestHubServer& server) {
    auto connection = Make(server);
    connection->Open();
    EXPECT_TRUE(UpdateUntil(*connection, Connected));
    _log.clear();
    _errors.clear();
    return connection;
  }

  using HubTest::UpdateUntil;
  // This overload would hide the inherited one, which it calls itself; the using-declaration keeps
  // both visible.
  static bool UpdateUntil(const HubConnection& connection, HubConnectionState state) {
    return UpdateUntil([&] { return connection.State() == state; });
  }
  // Finds old entries too and then returns at once, so clear the log before waiting for an entry
  // that may already be there.
  bool UpdateUntilLogged(const std::string& entry) {
    return UpdateUntil([&] { return std::ranges::find(_log, entry) != _log.end(); });
  }

  // State and handlers stay with the hub, which is why some tests with several rounds create a new
  // one for each round.
  std::shared_ptr<HubProxy> _chat = std::make_shared<HubProxy>("chat");
  std::vector<std::string> _log;
  std::vector<std::string> _errors;
};

TEST_F(HubConnectionTest, WorksOverEachTransport) {
  for (const std::string& transport : Transports) {
    SCOPED_TRACE(transport);
    TestHubServer server;
    AllowOnly(server, transport);
    _chat = std::make_shared<HubProxy>("chat");
    _chat->State["room"] = "a";
    _chat->On("say", [&](HubProxy&, const MethodCallMessage& call) { _log.push_back(call.Arguments[0].ToText()); });
    const auto connection = Make(server);
    // Before Open there is no connection to send on, so the value is refused and not queued.
    EXPECT_FALSE(connection->Send(1));
    // Drops the "Closed" and "closed" entries that the previous transport's round left behind.
    _log.clear();
    connection->Open();
    ASSERT_TRUE(UpdateUntil(*connection, Connected));
    EXPECT_THAT(_log, ElementsAre("Negotiating", "Connecting", "Connected", "connected"));

    _log.clear();
    // The ampersand and the quotes would cut or garble the message if a transport did not escape
    // them. The server returns the arguments, so the log shows whether they survived the round
    // trip.
    EXPECT_TRUE(
        _chat->Call("Add", {"one", "two & \"three\""}, [&](HubProxy&, const ClientMessage& call, const auto& result) {
          _log.push_back(call.Method + " " + result.ReturnValue.ToText());
        }));
    ASSERT_TRUE(UpdateUntil([&] { return !_log.empty(); }));
    // The empty third argument is the result handler; the failure handler comes after it. Waiting
    // for the first answer before this call fixes the order of the log.
    EXPECT_TRUE(_chat->Call("Fail", {}, {}, [&](HubProxy&, const ClientMessage&, const FailureMessage& failure) {
      _log.push_back(failure.ErrorMessage);
    }));
    ASSERT_TRUE(UpdateUntil([&] { return _log.size() == 2; }));
    // One message may mix calls to hubs with plain data, and its items are handled in order:
    // "hello", then "data 7". "CHAT" reaches the hub "chat" because case is ignored, and "S"
    // changes the hub's state from "a" to "b".
    server.Push(R"({"C":"1","M":[{"H":"CHAT","M":"say","A":["hello"],"S":{"room":"b"}},7]})");
    server.Push(R"({"C":"2","M":[8]})");
    // "data 8" comes last, so once it is logged the whole log can be compared.
    ASSERT_TRUE(UpdateUntilLogged("data 8"));
    EXPECT_THAT(_log, ElementsAre(R"(Add ["one","two & \"three\""])", "refused", "hello", "data 7", "data 8"));
    EXPECT_EQ(_chat->State.At("room").ToText(), "b");
    EXPECT_TRUE(connection->Send(ValueMap{{"own", 1}}));
    ASSERT_TRUE(UpdateUntil([&] { return server.Count(R"(send {"own":1})") == 1; }));

    _log.clear();
    connection->Close();
    // No update is pumped in between: Close runs both handlers before it returns.
    EXPECT_THAT(_log, ElementsAre("Closed", "closed"));
    // The abort request is still under way after Close, so the server's log is complete only when
    // no connection is active.
    ASSERT_TRUE(UpdateUntil([&] { return ActiveConnections() == 0; }));
    // "Fail" was the second call, so its id is 1 after 0 for "Add". It carries the room "a"
    // because it was sent before the server changed the state to "b".
    EXPECT_THAT(server.Log(), AllOf(Contains("abort " + transport),
                                    Contains(R"(send {"H":"chat","M":"Fail","A":[],"I":1,"S":{"room":"a"}})")));
  }
}

TEST_F(HubConnectionTest, ReconnectsWhenTheServerHangsUp) {
  for (const std::string transport : {"webSockets", "serverSentEvents"}) {
    SCOPED_TRACE(transport);
    TestHubServer server;
    AllowOnly(server, transport);
    const auto connection = Connect(server);
    // The message id and the groups token contain characters with a meaning in a query, for the
    // check of the reconnection's address below.
    server.Push(R"({"C":"d+1&x","G":"a+b=","M":[1]})");
    ASSERT_TRUE(UpdateUntilLogged("data 1"));
    // This call is still unanswered when the connection is lost. Its handlers for the result and
    // for progress have to survive the reconnection.
    EXPECT_TRUE(_chat->Call(
        "Wait", {}, [&](auto&&...) { _log.push_back("answer"); }, {},
        [&](HubProxy&, auto&, const ProgressMessage& report) { _log.push_back(std::to_string(report.Progress)); }));

    // Set before hanging up, so that the first attempt is sure to meet the refusal.
    server.Set("reconnect " + transport, Answer(503, "busy"));
    server.HangUp();
    ASSERT_TRUE(UpdateUntil(*connection, Reconnecting));
    EXPECT_FALSE(connection->Send(1));
    // The loss itself counts as one error; the refused attempt below adds the second.
    EXPECT_EQ(_errors.size(), 1u);
    HttpLibraryManager::OnUpdate();
    EXPECT_EQ(server.Count("reconnect " + transport), 0);  // not before the delay

    Clock::Advance(connection->ReconnectDelay);
    ASSERT_TRUE(UpdateUntil([&] { return _errors.size() == 2; }));
    // Takes the scripted refusal back, so the next attempt succeeds.
    server.Set("reconnect " + transport, std::nullopt);
    Clock::Advance(connection->ReconnectDelay);
    ASSERT_TRUE(UpdateUntil(*connection, Connected));
    // The first "Reconnecting" marks the loss. Each of the two attempts then adds the pair
    // "Reconnecting", "reconnecting", since the state handler also runs when an attempt leaves the
    // state unchanged.
    EXPECT_THAT(_log, ElementsAre("data 1", "Reconnecting", "Reconnecting", "reconnecting", "Reconnecting",
                                  "reconnecting", "Connected", "reconnected"));
    const std::string target = server.Last("reconnect " + transport).Target;
    // "d+1&x" becomes "d%2B1%26x" and "a+b=" becomes "a%2Bb%3D". Unescaped, the "&" would end the
    // parameter early and the "+" could be read as a space.
    EXPECT_THAT(target, HasSubstr("?messageId=d%2B1%26x&groupsToken=a%2Bb%3D&tid="));
    EXPECT_THAT(target, HasSubstr("&connectionToken=to%2Bk%26en&"));

    _log.clear();
    // Both messages refer to call 0 from before the interruption. The progress of 0.5 is logged as
    // "0.500000" because std::to_string writes six decimals.
    server.Push(R"({"C":"2","M":[{"I":"P|0","P":{"I":"0","D":0.5}}]})");
    server.Push(R"({"I":"0","R":1})");
    EXPECT_TRUE(UpdateUntilLogged("answer"));
    EXPECT_THAT(_log, ElementsAre("0.500000", "answer"));
    // A reconnection resumes the old session, so the start request is not repeated.
    EXPECT_EQ(server.Count("start " + transport), 1);
  }
}

TEST_F(HubConnectionTest, ReconnectsWhileTheServerHasNoNews) {
  TestHubServer server;
  // The server leaves the reconnect request open while it has nothing to send, so the client gets
  // no sign of having been accepted.
  server.HoldsReconnections = true;
  AllowOnly(server, "longPolling");
  const auto connection = Connect(server);
  ASSERT_TRUE(UpdateUntil([&] { return server.Count("poll longPolling") == 1; }));
  connection->Reconnect();
  ASSERT_TRUE(UpdateUntil([&] { return server.Count("reconnect longPolling") == 1; }));
  HttpLibraryManager::OnUpdate();
  EXPECT_EQ(connection->State(), Reconnecting);  // the server may still reject us
  // After a second without a refusal the connection counts as restored, although the request is
  // still unanswered.
  Clock::Advance(TimeSpan::FromSeconds(1));
  ASSERT_TRUE(UpdateUntilLogged("reconnected"));
  server.Push(R"({"C":"1","M":["news"]})");
  ASSERT_TRUE(UpdateUntilLogged("data news"));
  // One poll came before the interruption; the second shows that normal polling goes on after the
  // news.
  EXPECT_TRUE(UpdateUntil([&] { return server.Count("poll longPolling") == 2; }));
  EXPECT_THAT(_errors, ElementsAre());
}

TEST_F(HubConnectionTest, OpensDuringALongDownload) {
  // The silent download below takes the only place for this server. The connection still has to
  // open, so its requests must not wait for that place.
  HttpLibraryManager::SetMaxConnectionsPerServer(1);
  for (const std::string& transport : Transports) {
    SCOPED_TRACE(transport);
    TestHubServer server;
    server.Set("slow", TestHubServer::Silence);
    AllowOnly(server, transport);
    // The variable keeps the download running until the end of the round.
    const auto download = HubTest::Make(server.Address() + "/slow")->Send();
    Connect(server);
  }
}

TEST_F(HubConnectionTest, NoticesWhenTheServerStopsResponding) {
  TestHubServer server;
  const auto connection = Connect(server);
  // The silence is measured from the last message. As the clock stands still, the steps below add
  // up exactly: nothing happens at 19 seconds, and at 20 the connection reconnects.
  server.Push(R"({"C":"1","M":[0]})");
  ASSERT_TRUE(UpdateUntilLogged("data 0"));
  Clock::Advance(TimeSpan::FromSeconds(19));
  HttpLibraryManager::OnUpdate();
  EXPECT_EQ(connection->State(), Connected);
  Clock::Advance(TimeSpan::FromSeconds(1));
  ASSERT_TRUE(UpdateUntilLogged("reconnected"));

  // The data in the same message must not get lost, even though the message asks for a new
  // connection.
  server.Push(R"({"C":"1","T":1,"M":[1]})");  // the server may also request it
  // The first reconnection came from the silence, the second from this request.
  ASSERT_TRUE(UpdateUntil([&] { return server.Count("reconnect webSockets") == 2; }));
  EXPECT_TRUE(UpdateUntil(*connection, Connected));
  EXPECT_THAT(_log, Contains("data 1"));
}

TEST_F(HubConnectionTest, GivesUpIfReconnectingTakesTooLong) {
  TestHubServer server;
  server.Set("reconnect webSockets", TestHubServer::Silence);
  const auto connection = Connect(server);
  connection->Reconnect();
  // The second call joins the attempt already under way: the server sees one request and the log
  // shows one pair of entries.
  connection->Reconnect();
  // The attempt has to be under way before the clock moves.
  ASSERT_TRUE(UpdateUntil([&] { return server.Count("reconnect webSockets") == 1; }));
  Clock::Advance(TimeSpan::FromSeconds(30));
  ASSERT_TRUE(UpdateUntil(*connection, Closed));
  EXPECT_THAT(_log, ElementsAre("Reconnecting", "reconnecting", "Closed", "closed"));
  // A closed connection is not revived by Reconnect; that takes Open.
  connection->Reconnect();
  EXPECT_EQ(connection->State(), Closed);
}

TEST_F(HubConnectionTest, TriesOneTransportAfterAnother) {
  TestHubServer server;
  // Each transport fails in its own way: the first gets no answer within 5 seconds, the second is
  // started with the wrong response, and the third has its start request refused.
  server.Set("connect webSockets", TestHubServer::Silence);
  server.Set("start serverSentEvents", Answer(200, R"({"Response":"no"})"));
  server.Set("start longPolling", Answer(503, "busy"));
  const auto connection = Make(server);
  connection->Open();
  ASSERT_TRUE(UpdateUntil([&] { return server.Count("connect webSockets") == 1; }));
  Clock::Advance(TimeSpan::FromSeconds(5));
  ASSERT_TRUE(UpdateUntil(*connection, Closed));
  EXPECT_THAT(_errors, ElementsAre(HasSubstr("in time"), HasSubstr("\"no\""), HasSubstr("503 Reason: busy")));
  // The start request is repeated after a 503, and the sixth refusal ends the attempt. The clock
  // does not have to advance between these requests.
  EXPECT_EQ(server.Count("start longPolling"), 6);
  // Changing the transport is not a change of state, so "Connecting" appears once for all three.
  EXPECT_THAT(_log, ElementsAre("Negotiating", "Connecting", "Closed", "closed"));
}

TEST_F(HubConnectionTest, TriesNoWebSocketIfTheServerOffersNone) {
  TestHubServer server;
  server.Set("negotiate", TestHubServer::Negotiation(R"("TryWebSockets":false)"));
  EXPECT_EQ(Connect(server)->Transport(), "serverSentEvents");
  EXPECT_EQ(server.Count("connect webSockets"), 0);
}

TEST_F(HubConnectionTest, ClosesIfTheNegotiationFails) {
  // The answers include an error status, a body that is not JSON and JSON without the needed
  // fields. All of them have to close the connection with exactly one error.
  for (const std::string& answer : {std::string(), Answer(404, "gone"), Answer(200, "hello"), Answer(200, "{}")}) {
    TestHubServer server;
    server.Set("negotiate", answer);
    const auto connection = Make(server);
    connection->Open();
    ASSERT_TRUE(UpdateUntil(*connection, Closed));
    // Empties the list as well, so the next answer starts counting from zero.
    EXPECT_EQ(std::exchange(_errors, {}).size(), 1u) << answer;
  }
}

TEST_F(HubConnectionTest, UsesTheServersProtocolVersion) {
  const struct {
    std::string version, spoken;
    // With version 1.3 the connection sends no start request. A server that claims "9" is answered
    // with 1.5, the newest version spoken here.
    int starts;
  } cases[] = {{"1.3", "1.3", 0}, {"1.4", "1.4", 1}, {"9", "1.5", 1}};
  for (const auto& [version, spoken, starts] : cases) {
    TestHubServer server;
    server.Set("negotiate", TestHubServer::Negotiation(R"("ProtocolVersion":")" + version + "\""));
    // Given names instead of proxies, the connection creates the hubs itself; FindHub then gets
    // them, here with a different case.
    HubConnection connection(Uri(server.Address()), {"chat", "news"});
    connection.Open();
    ASSERT_TRUE(UpdateUntil(connection, Connected)) << version;
    EXPECT_THAT(server.Last("connect webSockets").Target, HasSubstr("&clientProtocol=" + spoken + "&"));
    EXPECT_EQ(server.Count("start webSockets"), starts) << version;
    EXPECT_TRUE(connection.FindHub("News")->Call("Wait"));
  }
}

TEST_F(HubConnectionTest, ClosesWhenTheProgramQuits) {
  for (const std::string& transport : Transports) {
    TestHubServer server;
    AllowOnly(server, transport);
    const auto connection = Connect(server);
    // Assigning replaces the handler from Make, while Add would keep it.
    connection->OnClosed = [](HubConnection& self) { self.Open(); };  // must not reopen while quitting
    HttpLibraryManager::OnQuit();
    EXPECT_TRUE(UpdateUntil(*connection, Closed)) << transport;
    // The flag is shared by the whole program and would stop the connections of later rounds and
    // tests. The check above is an EXPECT so that this line is reached even if it fails.
    HttpLibraryManager::IsQuitting = false;
  }
}

TEST_F(HubConnectionTest, DoesNotFloodAServerThatRejectsIt) {
  TestHubServer server;
  server.Set("negotiate", Answer(503, "not yet"));
  const auto connection = Make(server);
  // Reopening at once is the worst case: without a delay, each refusal would lead straight to the
  // next request.
  connection->OnClosed = [](HubConnection& self) { self.Open(); };
  connection->Open();
  for (int attempts = 1; attempts < 4; ++attempts) {
    ASSERT_TRUE(UpdateUntil([&] { return std::ssize(_errors) == attempts; }));
    Clock::Advance(TimeSpan::FromSeconds(4.9));
    HttpLibraryManager::OnUpdate();
    EXPECT_EQ(server.Count("negotiate"), attempts);
    // 4.9 and 0.2 seconds make 5.1, just past the default ReconnectDelay of 5 seconds, so the next
    // negotiation may start.
    Clock::Advance(TimeSpan::FromSeconds(0.2));
    HttpLibraryManager::OnUpdate();
  }
}

TEST_F(HubConnectionTest, CanBeReopened) {
  TestHubServer server;
  const auto connection = Connect(server);
  // Takes call id 0 and is still pending when the connection closes.
  EXPECT_TRUE(_chat->Call("Wait"));
  connection->Close();
  connection->Open();
  // Opening twice must not start a second attempt: the two negotiations counted below are the one
  // in Connect and one for the reopening.
  connection->Open();
  ASSERT_TRUE(UpdateUntil(*connection, Connected));
  // One abort ends the old session, and the one active connection belongs to the new session.
  ASSERT_TRUE(UpdateUntil([&] { return server.Count("abort webSockets") == 1 && ActiveConnections() == 1; }));
  EXPECT_THAT(_log, ElementsAre("Closed", "closed", "Negotiating", "Connecting", "Connected", "connected"));
  EXPECT_EQ(server.Count("negotiate"), 2);
  EXPECT_EQ(connection->Transport() + " " + connection->Protocol(), "webSockets 1.5");

  server.Push(R"({"I":"0","R":1})");  // no longer expected
  std::uint64_t id = 0;
  // Ids go on after reopening instead of starting at 0 again, so the late answer to call 0 cannot
  // be taken for the answer to this call, which has id 1.
  EXPECT_TRUE(_chat->Call("Add", {}, [&](HubProxy&, const ClientMessage& call, auto&) { id = call.CallIdx; }));
  EXPECT_TRUE(UpdateUntil([&] { return id == 1; }));
}

TEST_F(HubConnectionTest, CanBeClosedOrReleasedInEachHandler) {
  // The names of states, events and kinds of requests at which the connection is ended. The number
  // after "prepare" is the value of the HubRequestKind.
  const std::vector<std::string> moments = {"Negotiating", "Connecting", "Connected",   "Reconnecting", "connected",
                                            "data",        "result",     "server call", "error",        "reconnecting",
                                            "reconnected", "prepare 0",  "prepare 1",   "prepare 2",    "prepare 3",
                                            "prepare 4",   "prepare 5",  "prepare 7"};
  for (const std::string& transport : Transports) {
    for (const std::string& moment : moments) {
      // These combinations are left out because the test would wait for a request that the
      // transport does not make.
      if (transport == "webSockets" && (moment == "prepare 3" || moment == "prepare 4")) continue;
      if (transport == "serverSentEvents" && moment == "prepare 3") continue;
      for (const bool isDropped : {false, true}) {
        SCOPED_TRACE(transport + ", " + moment + (isDropped ? ", dropped" : ", closed"));
        TestHubServer server;
        AllowOnly(server, transport);
        _chat = std::make_shared<HubProxy>("chat");
        auto connection = Make(server);
        // Runs the action when the chosen moment is reached. Names reported after that are
        // collected in `late`, which shows which handlers still ran.
        Ending at{moment, [&] { isDropped ? connection.reset() : connection->Close(); }};
        connection->OnStateChanged = [&](HubConnection& self, auto, HubConnectionState state) {
          // The first attempt waits for ReconnectDelay, which would not pass on the frozen clock.
          // This has to come before the call of `at`, which may destroy `self`.
          if (state == Reconnecting) Clock::Advance(self.ReconnectDelay);
          at(engine::ToText(state));
        };
        connection->OnConnected = [&](HubConnection&) {
          at("connected");
          // The connection may be closed or gone by now, so the script must not go on to call the
          // hub.
          if (at.isDone) return;
          _chat->Call("Add", {}, [&](HubProxy&, auto&, const ResultMessage&) {
            // Leads through the remaining moments: data 1, a server call, then data 2, which makes
            // the handler below break the connection.
            server.Push(R"({"C":"1","M":[1,{"H":"chat","M":"say","A":[]},2]})");
            at("result");
          });
        };
        connection->OnNonHubMessage = [&](auto&, const Value& data) {
          at("data");
          if (data != Value(2.0)) return;
          // Makes polls fail as well, so that long polling also goes through an error and a
          // reconnection.
          server.Set("poll longPolling", Answer(500, "broken"));
          server.HangUp();
        };
        _chat->OnMethodCall = [&](auto&&...) { at("server call"); };
        // If the first handler destroys the connection, the second one for the same event must not
        // run; it would show up in `late`.
        if (isDropped) _chat->OnMethodCall.Add([&](auto&&...) { at("server call"); });
        connection->OnError = [&](HubConnection& self, auto&) {
          // The transports that AllowOnly rejects also report errors while connecting. Checking
          // the state leaves those out and keeps the one for the lost connection, which is
          // reported before the state changes.
          if (self.State() == Connected) at("error");
        };
        connection->OnReconnecting = [&](auto&) { at("reconnecting"); };
        connection->OnReconnected = [&](auto&) { at("reconnected"); };
        connection->OnPrepareRequest = [&](auto&, auto&, HubRequestKind kind) {
          // The abort request follows the closing, so it would be counted as a late call.
          if (kind != HubRequestKind::Abort) at("prepare " + std::to_string(static_cast<int>(kind)));
        };
        // Makes a ping due at once; the default of five minutes would not pass on the frozen
        // clock.
        if (moment == "prepare 7") connection->PingInterval = TimeSpan();

        _log.clear();
        connection->Open();
        ASSERT_TRUE(UpdateUntil([&] { return at.isDone && ActiveConnections() == 0; }));
        // A closed connection keeps its hub, while a destroyed one leaves it with null, which is
        // what get() returns after the reset.
        EXPECT_EQ(_chat->Connection(), connection.get());
        if (isDropped) {
          EXPECT_THAT(at.late, ElementsAre());
          EXPECT_THAT(_log, ElementsAre());
        } else {
          // Closing still reports the new state and then OnClosed, whose handler from Make writes
          // to the log. Destroying the connection reports nothing.
          EXPECT_THAT(at.late, ElementsAre("Closed"));
          EXPECT_THAT(_log, ElementsAre("closed"));
          EXPECT_EQ(connection->State(), Closed);
        }
      }
    }
  }
}

TEST_F(HubConnectionTest, PollsAtTheServersPace) {
  TestHubServer server;
  AllowOnly(server, "longPolling");
  const auto connection = Connect(server);
  const auto hasPolled = [&](int count) {
    return UpdateUntil([&] { return server.Count("poll longPolling") == count; });
  };
  ASSERT_TRUE(hasPolled(1));
  // "L" asks for a pause of 2000 milliseconds before the next poll: none comes after one second,
  // and one does after two.
  server.Push(R"({"C":"1","L":2000,"M":[1]})");
  ASSERT_TRUE(UpdateUntilLogged("data 1"));
  Clock::Advance(TimeSpan::FromSeconds(1));
  HttpLibraryManager::OnUpdate();
  EXPECT_EQ(server.Count("poll longPolling"), 1);
  Clock::Advance(TimeSpan::FromSeconds(1));
  ASSERT_TRUE(hasPolled(2));
  EXPECT_THAT(server.Last("poll longPolling").Target, HasSubstr("?messageId=1&"));

  // The connection gives up this poll with one error but stays connected, and a second later it
  // polls again.
  Clock::Advance(TimeSpan::FromSeconds(121));  // an unanswered poll
  HttpLibraryManager::OnUpdate();
  Clock::Advance(TimeSpan::FromSeconds(1));
  ASSERT_TRUE(hasPolled(3));
  EXPECT_EQ(_errors.size(), 1u);
  EXPECT_EQ(connection->State(), Connected);
}

TEST_F(HubConnectionTest, PingsTheServer) {
  TestHubServer server;
  // Without a keep-alive timeout, silence is no sign of a lost connection. Otherwise advancing by
  // the five minutes of PingInterval would cause a reconnection.
  server.Set("negotiate", TestHubServer::Negotiation(R"("KeepAliveTimeout":null)"));
  const auto connection = Connect(server);
  Clock::Advance(connection->PingInterval);
  // The one connection left is the transport's own, so the ping's request has ended.
  ASSERT_TRUE(UpdateUntil([&] { return server.Count("ping") == 1 && ActiveConnections() == 1; }));
  EXPECT_THAT(_errors, ElementsAre());
  // A wrong answer to a ping is reported as an error but does not end the connection.
  server.Set("ping", Answer(200, R"({"Response":"what?"})"));
  Clock::Advance(connection->PingInterval);
  ASSERT_TRUE(UpdateUntil([&] { return !_errors.empty(); }));
  EXPECT_THAT(_errors, ElementsAre(HasSubstr("what?")));
  EXPECT_EQ(connection->State(), Connected);
}

// Keeps the handlers instead of answering, so that a test decides when and how the authentication
// ends. A new start overwrites them.
class AskingProvider : public ConnectionAuthProvider {
 public:
  bool NeedsPreAuthentication() const override { return true; }
  void StartAuthentication(ConnectionAuthSucceededHandler onSucceeded, ConnectionAuthFailedHandler onFailed) override {
    OnSucceeded = std::move(onSucceeded);
    OnFailed = std::move(onFailed);
  }
  void PrepareRequest(HttpRequest&, HubRequestKind) override {}

  ConnectionAuthSucceededHandler OnSucceeded;
  ConnectionAuthFailedHandler OnFailed;
};

TEST_F(HubConnectionTest, WaitsForTheAuthentication) {
  TestHubServer server;
  const auto provider = std::make_shared<AskingProvider>();
  const auto connection = Make(server);
  connection->AuthProvider = provider;
  connection->Open();
  EXPECT_EQ(connection->State(), Authenticating);
  provider->OnFailed("wrong password");
  EXPECT_EQ(connection->State(), Closed);
  EXPECT_THAT(_errors, ElementsAre("wrong password"));

  // Open after a failure waits for this delay, so without the step the provider would not be asked
  // yet.
  Clock::Advance(connection->ReconnectDelay);
  connection->Open();
  // A copy is needed because reopening replaces the provider's handler. The old one belongs to the
  // closed attempt and must not complete the new one.
  const auto lateAnswer = provider->OnSucceeded;
  connection->Close();
  connection->Open();
  lateAnswer();
  EXPECT_EQ(connection->State(), Authenticating);
  provider->OnSucceeded();
  EXPECT_TRUE(UpdateUntil(*connection, Connected));
}

TEST_F(HubConnectionTest, SendsItsHeadersOnlyToItsServer) {
  for (const std::string& transport : Transports) {
    TestHubServer server;
    AllowOnly(server, transport);
    const auto connection = Make(server);
    connection->AuthProvider = std::make_shared<HeaderAuthenticator>("ada", "secret");
    // The value "1&2" has to arrive as "1%262", and an empty value leaves the bare name "flag"
    // without an equals sign.
    connection->AdditionalQueryParams = {{"v", "1&2"}, {"flag", ""}};
    connection->Open();
    ASSERT_TRUE(UpdateUntil(*connection, Connected));
    for (const std::string& request : {std::string("negotiate"), "connect " + transport, "start " + transport}) {
      // Joining both headers checks them with one comparison: "ada" and "secret" give "adasecret".
      EXPECT_EQ(server.Last(request).Header("X-Auth-User") + server.Last(request).Header("X-Auth-Key"), "adasecret");
      EXPECT_THAT(server.Last(request).Target,
                  HasSubstr("&connectionData=%5B%7B%22name%22%3A%22chat%22%7D%5D&v=1%262&flag"));
    }
  }

  TestHubServer other;
  TestHubServer server;
  // Sends the negotiation on to another server, which must not receive the credentials meant for
  // this one.
  server.Set("negotiate", Answer(302, "", {"Location: " + other.Address() + "/negotiate"}));
  const auto connection = Make(server);
  connection->AuthProvider = std::make_shared<HeaderAuthenticator>("ada", "secret");
  connection->OnPrepareRequest = [](auto&, HttpRequest& request, auto) {
    // Agrees to the redirection, so that the request does reach the other server and the check
    // below has something to look at.
    request.OnBeforeRedirection = [](auto&&...) { return true; };
  };
  connection->Open();
  ASSERT_TRUE(UpdateUntil(*connection, Connected));
  EXPECT_EQ(other.Last("negotiate").Header("X-Auth-User") + other.Last("negotiate").Header("X-Auth-Key"), "");
}

struct Person {
  std::string name;
  static auto Fields() { return FieldList(Field("name", &Person::name)); }
};

TEST_F(HubConnectionTest, SendsAndReceivesEachPlainType) {
  // A hub that belongs to no connection throws, while one with a connection returns false if it
  // cannot send. This has to run before the hub is given to a connection.
  EXPECT_THROW(_chat->Call("Add"), engine::InvalidOperationError);
  TestHubServer server;
  const auto connection = Connect(server);
  const Value person = JsonMapper::ToValue(Person{"Ada"});
  const Value unwritable = engine::Error("no JSON");
  const std::string expected = R"([7,0.5,true,"a","text",[1,2],{"name":"Ada"}])";
  // The first round uses the default encoder and the second MapperJsonEncoder; both have to
  // produce the same JSON.
  for (int i = 0; i < 2; ++i) {
    if (i == 1) connection->JsonEncoder = std::make_shared<MapperJsonEncoder>();
    EXPECT_TRUE(connection->Send(person));
    // The server's log keeps the message from the first round, so the second round expects two.
    EXPECT_TRUE(UpdateUntil([&] { return server.Count(R"(send {"name":"Ada"})") == i + 1; }));
    std::string answer;
    _chat->Call("Greet", {7, 0.5f, true, 'a', "text", std::vector{1, 2}, Person{"Ada"}},
                [&](HubProxy&, const ClientMessage&, const ResultMessage& result) {
                  const auto& values = result.ReturnValue.As<ValueList>();
                  // The server returns the arguments as a list, so 7 and 0.5 are read back and add
                  // up to 7.5.
                  EXPECT_EQ(ConvertTo<int>(values.at(0)) + ConvertTo<double>(values.at(1)), 7.5);
                  EXPECT_TRUE(ConvertTo<bool>(values.at(2)));
                  EXPECT_EQ(ConvertTo<char>(values.at(3)), 'a');
                  EXPECT_EQ(ConvertTo<std::vector<int>>(values.at(5)), (std::vector{1, 2}));
                  answer = ConvertTo<Person>(values.at(6)).name;
                });
    EXPECT_TRUE(UpdateUntil([&] { return answer == "Ada"; }));
    EXPECT_THAT(server.Log(), Contains(HasSubstr("\"A\":" + expected)));
  }
  connection->JsonEncoder = std::make_shared<DefaultJsonEncoder>();
  // A value without a JSON form makes both calls return false; it does not throw.
  EXPECT_FALSE(connection->Send(unwritable));
  EXPECT_FALSE(_chat->Call("Greet", {unwritable}));
}

TEST_F(HubConnectionTest, CanBeCalledFromAnyThread) {
  for (const std::string& transport : Transports) {
    TestHubServer server;
    AllowOnly(server, transport);
    _chat = std::make_shared<HubProxy>("chat");
    const auto connection = Connect(server);
    std::set<std::uint64_t> answered;
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
      threads.emplace_back([&] {
        for (int call = 0; call < 20; ++call) {
          // Handlers run on the thread that pumps updates, so the set needs no lock although the
          // calls come from four threads.
          _chat->Call("Add", {}, [&](HubProxy&, const ClientMessage& sent, auto&) { answered.insert(sent.CallIdx); });
        }
      });
    }
    // Four threads with 20 calls each make 80. If two calls shared an id, the set would stay
    // smaller and the wait would fail.
    EXPECT_TRUE(UpdateUntil([&] { return answered.size() == 80; }));
    // Joined only after the wait, so that calls and updates can overlap, but before the variables
    // that the threads use are destroyed.
    for (std::thread& thread : threads) thread.join();
  }
}

}  // namespace
}  // namespace net
