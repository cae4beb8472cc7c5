/*
 * Sends real requests to scripted test servers and checks states, callback counts and numbers of
 * connections. Two tools fix the order of events: a Gate holds back a server or a callback until
 * the test has seen what it needs, and a frozen clock is advanced by hand, so timeouts of a minute
 * take no real time. Where the thread that reads a response matters, a test either runs updates or
 * merely yields, which leaves the work to the library's own threads.
 */
#include "net/http/http_library_manager.h"

#include <fmt/format.h>
#include <sys/resource.h>

#include "engine/base/clock.h"
#include "net/http/http_connection_base.h"
#include "net/http/http_proxy.h"
#include "net/http/http_update_delegator.h"
#include "net/http/protocol_factory.h"
#include "net/http/request_work.h"
#include "net/http/response_reader.h"
#include "net/http/testing.h"
#include "net/io/thread_pool.h"

namespace net {
namespace {

using engine::TimeSpan;
using testing::ElementsAre;
using testing::HasSubstr;

// Lets a test decide when a server continues.
class Gate {
 public:
  // It cannot be closed again, so a Pass that comes later returns at once.
  void Open() {
    const std::lock_guard guard(_lock);
    _isOpen = true;
    _changed.notify_all();
  }
  void Pass() {
    std::unique_lock guard(_lock);
    // The condition covers both an Open that came first and a wake-up without cause.
    _changed.wait(guard, [this] { return _isOpen; });
  }

 private:
  std::mutex _lock;
  std::condition_variable _changed;
  bool _isOpen = false;
};

template <class Condition>
void UpdateUntil(const Condition& condition) {
  while (!condition()) HttpLibraryManager::WaitAndUpdate(TimeSpan::FromMilliseconds(5));
}

// Leaves its client without an answer until that client goes away.
void Silence(TestConnection& client) { client.WaitForEnd(); }

TEST_F(HttpTest, QueuesRequestsBeyondTheLimitAndSendsThemByPriority) {
  Gate gate;
  std::mutex lock;
  std::vector<std::string> order;
  TestServer server([&](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      // Keeps the single allowed connection busy until the other three requests are queued.
      // Otherwise some might be sent before their priorities could be compared.
      if (request->Target == "/first") gate.Pass();
      // The server does not run on the test's thread, so the list needs a lock.
      const std::lock_guard guard(lock);
      order.push_back(request->Target);
      client.Send(Answer(200, ""));
    }
  });
  HttpLibraryManager::SetMaxConnectionsPerServer(1);
  std::vector<HttpRequestPtr> requests = {Make(server.Address() + "/first")->Send()};
  for (const int priority : {5, 0, -1}) {
    requests.push_back(
        Make(server.Address() + "/" + std::to_string(priority), [&](auto& r) { r.Priority = priority; }));
    EXPECT_EQ(requests.back()->Send()->State(), RequestState::Queued);
  }
  // The last request is still queued, and a second entry for it must be refused.
  EXPECT_THROW(requests.back()->Send(), engine::InvalidOperationError);
  EXPECT_EQ(HttpLibraryManager::GetStatistics(StatisticsQuery::Connections).RequestsInQueue, 3);
  gate.Open();
  for (const auto& request : requests) Wait(request);
  // They were sent as 5, 0, -1, so this order can only come from the priorities.
  EXPECT_THAT(order, ElementsAre("/first", "/-1", "/0", "/5"));
}

TEST_F(HttpTest, ALowerLimitAppliesAlthoughMoreConnectionsAreOpen) {
  TestServer server([](TestConnection& client) {
    while (client.ReadRequest()) client.Send(Answer(200, ""));
  });
  const auto send = [&] { return Make(server.Address())->Send(); };
  // Both are sent before the first is awaited, which makes the manager open two connections.
  for (const auto& request : {send(), send()}) Wait(request);
  HttpLibraryManager::SetMaxConnectionsPerServer(1);
  const auto first = send();
  // One of the two connections is idle, yet the request must queue: the limit counts busy
  // connections, and `first` occupies one because no update has run since.
  EXPECT_EQ(send()->State(), RequestState::Queued);
}

TEST_F(HttpTest, CallbacksCanSendAbortAndEndEverything) {
  TestServer server([](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      if (request->Target == "/silent") return client.WaitForEnd();
      client.Send(Answer(200, request->Target));
    }
  });
  std::vector<std::string> log;
  const auto report = [&](HttpRequest& request, const HttpResponsePtr&) { log.push_back(Outcome(request)); };
  const auto silent = Make(server.Address() + "/silent", [&](auto& r) { r.Callback = report; })->Send();
  Make(server.Address() + "/a", [&](HttpRequest& first) {
    first.Callback = [&](HttpRequest& request, const HttpResponsePtr&) {
      log.push_back(Outcome(request));
      // Aborts a request on another connection from within this callback.
      silent->Abort();
      // Replaces the callback that is running at this moment, so the second answer is handled by
      // the new one.
      request.Callback = [&](HttpRequest& again, const HttpResponsePtr&) {
        log.push_back(Outcome(again));
        Make(server.Address() + "/silent", [&](auto& r) { r.Callback = report; })->Send();
        // An update within a callback must return without touching the connections. Otherwise the
        // callbacks would nest.
        HttpLibraryManager::OnUpdate();
        // The request sent two lines above is only queued, so it is aborted here and its callback
        // runs before this call returns.
        HttpLibraryManager::AbortAll(true);
      };
      request.Send();
      EXPECT_EQ(Outcome(request), "queued");  // nothing is left of the first response
    };
  })->Send();
  UpdateUntil([&] { return log.size() == 4; });
  // The abort of the first silent request and the second answer belong to different connections,
  // so either may be reported first.
  EXPECT_THAT(log, testing::UnorderedElementsAre("200 /a", "aborted", "200 /a", "aborted"));
}

TEST_F(HttpTest, CannotSendARequestAgainBeforeItsCallback) {
  TestServer server([](TestConnection& client) {
    while (client.ReadRequest()) client.Send(Answer(200, "ok"));
  });
  const auto request = Make(server.Address())->Send();
  while (ThreadPool::RunningJobs() > 0) std::this_thread::yield();  // the response has arrived, but no update has run
  // The state is still Processing, and the connection still holds this request. Sending it again
  // would lose the callback that is due.
  EXPECT_THROW(request->Send(), engine::InvalidOperationError);
  // The refused attempt must not have disturbed the first response.
  EXPECT_EQ(Outcome(*Wait(request)), "200 ok");
}

// Over an open connection, the program reads short responses itself. It must not block on an incomplete one, and
// responses must also be read while the program is busy.
TEST_F(HttpTest, DoesNotBlockWhileAResponseArrivesInPieces) {
  const std::string head = "HTTP/1.1 200 OK\r\n";
  // The three bodies end after 4 bytes, with an empty chunk, or when the connection closes. The
  // chunked one is cut inside the size line of its second chunk, so reading must resume in the
  // middle of the framing. In all three, 2 bytes of the body have arrived before the pause.
  for (const auto& [begin, end] : {std::pair(head + "Content-Length: 4\r\n\r\nok", "ok"),
                                   {head + "Transfer-Encoding: chunked\r\n\r\n2\r\nok\r\n2", "\r\nok\r\n0\r\n\r\n"},
                                   {head + "\r\nok", "ok"}}) {
    // In the first round the test's own updates read the response. In the second it does not
    // update, so the library must read it unasked.
    for (const bool isWaiting : {true, false}) {
      Gate hasBegun;
      TestServer server([&, begin = begin, end = end](TestConnection& client) {
        client.ReadRequest();
        client.Send(Answer(200, "first"));
        client.ReadRequest();
        client.Send(begin);
        hasBegun.Pass();
        client.Send(end);
      });
      // Opens the connection that the next request reuses. Over a new one, a worker might read the
      // response, and the case would not be tested.
      EXPECT_EQ(Outcome(*Get(server.Address())), "200 first");
      const auto request = Make(server.Address())->Send();
      const auto isBegun = [&] { return request->Downloaded == 2; };
      EXPECT_TRUE(isWaiting ? HttpTest::UpdateUntil(isBegun) : RepeatUntil(isBegun, [] { std::this_thread::yield(); }));
      hasBegun.Open();
      EXPECT_EQ(Outcome(*Wait(request)), "200 okok") << begin;
      // Confirms that both requests went over the same connection.
      EXPECT_EQ(server.ConnectionCount(), 1);
    }
  }
}

// A response read while the program was busy must still end the next wait.
TEST_F(HttpTest, DoesNotWaitForAResponseThatHasArrived) {
  TestServer server([](TestConnection& client) {
    while (client.ReadRequest()) client.Send(Answer(200, "ok"));
  });
  // Leaves an open connection behind, so that the next response can be read without a worker of
  // its own.
  Get(server.Address());
  const auto request = Make(server.Address())->Send();
  // No update runs here, so the data can only be read by the library's watcher.
  EXPECT_TRUE(RepeatUntil([&] { return request->Downloaded == 2; }, [] { std::this_thread::yield(); }));
  const double start = engine::Clock::SteadySeconds();
  while (request->MoveNext()) HttpLibraryManager::WaitAndUpdate(TimeSpan::FromSeconds(40));
  // A single wait may last 40 s. If the signal for the response were lost, the test would take
  // longer than the 30 s allowed.
  EXPECT_LT(engine::Clock::SteadySeconds() - start, 30);
}

TEST_F(HttpTest, MissesNoResponseWhileOtherThreadsHoldTheLock) {
  TestServer server([](TestConnection& client) {
    while (client.ReadRequest()) client.Send(Answer(200, "ok"));
  });
  std::atomic<bool> hasEnded = false;
  std::thread other([&] {
    while (!hasEnded) {
      std::unique_lock guard(HttpLibraryManager::Locker());
      // The lock is held for about 1 ms and then free for about 0.1 ms, so many updates find it
      // taken and must leave their work to a later one.
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      guard.unlock();
      std::this_thread::sleep_for(std::chrono::microseconds(100));
    }
  });
  const double start = engine::Clock::SteadySeconds();
  for (int i = 0; i < 100; ++i) {
    // Without keep-alive, the hundred requests cannot share a connection, and a signal can get
    // lost for each of them.
    const auto request = Make(server.Address(), [](auto& r) { r.SetKeepAlive(false); })->Send();
    while (request->MoveNext()) HttpLibraryManager::WaitAndUpdate(TimeSpan::FromSeconds(40));
  }
  // Must be set before the join, or the other thread would run forever.
  hasEnded = true;
  other.join();
  // One missed signal costs 40 s and is enough to fail.
  EXPECT_LT(engine::Clock::SteadySeconds() - start, 30);
}

TEST_F(HttpTest, AbortsAtAnyMoment) {
  const TestAuthority authority;
  struct Case {
    const char* name;
    std::string sent;
    bool isStreamed;
    bool isSecure;
  };
  // Announces far more than the 500,000 bytes it sends, so this response can only end by being
  // aborted.
  const std::string endless = "HTTP/1.1 200 OK\r\nContent-Length: 99999999\r\n\r\n" + std::string(500'000, 'x');
  for (const auto& [name, sent, isStreamed, isSecure] : {
           Case{"before the answer", "", false, false},
           Case{"in the headers", "HTTP/1.1 200 OK\r\nX-A:", false, false},
           Case{"in the body", endless, false, false},
           Case{"with a full queue", endless, true, false},
           Case{"behind TLS", "HTTP/1.1 200 OK\r\n", false, true},
       }) {
    TestServer server(
        [sent = sent](TestConnection& client) {
          client.ReadRequest();
          client.Send(sent);
          client.WaitForEnd();
        },
        isSecure ? std::optional(authority.Issue({"localhost"})) : std::nullopt);
    int calls = 0;
    const auto request = Make(server.Address(), [&](HttpRequest& r) {
                           r.UseTlsLibrary = false;
                           // Accepts the certificate of the test authority, so that the handshake
                           // gets as far as the answer.
                           r.CertificateValidation.Add([](auto&&...) { return true; });
                           r.SetUseStreaming(isStreamed);
                           r.Callback = [&](auto&&...) { ++calls; };
                         })->Send();
    if (isStreamed) {
      // While data still arrives, a streamed request is called back when its queue is full, so the
      // first call marks the moment to test.
      UpdateUntil([&] { return calls > 0; });  // the callback never reads the fragments
    } else if (sent == endless) {
      // Far into the body, though not at its end: 400,000 of the 500,000 bytes.
      UpdateUntil([&] { return request->Downloaded > 400'000; });
    } else {
      UpdateUntil([&] { return server.ConnectionCount() > 0; });
    }
    // Forgets the calls for fragments, so that exactly one more, the final one, is expected below.
    calls = 0;
    request->Abort();
    EXPECT_EQ(Outcome(*Wait(request)), "aborted") << name;
    EXPECT_EQ(calls, 1) << name;
    UpdateUntil([] { return ThreadPool::RunningJobs() == 0; });  // its worker has ended
  }
}

TEST_F(HttpTest, AbortsARequestResentByItsOwnCallback) {
  std::atomic<int> orders = 0;
  // Numbers the requests that reach the server, so that an unwanted one would show in the next
  // answer.
  TestServer server([&](TestConnection& client) {
    while (client.ReadRequest()) client.Send(Answer(200, std::to_string(++orders)));
  });
  std::vector<std::string> log;
  const auto request = Make(server.Address());
  request->Callback = [&](HttpRequest& r, auto&&) {
    log.push_back(Outcome(r));
    // The second call reports the abort. Going on from here would send the request over and over.
    if (log.size() > 1) return;
    EXPECT_THROW(HttpLibraryManager::WaitAndUpdate(), engine::InvalidOperationError);  // it would never return
    // Within a callback this only queues the request, so Abort can take it back before the server
    // hears of it.
    r.Send();
    r.Abort();
  };
  request->Send();
  UpdateUntil([&] { return log.size() == 2; });
  // The number is 2 and not 3, which shows that the aborted request was not sent.
  EXPECT_EQ(Outcome(*Get(server.Address())), "200 2");
  EXPECT_THAT(log, ElementsAre("200 1", "aborted"));
}

// Long polls may last for hours.
TEST_F(HttpTest, LongPollsDoNotDelayOtherRequests) {
  TestServer server([](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      // Both /news and /slow stay unanswered; they differ only in whether the request says that it
      // waits for news.
      if (request->Target != "/") return client.WaitForEnd();
      client.Send(Answer(200, "page"));
    }
  });
  const auto send = [&](const char* target, bool waitsForNews) {
    return Make(server.Address() + target, [&](auto& r) { r.WaitsForNews = waitsForNews; })->Send();
  };
  std::vector<HttpRequestPtr> busy;
  for (int i = 0; i < 5; ++i) busy.push_back(send("/news", true));
  // Five polls are open, and the page is still answered, because they do not count towards the
  // limit.
  EXPECT_EQ(Outcome(*Get(server.Address() + "/")), "200 page");

  // Ordinary requests without an answer use up the connections allowed for the server.
  for (int i = 0; i < 4; ++i) busy.push_back(send("/slow", false));
  EXPECT_EQ(send("/news", true)->State(), RequestState::Processing);
  // Stays at the head of the queue, so that the poll sent below has something to overtake.
  busy.push_back(send("/slow", false));
  HttpRequestPtr news;
  const auto page = Get(server.Address() + "/", [&](auto& r) {
    r.Timeout = TimeSpan::FromMilliseconds(50);
    // The page times out in the queue, and its callback sends a poll. This is queued first and
    // then sent at the end of the same visit.
    r.Callback = [&](auto&&...) { news = send("/news", true); };
  });
  EXPECT_EQ(Outcome(*page), "timed out");              // no connection became free
  EXPECT_EQ(news->State(), RequestState::Processing);  // ahead of the request that waits for one
}

TEST_F(HttpTest, AbortsAnUnsentRequestOnce) {
  int calls = 0;
  // The address is never contacted, since the request is aborted before it is sent.
  const auto request = Make("http://a.test", [&](auto& r) { r.Callback = [&](auto&&...) { ++calls; }; });
  request->Abort();
  EXPECT_EQ(request->State(), RequestState::Aborted);
  request->Abort();
  // The first abort ran the callback without an update, and the second found nothing left to end.
  EXPECT_EQ(calls, 1);
}

TEST_F(HttpTest, TimesOutRegardlessOfTheWallClock) {
  engine::Clock::Freeze();
  TestServer server(Silence);
  const auto request = Make(server.Address())->Send();
  UpdateUntil([&] { return request->Work().ProcessingTime() >= TimeSpan(); });  // connected
  // A change of the system time must neither end the request nor prolong it.
  engine::Clock::JumpWallClock(TimeSpan::FromHours(5));
  // The request sets no timeout of its own. After exactly 60 s it is not yet overdue, and a
  // further 0.1 s ends it.
  engine::Clock::Advance(TimeSpan::FromSeconds(60));
  HttpLibraryManager::OnUpdate();
  EXPECT_EQ(request->State(), RequestState::Processing);
  engine::Clock::Advance(TimeSpan::FromSeconds(0.1));
  EXPECT_EQ(Outcome(*Wait(request)), "timed out");
  EXPECT_EQ(DescribeFailure(*request, request->Response()), "the server did not respond in time");
  engine::Clock::Unfreeze();
}

TEST_F(HttpTest, TimesOutHoweverItIsRedirected) {
  engine::Clock::Freeze();
  TestServer server([](TestConnection& client) {
    // Sends the client to /again without end, and answers one request per connection, so the
    // redirected request needs a new one.
    if (client.ReadRequest()) client.Send(Answer(302, "", {"Location: /again"}));
  });
  // Streamed requests are exempt from the timeout in the queue, so they rely on the check made
  // when a redirect is handled.
  for (const bool isStreamed : {false, true}) {
    const auto request = Make(server.Address(), [&](auto& r) { r.SetUseStreaming(isStreamed); })->Send();
    // More than 10 redirects show that the request passes through the queue again and again before
    // time moves on.
    UpdateUntil([&] { return request->RedirectCount > 10; });
    // The clock moves once, past the 60 s for the whole chain. If a redirect restarted that time,
    // the request would go on.
    engine::Clock::Advance(TimeSpan::FromSeconds(61));
    EXPECT_EQ(Outcome(*Wait(request)), "timed out");
    EXPECT_THAT(DescribeFailure(*request, request->Response()), HasSubstr("redirects"));
  }
  engine::Clock::Unfreeze();
}

// A streamed body may take a long time, but neither its beginning nor a pause may last forever.
TEST_F(HttpTest, TimesOutWhenAStreamPausesTooLong) {
  engine::Clock::Freeze();
  Gate gate;
  TestServer server([&](TestConnection& client) {
    if (client.ReadRequest()->Target == "/silent") return client.WaitForEnd();
    // One of the four promised bytes. A second follows when the gate opens, and after that the
    // stream stalls.
    client.Send("HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\na");
    gate.Pass();
    client.Send("b");
    client.WaitForEnd();
  });
  const auto stream = [&](const char* path) {
    return Make(server.Address() + path, [](auto& r) { r.SetUseStreaming(true); })->Send();
  };
  const auto silent = stream("/silent");
  const auto slow = stream("/slow");
  const auto waitFor = [&](int size) {
    // Also waits until the silent request is connected, so that both timeouts are running before
    // the clock moves.
    UpdateUntil([&] { return slow->Downloaded == size && silent->Work().ProcessingTime() >= TimeSpan(); });
    HttpLibraryManager::OnUpdate();
  };
  waitFor(1);
  engine::Clock::Advance(TimeSpan::FromSeconds(40));
  gate.Open();
  waitFor(2);
  // At 80 s the silent request has waited more than 60 s, but the slow one received its second
  // byte at 40 s and lives on. At 120 s its pause has reached 80 s, and it ends too.
  engine::Clock::Advance(TimeSpan::FromSeconds(40));
  EXPECT_EQ(Outcome(*Wait(silent)), "timed out");
  EXPECT_EQ(slow->State(), RequestState::Processing);
  engine::Clock::Advance(TimeSpan::FromSeconds(40));
  EXPECT_EQ(Outcome(*Wait(slow)), "timed out");
  engine::Clock::Unfreeze();
}

// The worker is stuck in a callback. The request must not wait for it, but the connection must.
TEST_F(HttpTest, ReportsATimeoutAlthoughTheWorkerIsStuck) {
  engine::Clock::Freeze();
  Gate gate;
  TestServer server([](TestConnection& client) {
    while (client.ReadRequest()) client.Send(Answer(200, "late"));
  });
  std::atomic<bool> isStuck = false;
  const auto request = Make(server.Address(), [&](HttpRequest& r) {
                         // This callback runs on the worker, which therefore hangs until the gate
                         // opens and cannot react to the abort.
                         r.OnBeforeHeaderSend = [&](auto&&...) {
                           isStuck = true;
                           gate.Pass();
                         };
                       })->Send();
  UpdateUntil([&] { return isStuck.load(); });
  // The next update finds the request overdue and aborts it. The grace period of 500 ms starts
  // there: after 499 ms the request is still processing, after 501 ms it has timed out.
  engine::Clock::Advance(TimeSpan::FromSeconds(61));
  HttpLibraryManager::OnUpdate();
  engine::Clock::Advance(TimeSpan::FromMilliseconds(499));
  HttpLibraryManager::OnUpdate();
  EXPECT_EQ(request->State(), RequestState::Processing);
  engine::Clock::Advance(TimeSpan::FromMilliseconds(2));
  HttpLibraryManager::OnUpdate();
  EXPECT_EQ(request->State(), RequestState::TimedOut);

  request->OnBeforeHeaderSend = nullptr;
  request->Send();  // waits until the old worker has released it
  HttpLibraryManager::OnUpdate();
  // The old worker still holds the request, so neither Send nor the update may give it a
  // connection.
  EXPECT_EQ(request->State(), RequestState::Queued);
  gate.Open();
  // Opening the gate let the old worker end, so an update could send the waiting request.
  EXPECT_EQ(Outcome(*Wait(request)), "200 late");
  engine::Clock::Unfreeze();
}

TEST_F(HttpTest, ClosesIdleConnectionsBeforeTheServerDoes) {
  engine::Clock::Freeze();
  TestServer server([](TestConnection& client) {
    // The path chooses the header: /timeout=5,max=9 is answered with "Keep-Alive:
    // timeout=5,max=9".
    while (const auto request = client.ReadRequest())
      client.Send(Answer(200, "", {"Keep-Alive: " + request->Target.substr(1)}));
  });
  const auto connectionsAfter = [&](const std::string& keepAlive, double seconds) {
    Get(server.Address() + "/" + keepAlive);
    // Returns the connection to the free list before time passes. The update after the advance
    // then decides whether to remove it.
    HttpLibraryManager::OnUpdate();
    engine::Clock::Advance(TimeSpan::FromSeconds(seconds));
    HttpLibraryManager::OnUpdate();
    return HttpLibraryManager::GetStatistics(StatisticsQuery::Connections).Connections;
  };
  EXPECT_EQ(connectionsAfter("timeout=5,max=9", 3), 1);
  // The idle time starts anew with each response. Together, 3 s and 4.9 s exceed the 5 s the
  // server grants, but neither pause does.
  EXPECT_EQ(connectionsAfter("timeout=5,max=9", 4.9), 1);
  EXPECT_EQ(server.ConnectionCount(), 1);
  EXPECT_EQ(connectionsAfter("timeout=5,max=9", 5), 0);
  EXPECT_EQ(server.ConnectionCount(), 2);  // the server might have closed the first one before the request arrived
  // Without a timeout from the server, the library's own limit applies, which lies between 19 and
  // 21 s.
  EXPECT_EQ(connectionsAfter("max=9", 19), 1);
  EXPECT_EQ(connectionsAfter("max=9", 21), 0);

  const int before = server.ConnectionCount();
  for (int i = 0; i < 2; ++i) {
    Get(server.Address() + "/max=9");
    engine::Clock::Advance(TimeSpan::FromSeconds(21));  // without an update
  }
  // The second request finds the first connection still in the pool but expired, and must open a
  // new one.
  EXPECT_EQ(server.ConnectionCount() - before, 2);
  engine::Clock::Unfreeze();
}

TEST_F(HttpTest, DropsClosedConnectionsAndKeepsOpenOnes) {
  // Rules out idle time as a reason to drop a connection, so only the answer of the server
  // decides.
  HttpLibraryManager::MaxConnectionIdleTime = TimeSpan::Max();
  TestServer server([](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      // The path becomes the value of the header, so /close makes the server announce the end of
      // the connection.
      client.Send(Answer(200, "", {"Connection: " + request->Target.substr(1)}));
    }
  });
  // The number is both the switch for the path and the expected number of connections.
  for (const int count : {1, 0}) {
    Get(server.Address() + (count ? "/keep-alive" : "/close"));
    HttpLibraryManager::OnUpdate();
    EXPECT_EQ(HttpLibraryManager::GetStatistics(StatisticsQuery::Connections).Connections, count);
  }
}

TEST_F(HttpTest, KeepsFewConnectionsIfFileDescriptorsAreScarce) {
  TestServer proxy([](TestConnection& client) {
    while (client.ReadRequest()) client.Send(Answer(200, "a"));
  });
  rlimit before;
  getrlimit(RLIMIT_NOFILE, &before);
  // Lowers the soft limit and keeps the hard one, so the test can raise it again. A quarter of 200
  // leaves room for 50 free connections.
  const rlimit few{200, before.rlim_max};
  setrlimit(RLIMIT_NOFILE, &few);
  for (int i = 0; i < 60; ++i) {
    const auto page = Get(fmt::format("http://host{}.test/", i), [&](HttpRequest& request) {
      // The proxy answers for hosts that do not exist. The key of a connection includes the host,
      // so the 60 requests cannot share connections although they use one proxy.
      request.Proxy = std::make_shared<HttpProxy>(Uri(proxy.Address()), nullptr, true);
    });
    EXPECT_EQ(Outcome(*page), "200 a");
  }
  // The last connection joins the free list after its callback, so a further visit makes sure that
  // the surplus is gone.
  HttpLibraryManager::OnUpdate();
  EXPECT_EQ(HttpLibraryManager::GetStatistics(StatisticsQuery::Connections).Connections, 50);
  // The limit belongs to the whole process and would affect later tests.
  setrlimit(RLIMIT_NOFILE, &before);
}

TEST_F(HttpTest, StreamsADownloadOfAnySizeThroughAShortQueue) {
  const std::size_t size = 3'000'000;
  // The answer may be stored for a minute, so the second round can be served from the cache.
  TestServer server([&](TestConnection& client) {
    while (client.ReadRequest()) client.Send(Answer(200, std::string(size, 'x'), {"Cache-Control: max-age=60"}));
  });
  for (const bool isCached : {false, true}) {  // a stored response must also wait for the callback
    std::size_t received = 0;
    std::size_t most = 0;
    bool isLast = false;
    const auto request = Get(server.Address(), [&](HttpRequest& r) {
      r.SetUseStreaming(true);
      r.Callback = [&](HttpRequest&, const HttpResponsePtr& response) {
        const auto fragments = response->GetStreamedFragments();
        most = std::max(most, fragments.size());
        // The sum must match the size exactly, so a fragment delivered twice or lost would show.
        for (const PooledBuffer& fragment : fragments) received += fragment.Size();
        // Overwritten by each call, so in the end it tells what the last call saw.
        isLast = response->IsStreamingFinished;
      };
    });
    EXPECT_EQ(received, size);
    // Bounds the memory used: a download of 3 MB must not pile up while the callback is waiting
    // for its turn.
    EXPECT_LE(most, 10u);
    EXPECT_TRUE(isLast);
    EXPECT_EQ(request->Response()->IsFromCache, isCached);
  }
  EXPECT_EQ(server.ConnectionCount(), 1);
}

// Otherwise a caller that resumes it over a bad connection might never get any further.
TEST_F(HttpTest, DeliversWhatArrivedBeforeADownloadBrokeOff) {
  engine::Clock::Freeze();
  TestServer server([](TestConnection& client) {
    const bool isSilent = client.ReadRequest()->Target == "/silent";
    // Half of what was promised. On /silent the connection then stays open until the timeout; on
    // /gone it is closed.
    client.Send("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n01234");
    if (isSilent) client.WaitForEnd();
  });
  for (const char* path : {"/silent", "/gone"}) {
    std::string received;
    const auto request = Make(server.Address() + path, [&](HttpRequest& r) {
                           r.SetUseStreaming(true);
                           // Five bytes give two full fragments and a single byte, and that
                           // incomplete last one must be delivered as well.
                           r.SetStreamFragmentSize(2);
                           r.Callback = [&](HttpRequest&, const HttpResponsePtr& response) {
                             // The response is removed once its last fragments are delivered, so
                             // the final call comes without one.
                             if (!response) return;
                             for (const auto& fragment : response->GetStreamedFragments()) received += AsText(fragment);
                           };
                         })->Send();
    UpdateUntil([&] { return request->Downloaded == 5; });
    HttpLibraryManager::OnUpdate();
    // Matters for /silent, which ends by its timeout. The other request has already failed.
    engine::Clock::Advance(TimeSpan::FromSeconds(61));
    EXPECT_NE(Wait(request)->State(), RequestState::Finished) << path;
    // A partial response must not remain, or it could be taken for a complete one.
    EXPECT_EQ(request->Response(), nullptr) << path;
    EXPECT_EQ(received, "01234") << path;
  }
  engine::Clock::Unfreeze();
}

TEST_F(HttpTest, CanBeAbortedWithTheLastFragmentsOfABrokenDownload) {
  TestServer server([](TestConnection& client) {
    client.ReadRequest();
    client.Send("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n01234");
  });
  const auto request = Get(server.Address(), [](HttpRequest& r) {
    r.SetUseStreaming(true);
    r.Callback = [](HttpRequest& self, const HttpResponsePtr&) {
      // False in the final call, when the request has ended and there is nothing left to abort.
      if (!self.MoveNext()) return;
      EXPECT_THROW(self.Send(), engine::InvalidOperationError) << "it has not ended";
      // Called while the manager delivers the last fragments. It must look at the state again
      // afterwards and report an abort, not the broken connection.
      self.Abort();
    };
  });
  EXPECT_EQ(request->State(), RequestState::Aborted);
}

TEST_F(HttpTest, NoBrokenDownloadLooksCompleteWhenAllRequestsEnd) {
  TestServer server([](TestConnection& client) {
    client.ReadRequest();
    client.Send("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n01234");
  });
  std::string outcome;
  Make(server.Address(), [&](HttpRequest& r) {
    r.SetUseStreaming(true);
    r.Callback = [&](HttpRequest& ended, const HttpResponsePtr&) { outcome = Outcome(ended); };
  })->Send();
  while (ThreadPool::RunningJobs() > 0) std::this_thread::yield();  // it has broken off, but no update has run
  // Marks the request as aborted before an update has seen the broken connection. The next update
  // must keep that state and drop the response.
  HttpLibraryManager::AbortAll(true);
  UpdateUntil([&] { return !outcome.empty(); });
  EXPECT_THAT(outcome, testing::StartsWith("aborted"));
}

TEST_F(HttpTest, ReportsProgressEvenAfterACallbackFailed) {
  Gate gate;
  TestServer server([&](TestConnection& client) {
    while (client.ReadRequest()) {
      client.Send("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n01234");
      gate.Pass();
      client.Send("56789");
    }
  });
  std::vector<std::string> log;
  const auto note = [&](const char* what) {
    return [&log, what](HttpRequest&, std::int64_t done, std::int64_t total) {
      log.push_back(fmt::format("{} {}/{}", what, done, total));
      // The exception must not keep later progress from being reported, nor the request from
      // finishing.
      throw engine::Error("a callback that fails");
    };
  };
  const auto request = Make(server.Address(), [&](HttpRequest& r) {
                         r.MethodType = HttpMethod::Post;
                         // Three bytes to upload, which appear as "up 3/3" in the log.
                         r.RawData = Bytes(3, 'x');
                         r.OnUploadProgress = note("up");
                         r.OnDownloadProgress = note("down");
                       })->Send();
  UpdateUntil([&] { return request->Downloaded == 5; });
  // Reports the first 5 bytes while the server is still held back. If the gate opened earlier, the
  // log might go straight to 10/10.
  HttpLibraryManager::OnUpdate();
  gate.Open();
  EXPECT_EQ(Outcome(*Wait(request)), "200 0123456789");
  EXPECT_THAT(log, testing::UnorderedElementsAre("up 3/3", "down 5/10", "down 10/10"));
}

// A custom protocol: everything the server sends after the head is a single event.
class Parrot : public ResponseReader, public UpgradedProtocol {
 public:
  Parrot(const HttpRequestPtr& request, std::shared_ptr<Stream> stream, bool isStreamed, bool isFromCache)
      : ResponseReader(request, std::move(stream), isStreamed, isFromCache) {
    IsProtocolStream = true;
  }

  void StartReader() {
    // The captured pointer keeps the reader alive until the job has ended, even if everyone else
    // has let go of it.
    ThreadPool::Run([self = std::static_pointer_cast<Parrot>(shared_from_this()), stream = Input()] {
      try {
        std::uint8_t data[10];
        while (const auto count = stream->Read(data)) self->Add(AsText(ByteView(data).first(std::size_t(count))));
      } catch (const std::exception&) {
      }
      self->_isClosed = true;
      HttpLibraryManager::WakeUp();
    });
  }
  // Called from the update, so `Heard` is not touched by the reading job, which fills `_waiting`
  // under the lock.
  void HandleEvents() override {
    const std::lock_guard guard(_lock);
    Heard += std::exchange(_waiting, "");
  }
  bool IsClosed() const override { return _isClosed; }

  std::string Heard;

 private:
  void Add(std::string_view text) {
    const std::lock_guard guard(_lock);
    _waiting += text;
    // Without this, a waiting program would notice the text only when its wait runs out.
    HttpLibraryManager::WakeUp();
  }

  std::mutex _lock;
  std::string _waiting;
  // Atomic because the job sets it while the update reads it without the lock.
  std::atomic<bool> _isClosed = false;
};

TEST_F(HttpTest, HandsAConnectionToAnotherProtocol) {
  // Puts the test's own class in place of the WebSocket handler, so the server can speak a
  // protocol made up here.
  ProtocolFactory::SetCreator(SupportedProtocol::WebSocket,
                              [](const HttpRequestPtr& request, auto stream, bool a, bool b) {
                                return std::make_shared<Parrot>(request, std::move(stream), a, b);
                              });
  TestServer server([](TestConnection& client) {
    const auto request = client.ReadRequest();
    // The text comes in the same piece as the head, so bytes read beyond the head must still reach
    // the new protocol.
    client.Send("HTTP/1.1 101 Switch\r\nUpgrade: parrot\r\n\r\nhello");
    if (request->Target == "/stay") client.WaitForEnd();
  });
  engine::Clock::Freeze();
  enum class End { ByServer, Aborted, AbortedUnread };
  // The server closes the connection, the request is aborted while its reader runs, or it is
  // aborted without a reader.
  for (const End end : {End::ByServer, End::Aborted, End::AbortedUnread}) {
    std::shared_ptr<Parrot> parrot;
    int calls = 0;
    const auto request = Make(server.Address() + (end == End::ByServer ? "" : "/stay"), [&](HttpRequest& r) {
                           r.ProtocolHandler = SupportedProtocol::WebSocket;
                           r.Callback = [&](auto&&...) { ++calls; };
                           r.OnUpgraded = [&](HttpRequest&, const HttpResponsePtr& response) {
                             parrot = std::dynamic_pointer_cast<Parrot>(response);
                             if (end != End::AbortedUnread) parrot->StartReader();
                           };
                         })->Send();
    UpdateUntil([&] { return parrot && (end == End::AbortedUnread || parrot->Heard == "hello"); });
    if (end != End::ByServer) {
      // An upgrade is reported through OnUpgraded alone; the ordinary callback is kept for the
      // end.
      EXPECT_EQ(calls, 0);
      request->Abort();
    }
    // Without a reader the protocol is not seen to close, so the grace period of 500 ms must end
    // the request. The clock is frozen and has to be moved past it.
    if (end == End::AbortedUnread) engine::Clock::Advance(TimeSpan::FromSeconds(1));  // its end will not be reported
    Wait(request);
    EXPECT_EQ(request->State(), end == End::ByServer ? RequestState::Finished : RequestState::Aborted);
    EXPECT_EQ(calls, 1);
  }
  HttpLibraryManager::OnUpdate();
  // No ending may leave a connection stuck among the active ones.
  EXPECT_EQ(HttpLibraryManager::GetStatistics(StatisticsQuery::Connections).ActiveConnections, 0);
  ProtocolFactory::SetCreator(SupportedProtocol::WebSocket, nullptr);
  engine::Clock::Unfreeze();
}

TEST_F(HttpTest, QuittingEndsAllRequestsAtOnce) {
  TestServer server(Silence);
  std::vector<std::string> log;
  int pumps = 0;
  HttpUpdateDelegator::SetInstanceMaker([&] { ++pumps; });
  // One request gets the connection and the other stays queued, so both ways of aborting are
  // covered.
  HttpLibraryManager::SetMaxConnectionsPerServer(1);
  for (int i = 0; i < 2; ++i) {
    Make(server.Address(), [&](HttpRequest& r) {
      r.Callback = [&](auto& request, auto&&) { log.push_back(Outcome(request)); };
    })->Send();
  }
  UpdateUntil([&] { return server.ConnectionCount() > 0; });
  // A single refusal is enough to stop quitting, although the second subscriber agrees.
  HttpUpdateDelegator::OnBeforeApplicationQuit = [] { return false; };
  HttpUpdateDelegator::OnBeforeApplicationQuit.Add([] { return true; });
  HttpUpdateDelegator::OnApplicationQuit();
  // After the refusal, the requests must go on undisturbed.
  EXPECT_TRUE(log.empty());
  HttpUpdateDelegator::OnBeforeApplicationQuit = nullptr;
  HttpUpdateDelegator::OnApplicationQuit();
  // Quitting twice must not report the requests again.
  HttpUpdateDelegator::OnApplicationQuit();
  EXPECT_THAT(log, ElementsAre("aborted", "aborted"));
  EXPECT_TRUE(HttpLibraryManager::IsQuitting);
  // Both requests checked for an instance, but only one was made.
  EXPECT_EQ(pumps, 1);
}

TEST_F(HttpTest, ReportsPausesToTheRemainingSubscribers) {
  std::vector<bool> heard;
  auto token =
      HttpUpdateDelegator::OnApplicationForegroundStateChanged([&](bool isPaused) { heard.push_back(isPaused); });
  HttpUpdateDelegator::OnApplicationPause(true);
  HttpUpdateDelegator::OnApplicationPause(false);
  // Giving up the token ends the subscription, so the last pause is not heard.
  token.reset();
  HttpUpdateDelegator::OnApplicationPause(true);
  EXPECT_THAT(heard, ElementsAre(true, false));
}

TEST_F(HttpTest, CanRunOnItsOwnThread) {
  TestServer server([](TestConnection& client) {
    while (client.ReadRequest()) client.Send(Answer(200, "ok"));
  });
  HttpUpdateDelegator::IsThreaded = true;
  // A single call starts the thread. From here on the test does not update, so progress must come
  // from that thread.
  HttpUpdateDelegator::Update();
  Gate isDone;
  // The returned pointer is dropped, so the manager has to keep the request alive until its
  // callback.
  Make(server.Address(), [&](auto& r) { r.Callback = [&](auto&&...) { isDone.Open(); }; })->Send();
  // Blocks the test's own thread, so the callback can only come from another one.
  isDone.Pass();
  HttpUpdateDelegator::OnApplicationQuit();
  while (ThreadPool::RunningJobs() > 0) std::this_thread::yield();
}

}  // namespace
}  // namespace net
