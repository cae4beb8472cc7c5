/*
 * Tests web sockets against local servers whose scripts decide what each connection receives.
 * Connect opens a socket whose handlers write their events to _log, and the tests run the
 * library's updates until a condition holds, then compare the log with the expected order of
 * events. Where timeouts matter, the clock is frozen and advanced by hand, so the outcome does not
 * depend on the speed of the machine. Promises and atomics coordinate the scripts with the test.
 */
#include "net/hub/web_socket.h"

#include <future>

#include "engine/base/clock.h"
#include "net/http/http_proxy.h"
#include "net/http/http_tls_client.h"
#include "net/http/http_update_delegator.h"
#include "net/hub/deflate_extension.h"
#include "net/hub/server_sent_event_source.h"
#include "net/hub/testing.h"
#include "net/hub/web_socket_frame.h"

namespace net {
namespace {

using engine::Clock;
using engine::TimeSpan;
using testing::ElementsAre;
using testing::HasSubstr;

// Sent with the server's handshake to accept compression.
const TestHeaders Compressed = {"Sec-WebSocket-Extensions: permessage-deflate"};

class WebSocketTest : public HubTest {
 protected:
  // The clock is shared by the whole process, so a frozen one would affect the tests that follow.
  ~WebSocketTest() override { Clock::Unfreeze(); }

  using SetUp = std::function<void(WebSocket&)>;
  std::shared_ptr<WebSocket> Connect(const std::string& address, const SetUp& setUp = {}) {
    auto socket = std::make_shared<WebSocket>(Uri(address));
    socket->OnOpen = [this](auto&) { _log.push_back("open"); };
    socket->OnMessage = [this](auto&, const std::string& text) { _log.push_back(text); };
    socket->OnBinary = [this](auto&, const Bytes& bytes) { _log.push_back("binary " + std::string(AsText(bytes))); };
    socket->OnClosed = [this](auto&, int code, const std::string& message) {
      _log.push_back("closed " + std::to_string(code) + " " + message);
    };
    socket->OnErrorText = [this](auto&, const std::string& reason) { _log.push_back("error: " + reason); };
    // Runs after the logging handlers are set, so a test can replace them, and before Open, so
    // that no event is missed.
    if (setUp) setUp(*socket);
    socket->Open();
    return socket;
  }
  bool UpdateUntilClosed(const WebSocket& socket) {
    // The state alone is not enough, because the connection may outlast it.
    return UpdateUntil([&] { return socket.State() == WebSocketState::Closed && ActiveConnections() == 0; });
  }

  std::vector<std::string> _log;
};

TEST_F(WebSocketTest, SendsAndReceivesMessagesOfAnySize) {
  // Runs once without and once with compression.
  for (const TestHeaders& headers : {TestHeaders(), Compressed}) {
    TestServer server([&](TestConnection& client) { TestWebSocket(client, headers).Echo(); });
    std::string big;
    // More than 300,000 digits exceed the response's default FragmentLimit of 32767, so without
    // compression the message would take ten frames at that limit.
    for (int i = 0; big.size() < 300'000; ++i) big += std::to_string(i * 7919 % 10007);
    const auto socket = Connect(server.Address(), [&](WebSocket& self) {
      self.OnOpen = [&](WebSocket& open) {
        EXPECT_TRUE(open.Send("hello"));
        EXPECT_TRUE(open.Send(""));
        EXPECT_TRUE(open.Send(big));
        EXPECT_TRUE(open.Send(AsBytes("bytes")));
      };
    });
    // A socket that is still connecting refuses messages instead of keeping them for later.
    EXPECT_FALSE(socket->Send("too early"));
    _log.clear();
    ASSERT_TRUE(UpdateUntil([&] { return _log.size() == 4; }));
    EXPECT_THAT(_log, ElementsAre("hello", "", big, "binary bytes"));
    // The writer subtracts a frame after writing it, and by then the server may already have
    // echoed it.
    EXPECT_TRUE(UpdateUntil([&] { return socket->QueuedBytes() == 0; })) << "an echo may overtake the count";
    socket->Close();
    EXPECT_FALSE(socket->Send("too late"));
    // The state remains Closing until the server has answered the close frame.
    EXPECT_EQ(socket->State(), WebSocketState::Closing);
    ASSERT_TRUE(UpdateUntilClosed(*socket));
    EXPECT_EQ(_log.back(), "closed 1000 the client is done");
    // A socket can be opened once; another connection needs a new object.
    EXPECT_THROW(socket->Open(), engine::InvalidOperationError);
  }
}

TEST_F(WebSocketTest, SendsTheHeadersOfTheStandard) {
  std::optional<TestRequest> request;
  TestServer server([&](TestConnection& client) {
    request = client.ReadRequest();
    // A refusal is enough here, since the test is about the request alone.
    client.Send(Answer(403, "no"));
  });
  const auto socket = std::make_shared<WebSocket>(Uri(server.Address() + "/chat?room=1"), "http://origin.test", "talk");
  socket->Open();
  ASSERT_TRUE(UpdateUntilClosed(*socket));
  EXPECT_EQ(request->Target, "/chat?room=1");
  const std::pair<const char*, std::string> headers[] = {
      {"Host", server.Address().substr(7)}, {"Upgrade", "websocket"},         {"Connection", "Upgrade"},
      {"Sec-WebSocket-Version", "13"},      {"Origin", "http://origin.test"}, {"Sec-WebSocket-Protocol", "talk"},
      {"Sec-WebSocket-Extensions", ""},     {"Cache-Control", "no-cache"}};
  for (const auto& [name, value] : headers) EXPECT_EQ(request->Header(name), value) << name;
  // The standard demands 16 random bytes, and Base64 turns these into 6 groups of 4 characters,
  // padding included.
  EXPECT_EQ(request->Header("Sec-WebSocket-Key").size(), 24u);
}

TEST_F(WebSocketTest, ReportsWhyItDoesNotOpen) {
  // The third answer does switch protocols but gives a wrong proof, which
  // WebSocketResponse::Receive rejects. The last one is empty, so the connection ends without any
  // response.
  const std::pair<std::string, std::string> cases[] = {
      {Answer(200, "a page"), "did not open a web socket: 200 Reason: a page"},
      {Answer(404, "gone"), "404 Reason: gone"},
      {"HTTP/1.1 101 Switching\r\nUpgrade: websocket\r\nSec-WebSocket-Accept: wrong\r\n\r\n", "did not switch"},
      {"", "closed the connection"},
  };
  for (const auto& [answer, reason] : cases) {
    TestServer server([&](TestConnection& client) {
      if (client.ReadRequest()) client.Send(answer);
    });
    _log.clear();
    ASSERT_TRUE(UpdateUntilClosed(*Connect(server.Address()))) << answer;
    // A failed opening reports one error and neither "open" nor "closed".
    ASSERT_EQ(_log.size(), 1u);
    EXPECT_THAT(_log.front(), HasSubstr(reason));
  }
}

// An extension that always fails.
struct Failing : SocketExtension {
  // The flag selects the stage that throws: the offer in the request or the check of the server's
  // reply.
  explicit Failing(bool failsAtOnce) : failsAtOnce(failsAtOnce) {}
  void AddOffer(HttpRequest&) override {
    if (failsAtOnce) throw engine::Error("no offer");
  }
  bool AcceptReply(const HttpResponse&) override { throw engine::Error("no reply"); }
  // An extension that was not agreed on must not touch any message, so a call to either of these
  // methods fails the test.
  void EncodePayload(OutgoingFrame&) override { ADD_FAILURE(); }
  void DecodePayload(IncomingFrame&) override { ADD_FAILURE(); }
  const bool failsAtOnce;
};

TEST_F(WebSocketTest, FollowsRedirects) {
  std::string address;
  TestServer server([&](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      if (request->Target == "/echo") return TestWebSocket(client, *request).Echo();
      // The request for "/path" is answered with a relative location, any other with an absolute
      // one.
      client.Send(Answer(302, "", {"Location: " + (request->Target == "/path" ? "/echo" : address + "/echo")}));
    }
  });
  // The empty scheme stands for the relative redirect; its malformed address is not sent, because
  // "/path" does not use it.
  for (const std::string scheme : {"", "http", "ws"}) {
    address = scheme + "://127.0.0.1:" + std::to_string(server.Port());
    const auto socket = Connect(server.Address() + (scheme.empty() ? "/path" : "/address"));
    ASSERT_TRUE(UpdateUntil([&] { return !_log.empty(); }));
    // Empties the log as well, so the next round waits for its own event.
    EXPECT_EQ(std::exchange(_log, {}).front(), "open") << scheme;
  }
}

TEST_F(WebSocketTest, WorksWithoutExtensionsThatFail) {
  std::string offer;
  TestServer server([&](TestConnection& client) {
    TestWebSocket socket(client, Compressed);
    // Keeps what the client offered, to be compared after each round.
    offer = socket.Request.Header("Sec-WebSocket-Extensions");
    socket.Echo();
  });
  const std::string text(1000, 'a');
  for (const bool failsAtOnce : {false, true}) {
    // A null entry and a failing extension precede the working one, and neither may prevent the
    // connection.
    const WebSocket::ExtensionList extensions = {nullptr, std::make_shared<Failing>(failsAtOnce),
                                                 std::make_shared<DeflateExtension>()};
    const auto socket = std::make_shared<WebSocket>(Uri(server.Address()), "", "", extensions);
    socket->OnOpen = [&](WebSocket& self) { self.Send(text); };
    socket->OnMessage = [&](auto&, const std::string& answer) { _log.push_back(answer); };
    socket->Open();
    ASSERT_TRUE(UpdateUntil([&] { return !_log.empty(); }));
    EXPECT_THAT(std::exchange(_log, {}), ElementsAre(text));
    // If the offer throws, the compressor behind it is not asked any more. If only the reply is
    // refused, its offer has already been sent.
    EXPECT_EQ(offer.empty(), failsAtOnce) << "there are no more offers after a failure";
  }
}

TEST_F(WebSocketTest, FailsIfTheConnectionHasAnotherProtocol) {
  TestServer server([](TestConnection& client) {
    client.ReadRequest();
    client.Send(EventStreamHead());
    // Holds the connection open, so the error must come from the kind of response and not from a
    // lost connection.
    client.WaitForEnd();
  });
  const ServerSentEventSource unused{Uri(server.Address())};  // registers the other protocol
  const auto socket = Connect(server.Address(), [](WebSocket& self) {
    // Makes the library create a response for event streams, which the socket cannot use.
    self.UpgradeRequest->ProtocolHandler = SupportedProtocol::ServerSentEvents;
  });
  ASSERT_TRUE(UpdateUntilClosed(*socket));
  EXPECT_THAT(_log, ElementsAre("error: the response is not a web socket"));
}

TEST_F(WebSocketTest, SendsLongMessagesInFragments) {
  std::vector<std::string> pieces;
  TestServer server([&](TestConnection& client) {
    TestWebSocket socket(client);
    while (const auto frame = socket.Read()) {
      pieces.push_back(frame->Payload);
      // Reading until the final frame shows that just the last piece carries the final mark.
      if (frame->IsFinal) break;
    }
    socket.SendClose(1000, "");
  });
  const auto socket = Connect(server.Address(), [](WebSocket& self) {
    // Five characters in pieces of at most two make 2 + 2 + 1.
    self.FragmentLimit = 2;
    self.OnOpen = [](WebSocket& open) { open.Send("hello"); };
  });
  ASSERT_TRUE(UpdateUntilClosed(*socket));
  EXPECT_THAT(pieces, ElementsAre("he", "ll", "o"));
}

TEST_F(WebSocketTest, DeliversAllMessagesBeforeTheServersClose) {
  TestServer server([&](TestConnection& client) {
    TestWebSocket socket(client);
    std::string all;
    // All messages go out in one write with the close frame right behind them, so the close can
    // arrive while messages still await delivery.
    for (int i = 0; i < 100; ++i) all += TestFrame().Head(1) + "m";
    client.Send(all);
    socket.SendClose(4001, "enough");
  });
  // Repeated because a wrong order would depend on timing and might not show at once.
  for (int round = 0; round < 20; ++round) {
    _log.clear();
    const auto socket = Connect(server.Address());
    ASSERT_TRUE(UpdateUntilClosed(*socket));
    // The 100 messages plus "open" and "closed".
    ASSERT_EQ(_log.size(), 102u);
    EXPECT_EQ(_log.back(), "closed 4001 enough");
  }
}

TEST_F(WebSocketTest, AnswersOnlyTheLastPingIfTheServerDoesNotRead) {
  // Too much for the buffers of the connection, so the writer gets stuck while the server does not
  // read.
  constexpr std::size_t size = 30'000'000;
  Clock::Freeze();
  std::promise<void> end;
  // A shared future can be copied, and so can the script that captures it.
  TestServer server([&, ended = end.get_future().share()](TestConnection& client) {
    TestWebSocket socket(client);
    for (int i = 0; i < 100'000; ++i) socket.Send({.Opcode = TestFrame::Ping, .Payload = std::string(125, 'x')});
    // Arrives after all pings, so its delivery proves that the client has read them.
    socket.Send({.Payload = "still there"});
    ended.wait();
  });
  const auto socket = Connect(server.Address(),
                              [&](WebSocket& self) { self.OnOpen = [&](WebSocket& open) { open.Send(Bytes(size)); }; });
  EXPECT_TRUE(UpdateUntil([&] { return !_log.empty(); }));
  // Keeping all pongs would add 100,000 * 125 = 12.5 million bytes. A single waiting pong adds
  // 125, less than what the first written fragments have taken off.
  EXPECT_LE(socket->QueuedBytes(), size);
  socket->UpgradeRequest->Abort();
  // Aborting must also release the pool thread that is blocked in writing.
  EXPECT_TRUE(UpdateUntil([] { return ActiveConnections() == 0 && ThreadPool::RunningJobs() == 0; }));
  // The script holds the connection until here, so the server cannot have caused the end.
  end.set_value();
}

TEST_F(WebSocketTest, StopsReadingWhileTheProgramIsBusy) {
  std::atomic<int> sent = 0;
  TestServer server([&](TestConnection& client) {
    TestWebSocket socket(client);
    while (sent < 15 && socket.Send({.Payload = std::string(10 << 20, 'x')})) ++sent;
    socket.SendClose(1000, "done");
  });
  const auto socket = Connect(server.Address());
  ASSERT_TRUE(UpdateUntil([&] { return !_log.empty(); }));
  // Yields instead of updating, so nothing takes the received messages while the server goes on
  // sending.
  ASSERT_TRUE(RepeatUntil([&] { return sent >= 5; }, [] { std::this_thread::yield(); }));
  // Gives the server time to send more than it should be able to.
  std::this_thread::sleep_for(std::chrono::milliseconds(300));
  // Of the 15 messages of 10 MiB, some fit into the client's limit and the system's buffers, but
  // the rest must wait until updates resume.
  EXPECT_LT(sent, 12);
  ASSERT_TRUE(UpdateUntilClosed(*socket));
  EXPECT_EQ(_log.size(), 17u);  // including the beginning and the end
}

TEST_F(WebSocketTest, SendsQueuedMessagesBeforeItCloses) {
  for (const std::string who : {"the server", "we", "nobody"}) {
    std::promise<std::size_t> received;
    TestServer server([&](TestConnection& client) {
      TestWebSocket socket(client);
      // The server says goodbye first but goes on reading, and the client must still send its
      // queue before it answers.
      if (who == "the server") socket.SendClose(1001, "");
      std::size_t size = 0;
      auto frame = socket.Read();
      for (; frame && frame->Opcode != TestFrame::Close; frame = socket.Read()) size += frame->Payload.size();
      if (frame && who != "the server") socket.SendClose(1000, "");
      // Reports 0 if the connection ended without a close frame, so a cut connection cannot pass
      // for a complete one.
      received.set_value(frame ? size : 0);
    });
    auto socket = Connect(server.Address(), [&](WebSocket& self) {
      self.OnOpen = [&](WebSocket& open) {
        open.Send(Bytes(20'000'000));
        if (who == "we") open.Close();
      };
    });
    // Waits for the opening, because the message is queued by OnOpen.
    ASSERT_TRUE(UpdateUntil([&] { return socket->State() != WebSocketState::Connecting; }));
    // Releasing the socket counts as closing it, and the queued message must still arrive.
    if (who == "nobody") socket.reset();
    ASSERT_TRUE(UpdateUntil([] { return ActiveConnections() == 0; }));
    EXPECT_EQ(received.get_future().get(), 20'000'000u) << who << " closed it";
  }
}

TEST_F(WebSocketTest, HandlesFramesInAnyValidOrder) {
  using F = TestFrame;
  // The last argument marks the frame as masked, which the standard demands of all frames from a
  // client.
  const auto answer = [](int opcode, const std::string& payload) { return F{opcode, payload, true, 0, true}; };
  // The two bytes are the code of a protocol error: 3 * 256 + 234 = 1002.
  const auto refusal = [&](const std::string& reason) { return answer(F::Close, "\x03\xEA" + reason); };
  const F goodbye = answer(F::Close, "");
  // The first case puts a ping between fragments. The second sends pongs nobody asked for and an
  // unknown opcode, which are ignored. The others break one rule each and are refused with the
  // matching reason.
  const struct {
    std::vector<F> frames;
    std::string message;
    std::vector<F> answers;
  } cases[] = {
      {{{F::Text, "a", false}, {F::Ping, "p"}, {F::Continuation, "b", false}, {F::Continuation, "c"}},
       "abc",
       {answer(F::Pong, "p"), goodbye}},
      {{{F::Pong, "1234"}, {F::Pong, "12345678"}, {5, "?"}, {F::Text, "a"}}, "a", {goodbye}},
      {{{F::Text, "a", true, 0, true}}, "", {refusal("a server must not mask its frames")}},
      {{{F::Text, "a", true, 4}}, "", {refusal("no extension was agreed on")}},
      {{{F::Continuation, "a"}}, "", {refusal("there is no message to continue")}},
      {{{F::Text, "a", false}, {F::Text, "b"}}, "", {refusal("the previous message has not ended")}},
      {{{F::Ping, std::string(126, 'x')}}, "", {refusal("a control frame must be short and in one piece")}},
  };
  for (const auto& [frames, message, expected] : cases) {
    std::vector<F> answers;
    _log.clear();
    {
      // The server is destroyed at the end of this block, before its answers are compared.
      TestServer server([&](TestConnection& client) {
        TestWebSocket socket(client);
        for (const F& frame : frames) socket.Send(frame);
        // Ends each case, and also answers the client's refusal. After a refusal the client does
        // not send a second close frame.
        socket.Send({F::Close});
        while (auto frame = socket.Read()) answers.push_back(*frame);
      });
      ASSERT_TRUE(UpdateUntilClosed(*Connect(server.Address())));
    }
    // "open" and "closed", plus the message if the case has one.
    EXPECT_EQ(_log.size(), message.empty() ? 2u : 3u);
    if (!message.empty()) EXPECT_EQ(_log[1], message);
    // The server's close frame has no payload, which is reported as code 0.
    EXPECT_EQ(_log.back(), "closed 0 ");
    EXPECT_EQ(answers, expected) << expected.front().Payload;
  }
}

TEST_F(WebSocketTest, DeliversFragmentsToTheirHandler) {
  TestServer server([&](TestConnection& client) {
    TestWebSocket socket(client);
    // Compression covers a whole message, so it is not offered to a server when a handler wants
    // the fragments.
    EXPECT_EQ(socket.Request.Header("Sec-WebSocket-Extensions"), "") << "pieces could not be decoded";
    socket.Send({TestFrame::Text, "a", false});
    socket.Send({TestFrame::Continuation, "b"});
    socket.Send({TestFrame::Text, "whole"});
    socket.SendClose(1000, "");
  });
  const auto socket = Connect(server.Address(), [&](WebSocket& self) {
    self.OnFragment = [&](auto&, const IncomingFrame& frame) {
      _log.push_back("fragment " + std::string(AsText(frame.Payload)));
    };
  });
  ASSERT_TRUE(UpdateUntilClosed(*socket));
  // A message in a single frame goes to OnMessage even though there is a handler for fragments.
  EXPECT_THAT(_log, ElementsAre("open", "fragment a", "fragment b", "whole", "closed 1000 "));
}

TEST_F(WebSocketTest, EndsWhenAbortedClosedOrReleased) {
  Clock::Freeze();
  std::atomic<bool> isAsked = false;
  TestServer server([&](TestConnection& client) {
    // Every second connection gets no answer, so its socket stays in the opening phase. This
    // matches the inner loop, which begins with the unopened case.
    if (client.Number() % 2 == 0) {
      client.ReadRequest();
      isAsked = true;
      return client.WaitForEnd();
    }
    TestWebSocket(client).Echo();
  });
  for (const std::string what : {"abort", "close", "drop"}) {
    for (const bool isOpen : {false, true}) {
      _log.clear();
      isAsked = false;
      auto socket = Connect(server.Address());
      // An unopened socket is acted on only after its request has reached the server.
      ASSERT_TRUE(UpdateUntil([&] { return isOpen ? !_log.empty() : isAsked.load(); }));
      if (what == "abort") socket->UpgradeRequest->Abort();
      if (what == "close") socket->Close();
      if (what == "drop") socket.reset();
      ASSERT_TRUE(UpdateUntil([] { return ActiveConnections() == 0; }));
      // The expected log starts with the case of an abort and is replaced for the others. Closing
      // before the opening gives 1005, the code for a missing status, and a released socket
      // reports nothing.
      std::vector<std::string> log = {"error: the web socket was aborted"};
      if (what == "close") log = {isOpen ? "closed 1000 the client is done" : "closed 1005 "};
      if (what == "drop") log = {};
      if (isOpen) log.insert(log.begin(), "open");
      EXPECT_EQ(_log, log) << what << isOpen;
    }
  }
}

TEST_F(WebSocketTest, AbortsWhileTheServerReadsNothing) {
  Clock::Freeze();
  std::promise<void> end;
  TestServer server([&, ended = end.get_future().share()](TestConnection& client) {
    TestWebSocket socket(client);
    ended.wait();
  });
  const auto socket = Connect(server.Address());
  EXPECT_TRUE(UpdateUntil([&] { return socket->IsOpen(); }));
  socket->Send(Bytes(30'000'000));
  // A smaller count proves that the writer has started, so the abort hits it in the middle of the
  // message.
  EXPECT_TRUE(UpdateUntil([&] { return socket->QueuedBytes() < 30'000'000; }));
  socket->UpgradeRequest->Abort();
  EXPECT_TRUE(UpdateUntil([] { return ActiveConnections() == 0 && ThreadPool::RunningJobs() == 0; }));
  end.set_value();
}

TEST_F(WebSocketTest, HandlersCanCloseReleaseAndReplaceIt) {
  TestServer server([&](TestConnection& client) {
    TestWebSocket socket(client);
    for (const char* text : {"a", "b", "c"}) socket.Send({TestFrame::Text, text});
    socket.Echo();
  });
  auto socket = Connect(server.Address());
  socket->OnMessage = [&](WebSocket& self, const std::string& text) {
    _log.push_back(text);
    // The handler replaces itself while it runs, so "b" already goes to the new one.
    self.OnMessage = [&](WebSocket& other, const std::string& next) {
      _log.push_back("then " + next);
      other.OnMessage = nullptr;
      // Releases the last reference inside its own handler. The third message, "c", must then not
      // be delivered.
      socket.reset();
    };
  };
  ASSERT_TRUE(UpdateUntil([&] { return !socket && ActiveConnections() == 0; }));
  EXPECT_THAT(_log, ElementsAre("open", "a", "then b"));

  TestServer refusing([](TestConnection& client) { client.ReadRequest(); });
  _log.clear();
  socket = Connect(refusing.Address());
  // Replaces the library's reaction with a release of the socket. Neither the handler added next
  // nor OnErrorText from Connect may run after it.
  socket->OnError = [&](auto&&...) { socket.reset(); };
  socket->OnError.Add([&](auto&&...) { _log.push_back("late"); });
  ASSERT_TRUE(UpdateUntil([&] { return !socket && ActiveConnections() == 0; }));
  EXPECT_THAT(_log, ElementsAre());  // no handler runs after the socket was released
}

TEST_F(WebSocketTest, MeasuresRoundTripsAndNoticesSilence) {
  std::atomic<int> pings = 0;
  TestServer server([&](TestConnection& client) {
    TestWebSocket socket(client);
    while (auto frame = socket.Read()) {
      // Answers the first two pings and then stays silent without closing. Other frames do not
      // change the count.
      if (frame->Opcode != TestFrame::Ping || ++pings > 2) continue;
      socket.Send({TestFrame::Pong, frame->Payload});
      // The pong itself causes no event, so a text makes its arrival visible in the log.
      socket.Send({TestFrame::Text, "pong"});
    }
  });
  Clock::Freeze();
  const auto socket = Connect(server.Address(), [](WebSocket& self) {
    self.AutoPing = true;
    self.PingIntervalMs = 20;  // raised to 100
    self.SilenceLimit = TimeSpan::FromSeconds(5);
  });
  ASSERT_TRUE(UpdateUntil([&] { return _log.size() == 2; }));
  EXPECT_EQ(pings, 1);
  Clock::Advance(TimeSpan::FromMilliseconds(99));
  HttpLibraryManager::OnUpdate();
  Clock::Advance(TimeSpan::FromMilliseconds(1));
  ASSERT_TRUE(UpdateUntil([&] { return _log.size() == 3; }));
  EXPECT_EQ(pings, 2);

  const auto isOpenAfter = [&](double seconds) {
    // The clock jumps in one step, so the next update sees a single long gap between two ticks.
    Clock::Advance(TimeSpan::FromSeconds(seconds));
    HttpLibraryManager::OnUpdate();
    return socket->IsOpen();
  };
  // A gap of 60 seconds exceeds the limit of 5, so the heartbeat restarts its measurement.
  EXPECT_TRUE(isOpenAfter(60)) << "the program itself was busy, so the server is not to blame";
  EXPECT_TRUE(isOpenAfter(4));
  // Returning to the foreground also restarts it. Otherwise the next step would reach 4 + 4 = 8
  // seconds of silence.
  HttpUpdateDelegator::OnApplicationPause(false);
  EXPECT_TRUE(isOpenAfter(4));
  // Now 4 + 1.2 = 5.2 seconds have passed, more than the interval of 0.1 plus the limit of 5.
  EXPECT_FALSE(isOpenAfter(1.2));
  ASSERT_TRUE(UpdateUntilClosed(*socket));
  EXPECT_THAT(_log, ElementsAre("open", "pong", "pong", HasSubstr("stopped responding")));
}

TEST_F(WebSocketTest, DoesNotWaitForeverForTheServersClose) {
  TestServer server([&](TestConnection& client) {
    TestWebSocket socket(client);
    // Keeps the connection open without answering the close frame.
    client.WaitForEnd();
  });
  Clock::Freeze();
  auto socket = Connect(server.Address());
  ASSERT_TRUE(UpdateUntil([&] { return socket->IsOpen(); }));
  socket->Close();
  ASSERT_TRUE(UpdateUntil([&] { return socket->QueuedBytes() == 0; })) << "it waits from then on";
  socket.reset();
  HttpLibraryManager::OnUpdate();
  // Without its socket the connection still waits for the server's goodbye.
  EXPECT_EQ(ActiveConnections(), 1);
  // One second more than MaxGoodbye in WebSocketResponse.
  Clock::Advance(TimeSpan::FromSeconds(11));
  ASSERT_TRUE(UpdateUntil([] { return ActiveConnections() == 0; }));
}

TEST_F(WebSocketTest, ReadsWhileItWritesOverTlsAndThroughAProxy) {
  const TestAuthority authority;
  // The verifier reads its root certificate from a file, so this one must exist throughout the
  // test.
  const TestFile root(authority.CertificatePem());
  HttpLibraryManager::SetDefaultRequestCertificateVerifier(std::make_shared<DefaultCertificateVerifier>(root.Path()));
  TestServer server([](TestConnection& client) { TestWebSocket(client, Compressed).Echo(); },
                    authority.Issue({"localhost"}));
  TestServer proxy(TunnelProxy());
  HttpLibraryManager::SetDefaultProxy(std::make_shared<HttpProxy>(Uri(proxy.Address()), nullptr, true));
  constexpr int Count = 2000;
  int received = 0;
  const auto socket = Connect(server.Address(), [&](WebSocket& self) {
    // Counts an echo only if its length is right.
    self.OnMessage = [&](auto&, const std::string& text) { received += text.size() == 20'000u; };
  });
  ASSERT_TRUE(UpdateUntil([&] { return socket->IsOpen(); }));
  // 2000 messages of 20,000 characters make 40 million each way, so echoes arrive while later
  // messages are still being written through the same encrypted connection.
  for (int i = 0; i < Count; ++i) socket->Send(std::string(20'000, static_cast<char>('a' + i % 26)));
  ASSERT_TRUE(UpdateUntil([&] { return received == Count; }));
  // All messages went through one tunnel.
  EXPECT_EQ(proxy.ConnectionCount(), 1);
}

TEST_F(WebSocketTest, ManyOpenSocketsLeaveRoomForRequests) {
  TestServer::Script script = [](TestConnection& client) {
    // The first four connections of each server become web sockets, and a later one gets an
    // ordinary response.
    if (client.Number() < 4) return TestWebSocket(client).Echo();
    client.ReadRequest();
    client.Send(Answer(200, "room"));
  };
  // A list leaves its servers in place as it grows, and they must outlive the sockets.
  std::list<TestServer> servers;
  std::vector<std::shared_ptr<WebSocket>> sockets;
  // Four sockets per server leave one of the five connections free for the request at the end.
  HttpLibraryManager::SetMaxConnectionsPerServer(5);
  for (int i = 0; i < 40; ++i) {
    // Starts a new server for every four sockets, ten in all.
    if (i % 4 == 0) servers.emplace_back(script);
    sockets.push_back(Connect(servers.back().Address()));
  }
  ASSERT_TRUE(UpdateUntil([&] { return _log.size() == 40; }));
  EXPECT_EQ(Outcome(*Get(servers.back().Address())), "200 room");
}

}  // namespace
}  // namespace net
