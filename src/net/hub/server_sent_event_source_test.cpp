#include "net/hub/server_sent_event_source.h"

#include "engine/base/clock.h"
#include "net/hub/testing.h"

namespace net {
namespace {

using engine::TimeSpan;
using testing::ElementsAre;
using testing::HasSubstr;

class ServerSentEventSourceTest : public HubTest {
 protected:
  ~ServerSentEventSourceTest() override { engine::Clock::Unfreeze(); }

  std::shared_ptr<ServerSentEventSource> Listen(const TestServer& server) {
    auto source = std::make_shared<ServerSentEventSource>(Uri(server.Address()));
    source->ReconnectDelay = TimeSpan::FromMilliseconds(1);
    source->OnOpen = [this](auto&) { _log.push_back("open"); };
    source->OnMessage = [this](auto&, const ServerSentEvent& event) { _log.push_back(event.Data); };
    source->OnError = [this](auto&, const std::string& reason) { _log.push_back("error: " + reason); };
    source->OnClosed = [this](auto&) { _log.push_back("closed"); };
    source->Open();
    return source;
  }
  bool UpdateUntilClosed(const ServerSentEventSource& source) {
    return UpdateUntil([&] { return source.State() == EventSourceState::Closed; });
  }

  std::vector<std::string> _log;
};

TEST_F(ServerSentEventSourceTest, ReconnectsAfterTheLastEvent) {
  TestServer server([](TestConnection& client) {
    const auto request = client.ReadRequest();
    const std::string last = "data: after " + request->Header("Last-Event-ID") + "\n\n";
    if (client.Number() == 0) {
      client.SendPieces({EventStreamHead(), "id: 7\nretry: 3\n\nda", "ta: plain\n\n"});
    } else if (client.Number() == 1) {
      const std::string event = "id: 8\n" + last;
      client.SendPieces({EventStreamHead({"Transfer-Encoding: chunked"}), Chunk(event.substr(0, 9)),
                         Chunk(event.substr(9)), "0\r\n\r\n"});
    } else {
      client.Send(EventStreamHead({"Content-Length: " + std::to_string(last.size())}) + last);
      client.WaitForEnd();  // a stream of known length ends without closing the connection
    }
  });
  const auto source = Listen(server);
  int named = 0;
  source->EventHandlers[""] = [&](auto&, const ServerSentEvent&) { ++named; };
  ASSERT_TRUE(UpdateUntilClosed(*source));
  EXPECT_THAT(_log, ElementsAre("open", "plain", "open", "after 7", "open", "after 8", "closed"));
  EXPECT_EQ(named, 3);
  EXPECT_EQ(source->ReconnectDelay, TimeSpan::FromMilliseconds(3));
  EXPECT_EQ(source->Request->Downloaded, std::ssize(std::string("data: after 8\n\n")));
}

TEST_F(ServerSentEventSourceTest, PostsOnce) {
  TestServer server([](TestConnection& client) {
    if (client.ReadRequest()) client.Send(EventStreamHead() + "data: the answer\n\n");
  });
  const auto source = std::make_shared<ServerSentEventSource>(Uri(server.Address()));
  source->ReconnectDelay = TimeSpan::FromMilliseconds(1);
  source->Request->MethodType = HttpMethod::Post;
  source->Open();
  ASSERT_TRUE(UpdateUntilClosed(*source));
  EXPECT_EQ(server.ConnectionCount(), 1);
}

TEST_F(ServerSentEventSourceTest, RetriesTemporaryFailuresOnce) {
  const struct {
    std::string answer;
    int attempts;
    std::string error;
  } cases[] = {
      {Answer(503, "busy", {"Connection: close"}), 2, ""},
      {Answer(404, "gone"), 1, "404 Reason: gone"},
      {Answer(200, "hello", {"Content-Type: text/plain"}), 1, "not an event stream"},
      {"", 2, "closed the connection"},
      {EventStreamHead({"Transfer-Encoding: gzip, chunked"}), 2, "not requested"},
      {EventStreamHead({"Content-Encoding: gzip"}), 2, "not requested"},
  };
  for (const auto& [answer, attempts, error] : cases) {
    TestServer server([&](TestConnection& client) {
      if (client.ReadRequest()) client.Send(answer);
    });
    _log.clear();
    ASSERT_TRUE(UpdateUntilClosed(*Listen(server)));
    EXPECT_EQ(server.ConnectionCount(), attempts) << answer;
    EXPECT_EQ(_log.back(), "closed");
    if (error.empty()) {
      EXPECT_THAT(_log, ElementsAre("closed"));
    } else {
      EXPECT_THAT(_log.front(), HasSubstr(error));
    }
  }
}

TEST_F(ServerSentEventSourceTest, DoesNotFloodAServerThatRejectsIt) {
  engine::Clock::Freeze();
  TestServer server([](TestConnection& client) {
    while (client.ReadRequest()) client.Send(Answer(404, "not yet", {"Connection: close"}));
  });
  const auto source = Listen(server);
  source->ReconnectDelay = TimeSpan::FromSeconds(2);
  source->OnClosed = [](ServerSentEventSource& self) { self.Open(); };
  for (int attempts = 1; attempts < 4; ++attempts) {
    ASSERT_TRUE(UpdateUntil([&] { return source->State() == EventSourceState::Retrying; }));
    engine::Clock::Advance(TimeSpan::FromSeconds(1.9));
    HttpLibraryManager::OnUpdate();
    EXPECT_EQ(source->State(), EventSourceState::Retrying);
    EXPECT_EQ(server.ConnectionCount(), attempts);
    engine::Clock::Advance(TimeSpan::FromSeconds(0.2));
    HttpLibraryManager::OnUpdate();
  }
  HttpLibraryManager::OnQuit();  // after which it stays closed
  EXPECT_TRUE(UpdateUntilClosed(*source));
}

TEST_F(ServerSentEventSourceTest, CanBeClosedAtAnyMoment) {
  engine::Clock::Freeze();
  std::atomic<bool> isAsked = false;
  TestServer server([&](TestConnection& client) {
    const auto request = client.ReadRequest();
    isAsked = true;
    if (!request || request->Target == "/waiting") return client.WaitForEnd();
    client.Send(EventStreamHead({"Transfer-Encoding: chunked"}) + Chunk("data: a\n\n"));
    if (request->Target == "/open" || request->Target == "/message") client.WaitForEnd();
  });
  for (const std::string moment :
       {"initial", "waiting", "connecting", "open", "message", "error", "retry", "retrying"}) {
    const auto source = std::make_shared<ServerSentEventSource>(Uri(server.Address() + "/" + moment));
    int closed = 0;
    const auto closeAt = [&](const char* now) {
      return [&, now](auto&&...) {
        if (moment == now) source->Close();
        return true;
      };
    };
    source->OnStateChanged = [&](auto&, EventSourceState, EventSourceState state) {
      if (state == EventSourceState::Connecting) closeAt("connecting")();
      if (state == EventSourceState::Retrying) closeAt("retrying")();
    };
    source->OnOpen = closeAt("open");
    source->OnMessage = closeAt("message");
    source->OnError = closeAt("error");
    source->OnRetry = [&](auto& self) {
      EXPECT_EQ(self.State(), EventSourceState::Open) << moment;  // not called once it is closing
      return closeAt("retry")();
    };
    source->OnClosed = [&](auto&) { ++closed; };

    isAsked = false;
    if (moment != "initial") source->Open();
    if (moment == "waiting") ASSERT_TRUE(UpdateUntil([&] { return isAsked.load(); }));
    if (moment == "waiting" || moment == "initial") source->Close();
    ASSERT_TRUE(UpdateUntil([&] { return closed > 0 && ActiveConnections() == 0; })) << moment;
    EXPECT_EQ(source->State(), EventSourceState::Closed) << moment;
    EXPECT_EQ(closed, 1) << moment;
  }
}

TEST_F(ServerSentEventSourceTest, CallsNoHandlersOnceOneHasReleasedIt) {
  TestServer server([](TestConnection& client) {
    const auto request = client.ReadRequest();
    const std::string target = request ? request->Target : "";
    client.Send(target == "/error" ? Answer(404, "") : EventStreamHead() + "data: a\n\ndata: b\n\n");
    if (target == "/open" || target == "/message") client.WaitForEnd();
  });
  for (const std::string moment :
       {"open", "message", "error", "retry", "reopening", "closing", "closing-in-a-handler"}) {
    auto source = std::make_shared<ServerSentEventSource>(Uri(server.Address() + "/" + moment));
    const auto at = [&](const char* now) {
      return [&, now](auto&&...) {
        EXPECT_TRUE(source) << now << " after " << moment;
        if (moment.starts_with(now)) source.reset();
        return true;
      };
    };
    for (int i = 0; i < 2; ++i) {
      source->OnOpen.Add(at("open"));
      source->OnMessage.Add(at("message"));
      source->EventHandlers[""].Add(at("named"));
      source->OnError.Add(at("error"));
      source->OnRetry.Add(at("retry"));
      source->OnStateChanged.Add([&](auto&, EventSourceState from, EventSourceState to) {
        at(to == EventSourceState::Closing ? "closing" : from == EventSourceState::Retrying ? "reopening" : "state")();
      });
    }
    source->OnClosed = at("closed");
    source->OnMessage.Add([&](auto& self, auto&) {
      if (moment == "closing-in-a-handler") self.Close();
    });
    source->ReconnectDelay = TimeSpan::FromMilliseconds(1);
    moment == "closing" ? source->Close() : source->Open();
    ASSERT_TRUE(UpdateUntil([&] { return !source && ActiveConnections() == 0; })) << moment;
  }
}

}  // namespace
}  // namespace net
