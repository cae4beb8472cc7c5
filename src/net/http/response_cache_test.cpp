/*
 * Runs real requests against a local server and checks what the cache on disk makes of them. The
 * server's body is its request count, so a repeated "200 1" proves that the cache answered, while
 * a higher number proves that the server was asked. Time is frozen and moved by the tests, so
 * expiry can be checked to the second. Several tests damage or swap the page files or the index
 * between requests, and Restart stands for ending and starting the program.
 */
#include "net/http/response_cache.h"

#include <fstream>

#include "engine/base/clock.h"
#include "net/http/credentials.h"
#include "net/http/http_tls_client.h"
#include "net/http/testing.h"
#include "net/io/thread_pool.h"

namespace net {
namespace {

using engine::Clock;
using engine::TimeSpan;
using testing::HasSubstr;

// Responds with the number of requests so far, and with headers chosen by the test.
class CacheTest : public HttpTest {
 protected:
  CacheTest() {
    Clock::Freeze();
    // Advancing the clock by minutes or hours would otherwise let idle connections expire during a
    // test.
    HttpLibraryManager::MaxConnectionIdleTime = TimeSpan::Max();
  }
  ~CacheTest() override { Clock::Unfreeze(); }

  std::string Ask(const std::string& path = "/", const SetUpRequest& setUp = {}) {
    return Outcome(*Get(_server.Address() + path, setUp));
  }
  // The steps add up: After(59) followed by After(1) asks 60 seconds after the start.
  std::string After(double seconds) {
    Clock::Advance(TimeSpan::FromSeconds(seconds));
    return Ask();
  }
  // The index lies beside this folder, not in it, so it is not counted. A missing folder throws.
  std::size_t FileCount() const {
    return static_cast<std::size_t>(std::distance(std::filesystem::directory_iterator(_folder / "http-cache"), {}));
  }
  void TruncatePages() const {  // by a byte each
    for (const auto& file : std::filesystem::directory_iterator(_folder / "http-cache")) {
      std::filesystem::resize_file(file, file.file_size() - 1);
    }
  }
  // The order matters: jobs must end before the state they use is reset, and the index must be
  // saved before Reset drops what is in memory.
  void Restart() {
    HttpLibraryManager::AbortAll(true);
    while (ThreadPool::RunningJobs() > 0) std::this_thread::yield();  // such as one that saves the index
    ResponseCache::SaveLibrary();
    ResponseCache::Reset();
  }

  TestHeaders _headers;
  std::string _validator;  // for which the response is unchanged
  int _requests = 0;
  // Declared last, because its handler uses the fields above: they exist before it starts and
  // outlive it.
  TestServer _server{[this](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      ++_requests;
      // Without the check for an empty validator, a request lacking both headers could match the
      // default and get a 304.
      const bool isSame = !_validator.empty() && (request->Header("If-None-Match") == _validator ||
                                                  request->Header("If-Modified-Since") == _validator);
      if (isSame) {
        // The new max-age of 60 differs from the 10 that tests send at first, which shows whether
        // the headers of a 304 are applied.
        client.Send("HTTP/1.1 304 Same\r\nX-New: 2\r\nCache-Control: max-age=60\r\n\r\n");
      } else {
        client.Send(Answer(200, std::to_string(_requests), _headers));
      }
    }
  }};
};

// The dates in the table assume that the frozen clock starts at 12:00:00 GMT on 1 January 2026. A
// Date ten seconds earlier leaves 60 - 10 = 50 seconds, and an Age of 30 leaves 60 - 30 = 30.
TEST_F(CacheTest, UsesResponsesWhileTheyAreFresh) {
  struct Case {
    TestHeaders headers;
    double freshFor;
  };
  for (const auto& [headers, freshFor] : {
           Case{{"Cache-Control: private, max-age=60"}, 60},
           Case{{"Cache-Control: max-age=60", "Age: 30"}, 30},
           Case{{"Cache-Control: max-age=60", "Date: Thu, 01 Jan 2026 11:59:50 GMT"}, 50},
           Case{{"Expires: Thu, 01 Jan 2026 12:00:20 GMT"}, 20},
           Case{{"Cache-Control: max-age=60, must-revalidate"}, 0},
           Case{{"Cache-Control: no-store, max-age=60"}, 0},
           Case{{"Expires: soon"}, 0},
           Case{{}, 0},
       }) {
    // The previous case moved the clock, but the dates in the table are fixed.
    Clock::Freeze();
    Restart();
    // The saved index may still list the removed files, and the first request must reach the
    // server all the same.
    std::filesystem::remove_all(_folder / "http-cache");
    _headers = headers;
    _requests = 0;
    EXPECT_EQ(Ask(), "200 1");
    if (freshFor > 0) {
      // Tests both sides of the limit: with max-age=60 the page is reused after 59 seconds and
      // requested again after exactly 60. Naming headers[0] is possible here because the case
      // without headers has a freshFor of 0.
      EXPECT_EQ(After(freshFor - 1), "200 1") << headers[0];
      EXPECT_EQ(After(1), "200 2") << headers[0];
    } else {
      EXPECT_EQ(Ask(), "200 2");
    }
  }
}

TEST_F(CacheTest, KeepsAResponseThatTheServerConfirms) {
  for (const char* validator : {"ETag: \"v1\"", "Last-Modified: Thu, 01 Jan 2026 11:00:00 GMT"}) {
    _headers = {validator, "Content-Type: text/x", "Cache-Control: max-age=10"};
    // Cuts off the header name, leaving the value as the client must send it back, including the
    // quotes of an ETag.
    _validator = _headers[0].substr(_headers[0].find(' ') + 1);
    // Gives each validator a page of its own, so the second round does not find the response of
    // the first.
    const std::string path = "/" + _validator.substr(0, 3);
    const std::string first = Ask(path);
    Clock::Advance(TimeSpan::FromSeconds(10));
    const auto confirmed = Get(_server.Address() + path);
    // The caller sees the status of the confirmation with the stored body: "200 1" becomes "304
    // 1".
    EXPECT_EQ(Outcome(*confirmed), "304" + first.substr(3));
    EXPECT_TRUE(confirmed->Response()->IsFromCache);
    EXPECT_EQ(*confirmed->Response()->GetFirstHeaderValue("Content-Type"), "text/x");

    const int requests = _requests;
    // Much longer than the original 10 seconds, but one second less than the 60 granted by the
    // 304.
    Clock::Advance(TimeSpan::FromSeconds(59));
    EXPECT_EQ(Ask(path), first);  // the new expiry time applies, but the old status is kept
    EXPECT_EQ(_requests, requests);
  }
}

TEST_F(CacheTest, RequestsAgainIfTheConfirmedResponseIsDamaged) {
  _headers = {"ETag: v1", "Cache-Control: max-age=10"};
  _validator = "v1";
  EXPECT_EQ(Ask(), "200 1");
  TruncatePages();
  // Request 2 gets the 304, but the stored body is a byte short, so request 3 has to fetch the
  // page in full.
  EXPECT_EQ(After(10), "200 3");
}

TEST_F(CacheTest, AnswersOnlyPlainGets) {
  _headers = {"Cache-Control: max-age=60"};
  EXPECT_EQ(Ask(), "200 1");
  EXPECT_EQ(Ask("/", [](auto& r) { r.SetDisableCache(true); }), "200 2");
  EXPECT_EQ(Ask("/", [](auto& r) { r.SetRangeHeader(1); }), "200 3");
  EXPECT_EQ(Ask("/?a"), "200 4");
  // The fragment is not part of the key. Getting "200 1" also shows that requests 2 and 3 did not
  // replace the stored page.
  EXPECT_EQ(Ask("/#b"), "200 1");
  EXPECT_EQ(Ask("/", [](auto& r) { r.MethodType = HttpMethod::Post; }), "200 5");
}

TEST_F(CacheTest, IsNotUsedAcrossCertificateVerifiers) {
  _headers = {"Cache-Control: max-age=60"};
  // Creates a new verifier per request, so the second request below is answered from the cache
  // although its verifier is a different object.
  const auto trustOthers = [](auto& r) { r.CertificateVerifier = std::make_shared<DefaultCertificateVerifier>(); };
  EXPECT_EQ(Ask("/", trustOthers), "200 1");
  EXPECT_EQ(Ask("/", trustOthers), "200 1");
  EXPECT_EQ(Ask(), "200 2");
}

TEST_F(CacheTest, KeepsResponsesForDifferentUsersApart) {
  const auto says = [](const char* header, const char* value) {
    return [=](HttpRequest& request) { request.SetHeader(header, value); };
  };
  const auto is = [](const char* user) {
    return [=](HttpRequest& request) {
      request.Credentials = std::make_shared<Credentials>(AuthenticationType::Basic, user, "secret");
    };
  };
  const struct {
    std::string vary;
    SetUpRequest one, other;
    // The order is one, one, other, other, one. A count of 3 means that the two displace each
    // other: one is stored, then other, then one is requested again. With 4, the requests of one
    // go to the server every time, while the second of other is served from the cache.
    int requests;  // out of five
  } cases[] = {
      {"Accept-Encoding", says("X-Any", "1"), {}, 1},
      {"Accept-Encoding, accept-language", says("Accept-Language", "fr"), says("accept-language", "de"), 3},
      {"Accept-Language", {}, says("Accept-Language", "de"), 3},
      {"X-Any", is("ada"), is("eve"), 5},
      {"X-Any", is("ada"), {}, 4},
      {"X-Any", says("Authorization", "token"), {}, 4},
      {"*", {}, {}, 5},
      {"Cookie", {}, {}, 5},
  };
  // Either the page stays fresh, or the server confirms any stored response, whatever its language.
  for (const char* validity : {"Cache-Control: max-age=60", "Last-Modified: today"}) {
    for (const auto& [vary, one, other, expected] : cases) {
      int requests = 0;
      TestServer server([&](TestConnection& client) {
        while (const auto request = client.ReadRequest()) {
          ++requests;
          // The body names whom it was made for, so a response given to the wrong reader shows up
          // in the comparison. Both spellings are read because one case sends them both.
          const std::string reader = "for " + request->Header("Accept-Language") + request->Header("accept-language") +
                                     request->Header("Authorization");
          client.Send(request->Header("If-Modified-Since") == "today"
                          ? "HTTP/1.1 304 Same\r\n\r\n"
                          : Answer(200, reader, {"Vary: " + vary, validity}));
        }
      });
      // Drops the status and the space, since a confirmed page has 304 where the first had 200.
      const auto read = [&](const SetUpRequest& setUp) { return Outcome(*Get(server.Address(), setUp)).substr(4); };
      const std::string forOne = read(one);
      EXPECT_EQ(read(one), forOne);
      const std::string forOther = read(other);
      EXPECT_EQ(read(other), forOther);
      EXPECT_EQ(read(one), forOne);
      EXPECT_EQ(forOne == forOther, (!one && !other) || expected == 1) << vary;
      // With Last-Modified the server is asked to confirm pages, so the count would not show what
      // was reused.
      if (validity[0] == 'C') EXPECT_EQ(requests, expected) << vary;
    }
  }
}

TEST_F(CacheTest, ForgetsAPageAfterARequestThatChangesIt) {
  _headers = {"Cache-Control: max-age=60"};
  using enum HttpMethod;
  for (const auto method : {Post, Put, Patch, Delete}) {
    // From the second round on, this is the page stored at the end of the previous one. The second
    // Ask proves that it is in the cache before the request that must remove it.
    const std::string before = Ask();
    EXPECT_EQ(Ask(), before);
    Ask("/", [&](auto& r) { r.MethodType = method; });
    EXPECT_NE(Ask(), before);
  }
}

TEST_F(CacheTest, DoesNotTrustResponsesFromTheFuture) {
  _headers = {"Cache-Control: max-age=60"};
  EXPECT_EQ(Ask(), "200 1");
  // The stored response now seems to come from 300 days ahead. It is replaced, and the replacement
  // is reused as usual.
  Clock::JumpWallClock(TimeSpan::FromDays(-300));
  EXPECT_EQ(Ask(), "200 2");
  EXPECT_EQ(Ask(), "200 2");
}

TEST_F(CacheTest, SurvivesRestartsAndDamage) {
  _headers = {"Cache-Control: max-age=60"};
  Ask("/a");
  Ask("/b");
  // No entry describes this file, so it must be gone after the restart, leaving the two pages.
  std::ofstream(_folder / "http-cache" / "77") << "left over";
  Restart();
  EXPECT_EQ(Ask("/a"), "200 1");
  EXPECT_EQ(FileCount(), 2u);

  // A truncated response is requested again.
  TruncatePages();
  EXPECT_EQ(Ask("/a"), "200 3");

  // So is one with an unreadable head.
  for (const auto& file : std::filesystem::directory_iterator(_folder / "http-cache")) {
    // Opening for reading and writing keeps the content, so one byte changes and the length does
    // not.
    std::fstream(file.path(), std::ios::in | std::ios::out).seekp(9) << "x";
  }
  EXPECT_EQ(Ask("/a"), "200 4");

  std::filesystem::resize_file(_folder / "http-cache.index",
                               std::filesystem::file_size(_folder / "http-cache.index") - 5);
  Restart();
  EXPECT_EQ(Ask("/a"), "200 4");
  // The file of /b was damaged along with that of /a above and has not been replaced since, so it
  // takes request 5.
  EXPECT_EQ(Ask("/b"), "200 5");
}

// Two programs share a folder: one saves its index after the other has loaded an older one.
TEST_F(CacheTest, IsSharedByProgramsRunningAtTheSameTime) {
  _headers = {"Cache-Control: max-age=60"};
  const std::filesystem::path index = _folder / "http-cache.index", early = _folder / "early", late = _folder / "late";
  Ask("/a");
  Restart();
  std::filesystem::copy(index, early);
  Ask("/b");
  Restart();
  std::filesystem::rename(index, late);

  std::filesystem::rename(early, index);
  // This loads the early index, which knows just /a. The late one must not be put back before
  // that.
  EXPECT_EQ(Ask("/a"), "200 1");
  std::filesystem::rename(late, index);
  EXPECT_EQ(Ask("/c"), "200 3");
  Restart();
  // All three are found, so saving kept /b, which this program had not loaded, and added /c.
  EXPECT_EQ(Ask("/a") + Ask("/b") + Ask("/c"), "200 1200 2200 3");
}

TEST_F(CacheTest, StoresOnlyReusableResponses) {
  const std::pair<TestHeaders, std::size_t> cases[] = {
      {{}, 0}, {{"Cache-Control: max-age=0"}, 0}, {{"ETag: v1", "Cache-Control: max-age=0"}, 1}};
  // The cases share a folder, so the one that leaves a file has to come last. Its ETag makes a
  // response worth storing that is stale at once.
  for (const auto& [headers, files] : cases) {
    _headers = headers;
    Ask();
    EXPECT_EQ(FileCount(), files);
  }
}

TEST_F(CacheTest, StoresNothingIfADownloadFails) {
  TestServer server([](TestConnection& client) {
    client.ReadRequest();
    client.Send("HTTP/1.1 200 OK\r\nCache-Control: max-age=60\r\nContent-Length: 10000\r\n\r\n" +
                std::string(6000, 'x'));
  });
  const auto stream = [](auto& r) { r.SetUseStreaming(true); };
  // Only 6000 of the announced 10000 bytes arrive. The file begun for them must be gone too, not
  // just the entry.
  EXPECT_THAT(Outcome(*Get(server.Address(), stream)), HasSubstr("error"));
  EXPECT_EQ(ResponseCache::GetCacheEntityCount(), 0);
  EXPECT_EQ(FileCount(), 0u);
}

TEST_F(CacheTest, StreamsADamagedPageOnlyOnce) {
  _headers = {"Cache-Control: max-age=60"};
  _requests = 9;  // so that the damaged page still has a byte
  EXPECT_EQ(Ask(), "200 10");
  TruncatePages();
  const auto stream = [](auto& r) { r.SetUseStreaming(true); };
  // Unlike a buffered request, which asks the server again, a streamed one reports the damage. The
  // next one succeeds.
  EXPECT_THAT(Ask("/", stream), HasSubstr("error"));
  EXPECT_EQ(Get(_server.Address(), stream)->State(), RequestState::Finished);
}

TEST_F(CacheTest, DeletesOldPagesAndLimitsItsSize) {
  const auto maintain = [](TimeSpan deleteOlder, std::uint64_t size) {
    ResponseCache::BeginMaintenance({deleteOlder, size});
    while (ThreadPool::RunningJobs() > 0) std::this_thread::yield();
    return ResponseCache::GetCacheEntityCount();
  };
  _headers = {"ETag: v1"};
  for (const char* path : {"/a", "/b", "/c", "/d"}) {
    Ask(path);
    Clock::Advance(TimeSpan::FromHours(1));
  }
  // Four bodies of one byte each: the heads in the files do not count.
  EXPECT_EQ(ResponseCache::GetCacheSize(), 4u);
  // The pages were last used 4, 3, 2 and 1 hours ago, so 3.5 hours removes /a.
  EXPECT_EQ(maintain(TimeSpan::FromHours(3.5), 100), 3);
  EXPECT_EQ(maintain(TimeSpan::Max(), 3), 3);
  // Two pages would fit into 2 bytes, but once the limit is exceeded, deleting goes on below it
  // and leaves one. Exactly 3 bytes were still allowed above.
  EXPECT_EQ(maintain(TimeSpan::Max(), 2), 1);
  ResponseCache::BeginClear();
  while (ThreadPool::RunningJobs() > 0) std::this_thread::yield();
  EXPECT_EQ(ResponseCache::GetCacheEntityCount(), 0);
  EXPECT_EQ(FileCount(), 0u);
}

TEST_F(CacheTest, WorksWithoutADisk) {
  std::ofstream(_folder / "file");
  // A folder cannot be created below a regular file, so the cache finds no place to store
  // anything. This must be set before the first request.
  HttpLibraryManager::SetRootCacheFolderProvider([this] { return (_folder / "file").string(); });
  _headers = {"Cache-Control: max-age=60"};
  EXPECT_EQ(Ask(), "200 1");
  EXPECT_EQ(Ask(), "200 2");
  EXPECT_FALSE(ResponseCache::IsSupported());
}

}  // namespace
}  // namespace net
