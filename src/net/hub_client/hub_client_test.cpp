/*
 * Runs a HubClient against test servers and compares what its handlers and the servers have
 * recorded. The tests pump updates until a condition holds, because the client's handlers run from
 * those updates. Handlers write short texts to _log, so that one comparison covers both the
 * content and the order of events. The clock stands still unless a test advances it, which makes
 * pings and timeouts exact. The cases go from calls, types and streams through handshakes,
 * redirects and failures to a client that is ended inside its own handlers.
 */
#include "net/hub_client/hub_client.h"

#include "engine/base/clock.h"
#include "net/hub/testing.h"
#include "net/testing/test_message_hub.h"

namespace net {
namespace {

using engine::Clock;
using engine::TimeSpan;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;
using enum HubClientState;

const std::string Handshake = R"({"protocol":"json","version":1})";

class HubClientTest : public HubTest {
 protected:
  // A frozen clock lets a test tell 14.9 seconds from 15 however long it really takes. The
  // destructor must release it again for other tests.
  HubClientTest() { Clock::Freeze(); }
  ~HubClientTest() override { Clock::Unfreeze(); }

  std::unique_ptr<HubClient> Make(const TestMessageHub& server, HubClientOptions options = {}) {
    auto client = std::make_unique<HubClient>(Uri(server.Address()), options);
    client->OnConnected = [this](auto&) { _log.push_back("connected"); };
    client->OnClosed = [this](auto&) { _log.push_back("closed"); };
    client->OnError = [this](auto&, const std::string& reason) { _log.push_back("error: " + reason); };
    return client;
  }
  // Removes "connected" from the log before returning, so that a test sees only what happens
  // afterwards.
  std::unique_ptr<HubClient> Connect(const TestMessageHub& server) {
    auto client = Make(server);
    client->StartConnect();
    EXPECT_TRUE(UpdateUntil([&] { return client->State() == Connected; }));
    _log.clear();
    return client;
  }

  // Waits for at least this many entries, so surplus ones that have come by then still show up in
  // the comparison.
  bool UpdateUntilLogged(std::size_t count) {
    return UpdateUntil([&] { return _log.size() >= count; });
  }
  // The state alone would not do: a client that is Closed but leaves its connection open must fail
  // here too.
  bool UpdateUntilClosed(const HubClient& client) {
    return UpdateUntil([&] { return client.State() == Closed && ActiveConnections() == 0; });
  }

  std::vector<std::string> _log;
};

TEST_F(HubClientTest, CallsTheServerAndIsCalled) {
  TestMessageHub server;
  const auto client = Make(server);
  client->On<std::string, int>(
      "Say", [&](const std::string& text, int count) { _log.push_back(text + " " + std::to_string(count)); });
  client->On("SAY", [&](const ValueList& arguments) { _log.push_back(Value(arguments).ToText()); });
  // A lambda without parameters fits only the typed overload with no types, so it accepts only
  // calls without arguments.
  client->On("say", [&] { _log.push_back("no arguments"); });
  // Nothing is queued before the connection. The refused call also uses up no id, as the first one
  // sent later has id 1.
  EXPECT_EQ(client->SendInvocation("Early", {}), -1);
  EXPECT_FALSE(client->SendMessage({.type = MessageType::Ping}));
  client->StartConnect();
  ASSERT_TRUE(UpdateUntilLogged(1));
  EXPECT_THAT(_log, ElementsAre("connected"));

  client->Invoke("Add", {1, "a"})->OnSuccess([&](bool) { _log.push_back("added"); });
  client->InvokeWithResult<std::vector<int>>("Add", {1, 2})->OnSuccess([&](const std::vector<int>& result) {
    _log.push_back(std::to_string(result.at(0) + result.at(1)));
  });
  client->Invoke("Fail")->OnError([&](const std::exception_ptr& error) { _log.push_back(engine::Describe(error)); });
  client->SendInvocation("Add", {});
  // These are "connected" and three answers. The fourth call has no callback, so it is sent as
  // nonblocking and logs nothing.
  ASSERT_TRUE(UpdateUntilLogged(4));
  server.Push(TestMessageHub::End(R"({"type":1,"target":"say","arguments":["hello",2]})") +
              TestMessageHub::End(R"({"type":1,"target":"say","arguments":[]})") +
              TestMessageHub::End(R"({"type":1,"target":"unknown"})"));
  // Names match in any case, so the first call reaches the typed handler and the general one, the
  // second the general one and the one without parameters. The unknown method reaches none, which
  // makes four more entries.
  ASSERT_TRUE(UpdateUntilLogged(8));
  EXPECT_THAT(_log,
              ElementsAre("connected", "added", "3", "refused", "hello 2", R"(["hello",2])", "[]", "no arguments"));

  // Seven entries are the negotiation, the opening of the web socket, the handshake and four
  // calls.
  ASSERT_TRUE(UpdateUntil([&] { return server.Log().size() == 7; })) << "closing drops unsent messages";
  client->StartClose();
  EXPECT_EQ(client->State(), Closing);
  ASSERT_TRUE(UpdateUntilClosed(*client));
  EXPECT_EQ(_log.back(), "closed");
  EXPECT_THAT(
      server.Log(),
      ElementsAre("/hub/negotiate", "/hub?id=1", Handshake,
                  R"({"type":1,"invocationId":"1","nonblocking":false,"target":"Add","arguments":[1,"a"]})",
                  R"({"type":1,"invocationId":"2","nonblocking":false,"target":"Add","arguments":[1,2]})",
                  R"({"type":1,"invocationId":"3","nonblocking":false,"target":"Fail","arguments":[]})",
                  R"({"type":1,"invocationId":"4","nonblocking":true,"target":"Add","arguments":[]})", "goodbye"));
  // A closed client ignores both calls: the log keeps its eight earlier entries and the one
  // "closed".
  client->StartConnect();
  client->StartClose();
  EXPECT_EQ(client->State(), Closed);
  EXPECT_EQ(_log.size(), 9u);
}

// Represents types that are converted field by field through Fields. The comparison operator is
// needed to compare whole vectors of it.
struct Person {
  std::string name;
  bool isAwake = false;
  static auto Fields() { return FieldList(Field("name", &Person::name), Field("isAwake", &Person::isAwake)); }
  bool operator==(const Person&) const = default;
};

TEST_F(HubClientTest, SendsAndReceivesEachPlainType) {
  TestMessageHub server;
  const auto client = Connect(server);
  // Sends a value as an argument, and receives it as a result, from a stream, and as the argument of a call.
  const auto check = [&]<class T>(const T& value, const std::string& json) {
    SCOPED_TRACE(json);
    std::vector<T> received;
    const auto receive = [&](const T& item) { received.push_back(item); };
    // The server's log grows with each check, so the name is new each time. Otherwise handlers
    // from earlier checks, which expect other types, would receive this call as well.
    const std::string method = "say " + std::to_string(server.Log().size());
    client->On<T>(method, receive);
    client->InvokeWithResult<T>("Echo", {value})->OnSuccess(receive);
    client->Stream<T>("Count", {value})->OnItem([&](const StreamItems<T>& items) { receive(items->LastAdded); });
    server.Push(TestMessageHub::End(R"({"type":1,"target":")" + method + R"(","arguments":[)" + json + "]}"));
    EXPECT_TRUE(UpdateUntil([&] { return received.size() == 3; }));
    EXPECT_EQ(received, std::vector<T>(3, value));
    EXPECT_THAT(server.Log().back(), HasSubstr(R"("arguments":[)" + json + "]"));
  };
  check(-7, "-7");
  check(UINT64_MAX, "18446744073709551615");
  check(0.25, "0.25");
  check(0.5f, "0.5");
  check(true, "true");
  check('a', R"("a")");
  // This character lies above U+FFFF, so JSON escapes it as a surrogate pair: 0x1F389 less 0x10000
  // is 0xF389, whose upper bits give D83C and lower ten DF89.
  check(U'\U0001F389', R"("\uD83C\uDF89")");
  check(std::string("Gr\u00fc\u00dfe, ]"), R"("Gr\u00FC\u00DFe, ]")");
  check(std::vector{1, 2, 3}, "[1,2,3]");
  check(Person{"Ada", true}, R"({"name":"Ada","isAwake":true})");
}

TEST_F(HubClientTest, ReceivesStreams) {
  TestMessageHub server;
  const auto client = Connect(server);
  const auto log = [&](const StreamItems<int>& stream) {
    _log.push_back(std::to_string(stream->LastAdded) + " of " + std::to_string(stream->Items.size()));
  };
  const auto logEnd = [&](const StreamItems<int>&) { _log.push_back("end"); };
  client->Stream<int>("Count", {5, 6, 7})->OnItem(log).OnSuccess(logEnd);
  ASSERT_TRUE(UpdateUntilLogged(4));
  EXPECT_THAT(_log, ElementsAre("5 of 1", "6 of 2", "7 of 3", "end"));

  _log.clear();
  // The second call of this client, so its id is 2, which the pushed items must name.
  const auto stream = client->Stream<int>("Wait");
  stream->OnItem(log).OnSuccess(logEnd);
  const std::string item = TestMessageHub::End(R"({"type":2,"invocationId":"2","item":1})");
  server.Push(item);
  ASSERT_TRUE(UpdateUntilLogged(1));
  client->CancelStream(*stream->Value());
  // This item still arrives, but the stream is marked as canceled and drops it. Only the
  // completion adds an entry, "end".
  server.Push(item);
  ASSERT_TRUE(UpdateUntilLogged(2));
  EXPECT_THAT(_log, ElementsAre("1 of 1", "end"));
  EXPECT_THAT(server.Log(), Contains(R"({"type":5,"invocationId":"2"})"));
}

TEST_F(HubClientTest, HandlesEachHandshake) {
  const std::string call = TestMessageHub::End(R"({"type":1,"target":"say","arguments":["hello"]})");
  const std::pair<std::string, std::string> cases[] = {
      {TestMessageHub::End("{}"), "connected"},
      {TestMessageHub::End("{}") + call, "connected, hello"},  // the call arrives in the same frame
      {TestMessageHub::End(R"({"error":"no such protocol"})"), "error: no such protocol"},
      {"what?", "error: the server's response to the handshake is invalid: what?"},
      {"", "error: the server's response to the handshake is invalid: "},
  };
  for (const auto& [handshake, expected] : cases) {
    for (const bool isBinary : {false, true}) {
      SCOPED_TRACE(expected);
      TestMessageHub server;
      server.Handshake = handshake;
      server.IsBinary = isBinary;
      _log.clear();
      const auto client = Make(server);
      // The first entry exists by then, because "connected" is logged before a call can be
      // handled.
      client->On<std::string>("say", [&](const std::string& text) { _log.front() += ", " + text; });
      client->StartConnect();
      ASSERT_TRUE(UpdateUntilLogged(1));
      if (client->State() == Closed) EXPECT_TRUE(UpdateUntilClosed(*client));  // which also closes the socket
      // In a binary frame the handshake counts but the call behind it does not arrive, so the
      // expected text is cut before ", hello". Where that is absent, find returns npos and substr
      // keeps the whole text.
      EXPECT_THAT(_log, ElementsAre(isBinary ? expected.substr(0, expected.find(", hello")) : expected));
    }
  }
}

TEST_F(HubClientTest, FollowsRedirects) {
  TestMessageHub other;
  TestMessageHub server;
  // The first answer has a path and a token, the second a full address, no token and an id. The
  // path keeps the query q=1, the full address brings its own, the token a+b lasts to the end, and
  // the id "old" is not used because a redirect comes first.
  server.Negotiations = {R"({"url":"/next","accessToken":"a+b"})",
                         R"({"url":")" + other.Address() + R"(?v=1","accessToken":null,"connectionId":"old"})"};
  other.Negotiations = {R"({"connectionId":"a&b"})"};
  const auto client = std::make_unique<HubClient>(Uri(server.Address() + "/?q=1"));
  client->OnRedirected = [&](HubClient& self, const Uri& from, const Uri& to) {
    EXPECT_EQ(self.Uri(), to);
    _log.push_back(from.PathAndQuery() + " to " + to.PathAndQuery());
  };
  client->StartConnect();
  ASSERT_TRUE(UpdateUntil([&] { return client->State() == Connected; }));
  EXPECT_THAT(_log, ElementsAre("/hub/?q=1 to /next?q=1", "/next?q=1 to /hub?v=1"));
  EXPECT_EQ(client->RedirectCount(), 2);
  // The first request has no token yet. In the second the plus is written as %2B, since a bare one
  // in a query can be read as a space.
  EXPECT_THAT(server.Log(), ElementsAre("/hub/negotiate?q=1", "/next/negotiate?q=1&access_token=a%2Bb"));
  EXPECT_THAT(other.Log(),
              ElementsAre("/hub/negotiate?v=1&access_token=a%2Bb", "/hub?v=1&id=a%26b&access_token=a%2Bb", Handshake));
}

TEST_F(HubClientTest, ReportsWhyItDoesNotConnect) {
  const std::pair<std::string, std::string> cases[] = {
      {Answer(500, "broken"), "500 Reason: broken"},
      {"", "closed the connection"},
      {"hello", "not a JSON object"},
      {R"({"availableTransports":[1]})", "ValueMap"},
      {R"({"availableTransports":[{"transport":"LongPolling"}]})", "does not offer web sockets"},
      {R"({"url":"file:///etc/passwd"})", "not the address of a server"},
      {R"({"url":"/again"})", "redirected the client 1 times"},
  };
  for (const auto& [answer, reason] : cases) {
    TestMessageHub server;
    server.Negotiations = {answer, answer};
    // A limit of 1 makes the very first redirect fail, as the last case expects.
    const auto client = Make(server, {.MaxRedirects = 1});
    client->StartConnect();
    ASSERT_TRUE(UpdateUntilClosed(*client));
    ASSERT_EQ(_log.size(), 1u);
    EXPECT_THAT(std::exchange(_log, {}).front(), testing::AllOf(StartsWith("error: "), HasSubstr(reason)));
  }
}

// A Close message without error text and a web socket closed in due form count as a normal end. A
// Close with an error, a broken connection and quitting the library are reported as errors.
TEST_F(HubClientTest, EndsWhenTheServerDoes) {
  const std::pair<std::function<void(TestMessageHub&)>, std::string> cases[] = {
      {[](TestMessageHub& server) { server.Push(TestMessageHub::End(R"({"type":7})")); }, "closed"},
      {[](TestMessageHub& server) { server.Push(TestMessageHub::End(R"({"type":7,"error":"full"})")); }, "error: full"},
      {[](TestMessageHub& server) { server.SayGoodbye(); }, "closed"},
      {[](TestMessageHub& server) { server.HangUp(); }, "error: the web socket failed"},
      {[](TestMessageHub&) { HttpLibraryManager::OnQuit(); }, "error: the web socket was aborted"},
  };
  for (const auto& [end, expected] : cases) {
    TestMessageHub server;
    const auto client = Connect(server);
    end(server);
    ASSERT_TRUE(UpdateUntilClosed(*client)) << expected;
    EXPECT_THAT(_log, ElementsAre(StartsWith(expected)));
  }
}

TEST_F(HubClientTest, DoesNotWaitForeverForTheHandshake) {
  TestMessageHub server;
  server.Handshake = TestMessageHub::Silence;
  const auto client = Make(server);
  client->StartConnect();
  // The third entry is the client's handshake, so from here on it waits for the reply.
  ASSERT_TRUE(UpdateUntil([&] { return server.Log().size() == 3; }));
  // The two steps enclose the limit: 14.9 seconds change nothing, and 0.1 more make it 15 and end
  // the wait.
  Clock::Advance(TimeSpan::FromSeconds(14.9));
  HttpLibraryManager::OnUpdate();
  EXPECT_THAT(_log, IsEmpty());
  Clock::Advance(TimeSpan::FromSeconds(0.1));
  ASSERT_TRUE(UpdateUntilClosed(*client));
  EXPECT_THAT(_log, ElementsAre("error: the server did not complete the handshake in time"));
}

TEST_F(HubClientTest, IsNotRedirectedForever) {
  // These are redirects of HTTP itself, not addresses in a negotiation answer, so MaxRedirects
  // does not count them. Both the negotiation and the bare web socket request must give up on
  // them.
  TestServer server([](TestConnection& connection) {
    while (connection.ReadRequest()) connection.Send(Answer(302, "", {"Location: /"}));
  });
  for (const bool skipsNegotiation : {false, true}) {
    HubClient client(Uri(server.Address()), {.SkipNegotiation = skipsNegotiation});
    client.StartConnect();
    EXPECT_TRUE(UpdateUntil([&] {
      // With the clock standing still, no timeout could run out while the test waits.
      Clock::Advance(TimeSpan::FromSeconds(1));
      return client.State() == Closed;
    }));
  }
}

TEST_F(HubClientTest, PingsWhenItHasNothingElseToSend) {
  TestMessageHub server;
  const auto client = Connect(server);
  const auto pingsAfter = [&](double seconds) {
    Clock::Advance(TimeSpan::FromSeconds(seconds));
    HttpLibraryManager::OnUpdate();
    // The answer shows that the server has read whatever was sent before, including a ping, so the
    // count is final. Sending the call also restarts the interval.
    client->Invoke("Add")->OnSuccess([&](bool) { _log.push_back("answer"); });
    EXPECT_TRUE(UpdateUntilLogged(1));
    _log.clear();
    return std::ranges::count(server.Log(), R"({"type":6})");
  };
  EXPECT_EQ(pingsAfter(14.9), 0);
  // By now 29.8 seconds have passed since connecting, but the call after the first 14.9 restarted
  // the interval, so no ping is due.
  EXPECT_EQ(pingsAfter(14.9), 0);
  EXPECT_EQ(pingsAfter(15), 1);
  // Zero turns pings off, so the total stays at 1 after another 15 seconds.
  client->Options().PingInterval = TimeSpan();
  EXPECT_EQ(pingsAfter(15), 1);
}

TEST_F(HubClientTest, NoticesWhenTheServerStopsResponding) {
  TestMessageHub server;
  server.AnswersPings = false;
  const auto client = Connect(server);
  // The state is checked before each step, last after 25 seconds, and the client must still be
  // connected then. After the 26th second the clock stands still, so the ping left unanswered
  // since second 15 must end it by that point.
  for (int seconds = 0; seconds < 26; ++seconds) {
    EXPECT_EQ(client->State(), Connected);
    Clock::Advance(TimeSpan::FromSeconds(1));
    HttpLibraryManager::OnUpdate();
  }
  ASSERT_TRUE(UpdateUntilClosed(*client));
  EXPECT_THAT(_log, ElementsAre(HasSubstr("stopped responding")));
}

TEST_F(HubClientTest, IgnoresMessagesThatItsHookRejects) {
  TestMessageHub server;
  const auto client = Connect(server);
  const std::string call = TestMessageHub::End(R"({"type":1,"target":"say"})");
  client->On("say", [&] { _log.push_back("said"); });
  client->OnMessage = [](auto&&...) { return false; };  // only the last handler decides
  client->OnMessage.Add([&](HubClient&, const Message& message) {
    _log.push_back("asked");
    if (message.target == "throw") throw engine::Error("broken");
    return message.type != MessageType::Ping;
  });
  // The hook rejects the ping, which takes both calls behind it along, so this push logs a single
  // "asked".
  server.Push(TestMessageHub::End(R"({"type":6})") + call + call);
  // A hook that throws does not reject, so the call after "throw" is still handled: "asked",
  // "said", "asked", "asked", "said".
  server.Push(call + TestMessageHub::End(R"({"type":1,"target":"throw"})") + call);
  ASSERT_TRUE(UpdateUntilLogged(6));
  EXPECT_THAT(_log, ElementsAre("asked", "asked", "said", "asked", "asked", "said"));
}

// Stores the handlers instead of answering, so a test decides when the reply comes, even after the
// client is closed or gone.
class AskingProvider : public HubClientAuthProvider {
 public:
  bool IsPreAuthRequired() const override { return true; }
  void StartAuthentication(AuthSucceededHandler onSucceeded, AuthFailedHandler onFailed) override {
    OnSucceeded = std::move(onSucceeded);
    OnFailed = std::move(onFailed);
  }
  void PrepareRequest(const HubClient&, HttpRequest& request) override { request.SetHeader("X-Token", "secret"); }

  AuthSucceededHandler OnSucceeded;
  AuthFailedHandler OnFailed;
};

TEST_F(HubClientTest, WaitsForTheAuthentication) {
  TestMessageHub server;
  const auto provider = std::make_shared<AskingProvider>();
  const auto start = [&] {
    auto client = Make(server);
    client->AuthenticationProvider = provider;
    client->StartConnect();
    EXPECT_EQ(client->State(), Authenticating);
    return client;
  };
  auto client = start();
  provider->OnFailed("wrong password");
  // The second reply has no effect, as only the first counts.
  provider->OnSucceeded();
  client = start();
  client->StartClose();
  // The client has been waiting in Closing, and this success finishes the closing instead of
  // starting the negotiation.
  provider->OnSucceeded();
  start().reset();
  // The client no longer exists, so the handler finds no Core to lock and nothing is logged.
  provider->OnSucceeded();
  EXPECT_THAT(_log, ElementsAre("error: wrong password", "closed"));
  EXPECT_THAT(server.Log(), IsEmpty());

  client = start();
  provider->OnSucceeded();
  ASSERT_TRUE(UpdateUntil([&] { return client->State() == Connected; }));
  for (const TestRequest& request : server.Requests()) EXPECT_EQ(request.Header("X-Token"), "secret");
}

TEST_F(HubClientTest, CanBeClosedOrReleasedInEachHandler) {
  class Provider : public DefaultHubClientAuthProvider {
   public:
    std::function<void(const std::string&)> At;
    void PrepareRequest(const HubClient&, HttpRequest& request) override { At("request " + request.Uri.Scheme()); }
    net::Uri PrepareUri(const HubClient&, const net::Uri& address) override {
      At("address");
      return address;
    }
  };
  for (const std::string moment : {"start", "request http", "redirected", "address", "request ws", "connected",
                                   "message", "call", "item", "result"}) {
    for (const bool isDropped : {false, true}) {
      SCOPED_TRACE(moment + (isDropped ? ", dropped" : ", closed"));
      TestMessageHub server;
      server.Negotiations = {R"({"url":"/other"})"};
      auto client = Make(server);
      Ending at{moment, [&] { isDropped ? client.reset() : client->StartClose(); }};
      const auto provider = std::make_shared<Provider>();
      // Passed by reference, because a copy would keep its own isDone and the test would not see
      // that the moment has come.
      provider->At = std::ref(at);
      client->AuthenticationProvider = provider;
      client->OnRedirected = [&](auto&&...) { at("redirected"); };
      client->OnMessage = [&](auto&&...) {
        at("message");
        return true;
      };
      // With two handlers for one method, the first can destroy the client while OnCall still has
      // the second ahead of it.
      client->On("say", [&] { at("call"); });
      client->On("say", [&] { at("call"); });
      // Replaces the handler from Make, so _log shows only how the client ended.
      client->OnConnected = [&](HubClient& self) {
        at("connected");
        // The client may just have been destroyed, and self would then refer to nothing.
        if (at.isDone) return;
        self.Stream<int>("Count", {1, 2})->OnItem([&](auto&) { at("item"); });
        self.Invoke("Add")->OnSuccess([&](bool) { at("result"); });
        server.Push(TestMessageHub::End(R"({"type":1,"target":"say"})"));
      };
      _log.clear();
      client->StartConnect();
      // Skipped if the moment came within StartConnect, as "request http" does: the provider is
      // asked before that call returns, and client may already be null.
      if (!at.isDone) at("start");
      ASSERT_TRUE(UpdateUntil([&] { return at.isDone && ActiveConnections() == 0; }));
      if (isDropped) {
        // A destroyed client must stay silent, without even a "closed", whereas one that was
        // closed reports it exactly once.
        EXPECT_THAT(at.late, IsEmpty());
        EXPECT_THAT(_log, IsEmpty());
      } else {
        EXPECT_EQ(client->State(), Closed);
        EXPECT_THAT(_log, ElementsAre("closed"));
      }
    }
  }
}

}  // namespace
}  // namespace net
