/*
 * Tests an HTTP client against servers on the loopback interface. A test hands a TestServer a
 * handler that runs once per connection on another thread, and the connection lasts no longer than
 * that handler. Get sends a request and waits for its end, while Make, Send and Wait split this up
 * for tests that act in between. Outcome turns a finished request into text such as "200 body" or
 * "error: ...", and the number of connections tells whether one was reused. Variables that a
 * handler captures are declared before its server, so that they outlive it.
 */
#include "net/http/http_connection.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstring>
#include <fstream>
#include <future>
#include <sstream>

#include "engine/base/clock.h"
#include "net/http/authentication.h"
#include "net/http/cookie_jar.h"
#include "net/http/http_proxy.h"
#include "net/http/owned_request.h"
#include "net/http/testing.h"

namespace net {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

// Responds to each request with its target.
void Echo(TestConnection& client) {
  while (const auto request = client.ReadRequest()) client.Send(Answer(200, request->Target));
}

// Echo keeps reading until the client is done, so the server gives no cause for a second
// connection. The count of 1 shows that both requests shared one.
TEST_F(HttpTest, ReusesAConnectionForTheNextRequest) {
  TestServer server(Echo);
  EXPECT_EQ(Outcome(*Get(server.Address() + "/a")), "200 /a");
  EXPECT_EQ(Outcome(*Get(server.Address() + "/b?c=1")), "200 /b?c=1");
  EXPECT_EQ(server.ConnectionCount(), 1);
}

// Each case sends the same answer to two requests in a row. Both must yield "200 a", and the
// number of connections shows whether the second request used the first connection: 1 if kept,
// otherwise 2.
TEST_F(HttpTest, OpensANewConnectionIfTheOldOneIsUnusable) {
  struct Case {
    const char* name;
    std::string answer;
    bool isKept;
  };
  for (const auto& [name, answer, isKept] : {
           // The cases vary what decides about reuse: the Connection header in other letter case
           // or within a list, the protocol version, and surplus bytes. In the last case "200
           // evil" is already waiting when the first answer has been read. On a reused connection
           // it would pass for the answer to the second request.
           Case{"kept", Answer(200, "a"), true},
           Case{"the server will close", Answer(200, "a", {"Connection: Close"}), false},
           Case{"the same among others", Answer(200, "a", {"Connection: Upgrade, close"}), false},
           Case{"an old server", "HTTP/1.0 200 OK\r\nContent-Length: 1\r\n\r\na", false},
           Case{"more than the answer", Answer(200, "a") + Answer(200, "evil"), false},
       }) {
    TestServer server([answer = answer](TestConnection& client) {
      while (client.ReadRequest()) client.Send(answer);
    });
    Get(server.Address());
    // Checks the content as well as the count, because a wrongly reused connection could also
    // deliver a wrong answer.
    EXPECT_EQ(Outcome(*Get(server.Address())), "200 a") << name;
    EXPECT_EQ(server.ConnectionCount(), isKept ? 1 : 2) << name;
  }
}

TEST_F(HttpTest, ResendsAGetAfterItsConnectionWasLost) {
  // Connection 0 reads the request and closes without a word. The client sends the GET again, and
  // connection 1 answers "second".
  TestServer server([](TestConnection& client) {
    const auto request = client.ReadRequest();
    if (request && client.Number() > 0) client.Send(Answer(200, "second"));
  });
  EXPECT_EQ(Outcome(*Get(server.Address())), "200 second");

  // No connection ever gets an answer here, so the number of attempts is visible: the first
  // request makes two, the original and one repetition. With DisableRetry the next makes a single
  // one, which brings the count from 2 to 3.
  TestServer silent([](TestConnection& client) { client.ReadRequest(); });
  EXPECT_THAT(Outcome(*Get(silent.Address())), StartsWith("error: the server closed"));
  EXPECT_EQ(silent.ConnectionCount(), 2);
  EXPECT_THAT(Outcome(*Get(silent.Address(), [](auto& request) { request.DisableRetry = true; })), StartsWith("error"));
  EXPECT_EQ(silent.ConnectionCount(), 3);
}

// The server closes the idle connection just as the next request is sent.
TEST_F(HttpTest, ResendsRequestsThatNobodyCanHaveRead) {
  // The two promises force the order of events. The client signals isOver when it is about to send
  // on the idle connection, the server then hangs up and signals hasHungUp, and only then does the
  // client go on sending.
  std::promise<void> isOver, hasHungUp;
  std::atomic<int> orders = 0;
  TestServer server([&](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      // Numbers the requests that the server has read, across all connections. A request that was
      // processed twice would shift each later number.
      const int number = ++orders;
      if (request->Body == "broken") client.BreakOff();
      if (request->Body == "broken" || request->Body == "lost") return;  // read, but never answered
      client.Send(Answer(200, std::to_string(number)));
      // Only the connection of the first request is closed while idle. The others stay open for
      // more requests.
      if (request->Body != "first") continue;
      isOver.get_future().wait();
      client.HangUp();
      return hasHungUp.set_value();
    }
  });
  const auto post = [&](const char* body, const BeforeHeaderSendCallback& onSend = {}) {
    return Outcome(*Get(server.Address(), [&](HttpRequest& request) {
      request.MethodType = HttpMethod::Post;
      // Even with retries disabled, a request may be repeated if the server cannot have read it.
      // The tests below separate this case from requests that were read and then lost.
      request.DisableRetry = true;
      request.RawData = Bytes(body, body + std::strlen(body));
      request.OnBeforeHeaderSend = onSend;
    }));
  };
  EXPECT_EQ(post("first"), "200 1");
  // The callback runs again when the request is repeated on a new connection. It must do nothing
  // then, because a promise can be set only once and a second set_value would throw.
  EXPECT_EQ(post("second",
                 [&, isFirst = true](auto&) mutable {
                   if (!std::exchange(isFirst, false)) return;
                   isOver.set_value();
                   hasHungUp.get_future().wait();
                 }),
            "200 2");
  // The server has read this request as number 3, so repeating it could carry out a POST twice. It
  // must fail instead. That "next" gets 4 proves that nothing was resent. Likewise "broken" is
  // number 5, and "last" gets 6.
  EXPECT_THAT(post("lost"), StartsWith("error: the server closed"));
  EXPECT_EQ(post("next"), "200 4");
  EXPECT_THAT(post("broken"), StartsWith("error"));
  EXPECT_EQ(post("last"), "200 6");
}

// Sends requests at just the pace at which the server closes idle connections.
TEST_F(HttpTest, LearnsHowSoonServersCloseIdleConnections) {
  // With the clock frozen, idle time grows only through Advance, by exactly 5 seconds per round,
  // however slowly the test runs.
  engine::Clock::Freeze();
  // A connection to this server is good for one answer. A second request on it is read and then
  // dropped, which looks to the client like an idle connection that was closed too soon.
  TestServer server([](TestConnection& client) {
    if (client.ReadRequest()) client.Send(Answer(200, "ok"));
    client.ReadRequest();  // and never answers
  });
  // Is asked at the same pace but never closes. It shows that what is learned about one server is
  // not applied to another.
  TestServer patient([](TestConnection& client) {
    while (client.ReadRequest()) client.Send(Answer(200, "ok"));
  });
  const auto post = [](const TestServer& to) {
    return Outcome(*Get(to.Address(), [](HttpRequest& request) {
      request.MethodType = HttpMethod::Post;
      request.DisableRetry = true;
    }));
  };
  std::vector<std::string> outcomes;
  for (int i = 0; i < 4; ++i) {
    engine::Clock::Advance(engine::TimeSpan::FromSeconds(5));
    outcomes.push_back(post(server));
    post(patient);
  }
  // Round 1 opens a connection. Round 2 reuses it after 5 seconds and fails, as it may not retry.
  // Round 3 needs a new connection. In round 4 this one has also been idle for 5 seconds, but now
  // the client knows better and opens another.
  EXPECT_THAT(outcomes, ElementsAre("200 ok", StartsWith("error"), "200 ok", "200 ok"));
  EXPECT_EQ(patient.ConnectionCount(), 1);
  // The clock is shared by the whole program, so later tests would otherwise run with it stopped.
  engine::Clock::Unfreeze();
}

// Some servers reject a request and hang up before they have received the whole body.
TEST_F(HttpTest, ReadsAResponseThatArrivesBeforeTheRequestIsSent) {
  TestServer server([](TestConnection& client) {
    // Reads up to the blank line that ends the header and leaves the body of 10,000,000 bytes
    // unread. The client must therefore notice the response while it is still sending.
    while (!client.ReadLine().empty()) {
    }
    client.Send(Answer(413, "too much"));
  });
  const auto request = Get(server.Address(), [](HttpRequest& r) {
    r.MethodType = HttpMethod::Post;
    // Without retries the 413 has to be read from the very connection on which sending failed.
    r.DisableRetry = true;
    r.RawData = Bytes(10'000'000);
  });
  EXPECT_EQ(Outcome(*request), "413 too much");
}

// Sends more than the system can buffer for a server that does not read. The program must not block.
TEST_F(HttpTest, DoesNotBlockWhileItSends) {
  std::promise<void> end;
  // A shared future, because the handler of each connection waits for the same end.
  const auto isOver = end.get_future().share();
  TestServer server([&](TestConnection& client) {
    // Each connection answers one request and then stops reading, but stays open. The second "200
    // a" can therefore only come from another connection than the first.
    if (client.ReadRequest()) client.Send(Answer(200, "a"));
    isOver.wait();
  });
  Get(server.Address());
  // The bulk is in a header rather than in the body, so that the header too must be sent in parts
  // when the connection takes no more.
  EXPECT_EQ(Outcome(*Get(server.Address(), [](auto& r) { r.SetHeader("X-Long", std::string(10'000'000, 'x')); })),
            "200 a");
  // Releases the handlers, which would otherwise wait forever. This must come before the server is
  // destroyed at the end of the test.
  end.set_value();
}

// A server that rejects or redirects may reset the connection while we send or read. Its response still counts.
TEST_F(HttpTest, ReadsAResponseThoughTheServerResetsTheConnection) {
  TestServer server([](TestConnection& client) {
    std::string target = client.ReadLine(), line, login;
    // Reads the header only. The body of 100,000 bytes stays unread, so that the client may still
    // be sending it when the connection is reset.
    while (!(line = client.ReadLine()).empty()) {
      if (line.starts_with("Authorization")) login = line;
    }
    client.BreakOff();
    // The target here is the whole request line, including method and version, hence the search
    // instead of a comparison.
    if (target.find("/moved") != target.npos) {
      // Announces 9 bytes but sends the 4 of "part". The redirect has to be followed although its
      // page is incomplete. Status 307 keeps the method, so the POST and its body are sent again
      // to "/".
      client.SendPieces({"HTTP/1.1 307 Moved\r\nLocation: /\r\nContent-Length: 9\r\n\r\npart"});
    } else if (login.empty()) {
      client.SendPieces({"HTTP/1.0 401 Who\r\nWWW-Authenticate: Basic realm=\"x\"\r\n\r\n<html>"});
    } else {
      // The request with the login is never answered. It only has to arrive, which makes it the
      // third connection.
      client.WaitForEnd();
    }
  });
  const auto request = Make(server.Address() + "/moved", [](HttpRequest& r) {
    r.MethodType = HttpMethod::Post;
    r.DisableRetry = true;
    r.RawData = Bytes(100'000);
    r.Credentials = std::make_shared<Credentials>("ada", "secret");
  });
  request->Send();
  EXPECT_TRUE(UpdateUntil([&] { return server.ConnectionCount() == 3; }));  // redirected, challenged, and authenticated
  // Nothing will answer the third request, so it has to be aborted before waiting for its end.
  request->Abort();
  Wait(request);

  EXPECT_EQ(Outcome(*Get(server.Address())), "401 <html>");  // the part of an incomplete page that arrived
}

TEST_F(HttpTest, WorksThroughAProxyThatHangsUpAfterEachResponse) {
  std::atomic<int> orders = 0;
  TestServer proxy([&](TestConnection& client) {
    // The handler returns after one response, which closes the connection without announcing it.
    // The number in the answer also reveals requests that arrive twice: if one did, the count
    // would run ahead of i.
    if (client.ReadRequest()) client.Send(Answer(200, std::to_string(++orders)));
  });
  for (int i = 1; i <= 200; ++i) {
    const auto order = Get("http://far.test/", [&](HttpRequest& r) {
      // Requests 1 and 2 may be repeated if they meet a closed connection. From the third on such
      // a loss would surface as an error, so the client must have stopped reusing this proxy's
      // connections by then.
      r.DisableRetry = i > 2;  // the first requests reveal the proxy's behaviour
      // The proxy receives the request itself, so the name far.test is never looked up.
      r.Proxy = std::make_shared<HttpProxy>(Uri(proxy.Address()), nullptr, true);
    });
    ASSERT_EQ(Outcome(*order), "200 " + std::to_string(i));
  }
}

// HTTP does not declare the encoding of headers.
TEST_F(HttpTest, ReturnsNonAsciiTextUnchanged) {
  // One request passes through all three answers: "/" redirects and sets a cookie, the new target
  // asks for a login, and the request with the login gets back what the server saw.
  TestServer server([](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      if (request->Target == "/") {
        // The byte e9 is no valid UTF-8 on its own. It must arrive as %E9, not converted to the
        // two bytes that UTF-8 uses for that letter. The cookie is valid UTF-8 and must return
        // byte for byte.
        client.Send(Answer(302, "", {"Location: /caf\xe9", "Set-Cookie: a=\xc3\xa4"}));
      } else if (request->Header("Authorization").empty()) {
        // The client has to repeat the realm in its answer with the same single byte fc, or the
        // server would not recognize it.
        client.Send(Answer(401, "", {"WWW-Authenticate: Digest realm=\"J\xfcrg\", nonce=\"1\""}));
      } else {
        client.Send(Answer(200, request->Target + " " + request->Header("Cookie") + " " +
                                    Between(request->Header("Authorization"), "realm=\"", "\"")));
      }
    }
  });
  const auto request =
      Get(server.Address(), [](auto& r) { r.Credentials = std::make_shared<Credentials>("ada", "secret"); });
  // Stops the test here if there is no response, since the next line dereferences it.
  ASSERT_TRUE(request->Response());
  EXPECT_EQ(AsText(request->Response()->Data), "/caf%E9 a=\xc3\xa4 J\xfcrg");
}

TEST_F(HttpTest, FollowsRedirects) {
  // The first redirect is fixed, and the second leads wherever the request's X-Next header says.
  // This header is sent along after the first redirect, so one handler serves all of the cases
  // below.
  TestServer server([](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      if (request->Target == "/a/b")
        client.Send(Answer(302, "", {"Location: ../c?d=1#e"}));
      else if (request->Target == "/c?d=1")
        client.Send(Answer(308, "", {"Location: " + request->Header("X-Next")}));
      else
        client.Send(Answer(200, request->Target + " from " + request->Header("Referer")));
    }
  });
  const auto next = [&](const std::string& target) {
    // Copies the target, because the returned function is called after the parameter is gone.
    return [target](HttpRequest& request) { request.SetHeader("X-Next", target); };
  };
  // From /a/b, "../c?d=1#e" leads to /c?d=1, and the fragment is not sent. The next address starts
  // with "//" and takes only the scheme from the current one. The Referer names the last stop,
  // /c?d=1, not the start.
  const auto followed = Get(server.Address() + "/a/b", next("//127.0.0.1:" + std::to_string(server.Port()) + "/f"));
  EXPECT_EQ(Outcome(*followed), "200 /f from " + server.Address() + "/c?d=1");
  EXPECT_EQ(followed->RedirectCount, 2);

  // A server must not be able to direct the client to local files. An empty Location is reported
  // like a missing one.
  EXPECT_THAT(Outcome(*Get(server.Address() + "/a/b", next("file:///etc/passwd"))), HasSubstr("cannot redirect"));
  EXPECT_THAT(Outcome(*Get(server.Address() + "/a/b", next(""))), HasSubstr("has no Location header"));
  // If no redirect is permitted, the 302 itself is the result, not an error.
  EXPECT_EQ(Outcome(*Get(server.Address() + "/a/b", [](auto& request) { request.MaxRedirects = 0; })), "302 ");
  const auto refused = Get(server.Address() + "/a/b", [](auto& request) {
    // One objection is enough. The last callback agrees again, which must not override the refusal
    // before it.
    for (const bool isAllowed : {true, false, true}) {
      request.OnBeforeRedirection.Add([isAllowed](auto&&...) { return isAllowed; });
    }
  });
  EXPECT_EQ(Outcome(*refused), "302 ");
}

TEST_F(HttpTest, PostsOnceIfTheRedirectLeadsBack) {
  std::atomic<int> count = 0;
  // Each Location differs from the last only in its fragment: /list?a#1, then /list?a#2. Without
  // the fragment it is the address just posted to.
  TestServer server([&](TestConnection& client) {
    while (client.ReadRequest()) client.Send(Answer(302, "", {"Location: #" + std::to_string(++count)}));
  });
  const auto posted = Get(server.Address() + "/list?a", [](auto& request) { request.MethodType = HttpMethod::Post; });
  EXPECT_EQ(Outcome(*posted), "302 ");
  // The server has seen a single request, so the redirect was neither followed nor answered with
  // another POST.
  EXPECT_EQ(count, 1);
}

TEST_F(HttpTest, StartsAtItsOwnAddressWhenSentAgain) {
  TestServer server([](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      // Reports what the server saw, so that leftovers of the first run would show in the second.
      const std::string seen = request->Target + " " + request->Header("Referer") + " " + request->Header("Host");
      client.Send(request->Target == "/old" ? Answer(302, "", {"Location: /new", "Cache-Control: max-age=60"})
                                            : Answer(200, seen, {"Cache-Control: max-age=60"}));
    }
  });
  const auto request = Get(server.Address() + "/old", [](auto& r) { r.SetHeader("Host", "my.test"); });
  // After the redirect, Host names the actual server instead of the caller's my.test. The port
  // follows it, so only the start is compared.
  EXPECT_THAT(Outcome(*request), StartsWith("200 /new " + server.Address() + "/old 127.0.0.1"));
  request->Uri = Uri(server.Address() + "/other");
  request->Send();
  // The two blanks enclose an empty Referer: neither it nor the replaced Host may survive from the
  // redirected run. The caller's own Host is in use again.
  EXPECT_EQ(Outcome(*Wait(request)), "200 /other  my.test");
  EXPECT_FALSE(request->IsRedirected);

  // Both answers may be cached for 60 seconds. If the page of /new had been stored under /old,
  // this run would finish without a redirect and count 0.
  request->Uri = Uri(server.Address() + "/old");
  Wait(request->Send());
  EXPECT_EQ(request->RedirectCount, 1);  // the target's response is not stored in place of the redirect
}

// A redirect or challenge page is not part of the file, however long it is.
TEST_F(HttpTest, StreamsOnlyTheFinalResponse) {
  // Pages and file are equally long but consist of different characters, so that a single byte of
  // a page in the result is noticed.
  const std::string page(100'000, '?');
  const std::string file(100'000, 'x');
  TestGuard guard(true, false);
  TestServer server([&](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      if (request->Target == "/old") {
        client.Send(Answer(301, page, {"Location: /file", "Cache-Control: max-age=60"}));
      } else {
        // Refuse returns the challenge to send, or an empty text if the login is right. The
        // request thus meets a redirect, then a challenge, then the file.
        const std::string refusal = guard.Refuse(*request, page);
        client.Send(refusal.empty() ? Answer(200, file, {"Cache-Control: max-age=60"}) : refusal);
      }
    }
  });
  for (int i = 0; i < 2; ++i) {  // from the server, then from the cache
    std::string received;
    const auto request = Get(server.Address() + "/old", [&](HttpRequest& r) {
      r.SetUseStreaming(true);
      r.Credentials = std::make_shared<Credentials>("ada", "secret");
      // Called whenever fragments have arrived, possibly many times, so they are collected across
      // calls.
      r.Callback = [&](HttpRequest&, const HttpResponsePtr& response) {
        for (const PooledBuffer& fragment : response->GetStreamedFragments()) received += AsText(fragment);
      };
    });
    EXPECT_EQ(request->State(), RequestState::Finished);
    // Compares without EXPECT_EQ, which would print both texts of 100,000 characters. The length
    // and the first 10 characters tell enough: a "?" there means that a page slipped in.
    EXPECT_TRUE(received == file) << received.size() << received.substr(0, 10);
  }
}

TEST_F(HttpTest, SendsNoSecretsToOtherServers) {
  // Both servers record here. After a redirect seen[0] is the original request and seen[1] the one
  // that followed it.
  std::vector<TestRequest> seen;
  const auto record = [&](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      seen.push_back(*request);
      const std::string next = request->Header("X-Next");
      // The following request still carries X-Next. Only "/" redirects, which prevents a loop.
      client.Send(request->Target == "/" && !next.empty() ? Answer(307, "", {"Location: " + next}) : Answer(200, ""));
    }
  };
  // The two servers differ only in their port, which must suffice to treat them as different.
  TestServer other(record);
  TestServer server(record);
  const auto withSecrets = [&](const std::string& next) {
    return [next](HttpRequest& request) {
      request.SetHeader("X-Next", next);
      // With Basic chosen in advance the login is sent unasked, so no challenge adds to the number
      // of requests.
      request.Credentials = std::make_shared<Credentials>(AuthenticationType::Basic, "ada", "secret");
      request.Cookies.push_back(std::make_shared<Cookie>("session", "secret"));
    };
  };
  // The same secrets, but written as plain headers by the caller. The lower-case name checks that
  // they are recognized in any letter case.
  const auto withHeaders = [&](HttpRequest& request) {
    request.SetHeader("X-Next", other.Address() + "/there");
    request.SetHeader("authorization", "secret");
    request.SetHeader("Cookie", "secret");
  };

  // Within one server the login and the cookie are kept. This shows that they are missing below
  // because of the other server and not because of the redirect as such.
  Get(server.Address(), withSecrets("/here"));
  ASSERT_EQ(seen.size(), 2u);
  EXPECT_EQ(seen[1].Header("Authorization"), "Basic YWRhOnNlY3JldA==");
  EXPECT_EQ(seen[1].Header("Cookie"), "session=secret");
  for (const SetUpRequest& setUp : {SetUpRequest(withSecrets(other.Address() + "/there")), SetUpRequest(withHeaders)}) {
    seen.clear();
    Get(server.Address(), setUp);
    ASSERT_EQ(seen.size(), 2u);
    // Makes sure that the secrets were sent in the first place. Otherwise their absence from the
    // second request would prove nothing.
    EXPECT_THAT(seen[0].Header("Authorization"), Not(""));
    EXPECT_THAT(seen[0].Header("Cookie"), HasSubstr("secret"));
    EXPECT_EQ(seen[1].Header("Authorization"), "");
    EXPECT_EQ(seen[1].Header("Cookie"), "");
  }
}

TEST_F(HttpTest, SavesOnlyPersistentCookies) {
  TestServer server([](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      client.Send(Answer(200, "<" + request->Header("Cookie") + ">",
                         {"Set-Cookie: a=1; Max-Age=60", "Set-Cookie: session=secret"}));
    }
  });
  // The server has set no cookie yet when the first request arrives, hence the empty brackets.
  EXPECT_EQ(Outcome(*Get(server.Address())), "200 <>");
  while (ThreadPool::RunningJobs() > 0) std::this_thread::yield();
  for (const auto& file : std::filesystem::recursive_directory_iterator(_folder)) {
    if (!file.is_regular_file()) continue;
    std::stringstream content;
    // Reading an empty file this way sets the stream's error state, but the text stays empty and
    // the check still works.
    content << std::ifstream(file.path()).rdbuf();
    EXPECT_THAT(content.str(), Not(HasSubstr("secret"))) << file.path();
  }
  // From here on the session cookie is gone, but a=1 is still known. It therefore does not depend
  // on what the jar held in memory.
  CookieJar::Reset();
  EXPECT_EQ(Outcome(*Get(server.Address())), "200 <a=1>");
}

TEST_F(HttpTest, AnswersADigestChallengeOnceAndThenUnasked) {
  int refusals = 0;
  TestServer server([&](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      // Only a digest for the nonce n1 is accepted. The challenge offers Basic first, so a client
      // that took the first offer would send the password readably and not get in.
      const bool isKnown = IsDigestAnswer(request->Header("Authorization"), "GET", "n1", "ada", "secret");
      refusals += !isKnown;
      client.Send(isKnown ? Answer(200, "in") : Answer(401, "out", {"WWW-Authenticate: Basic", DigestChallenge("n1")}));
    }
  });
  const auto with = [](const char* password) {
    return [password](HttpRequest& request) {
      // A cached response would hide whether the server was asked.
      request.SetDisableCache(true);
      request.Credentials = std::make_shared<Credentials>("ada", password);
    };
  };
  EXPECT_EQ(Outcome(*Get(server.Address())), "401 out");
  EXPECT_EQ(Outcome(*Get(server.Address(), with("secret"))), "200 in");
  EXPECT_EQ(Outcome(*Get(server.Address(), with("secret"))), "200 in");
  // The first request is refused for lack of a password, and the second once before it answers the
  // challenge. The third sends its answer at once and adds nothing.
  EXPECT_EQ(refusals, 2);
  EXPECT_EQ(Outcome(*Get(server.Address(), with("wrong"))), "401 out");
  EXPECT_EQ(refusals, 4);  // one requests the password, the other rejects it
}

// The two areas of one server want different methods. What was learned in one must not keep the
// client from answering the challenge of the other, nor from returning to the first.
TEST_F(HttpTest, RespondsToChallengesForAnotherRealm) {
  TestServer server([&](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      const std::string authorization = request->Header("Authorization");
      // Each area accepts only its own method, so a login carried over from the other area is
      // refused and has to be replaced.
      const bool isKnown = request->Target == "/digest" ? IsDigestAnswer(authorization, "GET", "n1", "ada", "secret")
                                                        : authorization == "Basic YWRhOnNlY3JldA==";
      const std::string challenge =
          request->Target == "/digest" ? DigestChallenge("n1") : "WWW-Authenticate: Basic realm=\"x\"";
      client.Send(isKnown ? Answer(200, "in") : Answer(401, "out", {challenge}));
    }
  });
  for (const char* path : {"/digest", "/basic", "/digest"}) {
    const auto request = Get(server.Address() + path, [](auto& r) {
      r.SetDisableCache(true);
      r.Credentials = std::make_shared<Credentials>("ada", "secret");
    });
    EXPECT_EQ(Outcome(*request), "200 in") << path;
  }
}

TEST_F(HttpTest, GivesUpOnAServerThatFindsEveryResponseStale) {
  int requests = 0;
  TestServer server([&](TestConnection& client) {
    while (client.ReadRequest()) {
      ++requests;
      // With stale=true the server says that only the nonce was outdated, which invites the client
      // to try again with the same password. As this server says so each time, the client needs a
      // limit of its own.
      client.Send(Answer(401, "out", {DigestChallenge("n") + ", stale=true"}));
    }
  });
  const auto request =
      Get(server.Address(), [](auto& r) { r.Credentials = std::make_shared<Credentials>("ada", "secret"); });
  EXPECT_EQ(Outcome(*request), "401 out");
  // The exact number of attempts does not matter, only that they end.
  EXPECT_LT(requests, 10);
}

// For every authentication method, on the server and the proxy: the right password is accepted, and is never sent using
// a method that was not requested.
TEST_F(HttpTest, ManyRequestsLogInAtOnce) {
  // The first argument selects Digest instead of Basic, the second makes the guard act as a proxy.
  TestGuard proxy(true, true), basic(false, false), digest(true, false);
  TestServer server([&](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      // This server is its own proxy. A request must first satisfy the proxy's guard and then that
      // of its area, so it may be refused twice before it gets in.
      std::string answer = proxy.Refuse(*request);
      if (answer.empty())
        answer = (request->Target.find("/basic") != std::string::npos ? basic : digest).Refuse(*request);
      client.Send(answer.empty() ? Answer(200, "in") : answer);
    }
  });
  // Far fewer connections than requests, so that many requests share a connection and the logins
  // learned on it.
  HttpLibraryManager::SetMaxConnectionsPerServer(20);
  std::vector<HttpRequestPtr> requests;
  for (int i = 0; i < 1000; ++i) {
    // Gives 14 folders, 7 for each method: request 8 goes to /digest1/x and request 9 to
    // /basic2/x.
    const std::string area = i % 2 ? "/basic" : "/digest";
    requests.push_back(Make(server.Address() + area + std::to_string(i % 7) + "/x", [&](HttpRequest& request) {
                         request.SetDisableCache(true);
                         request.Credentials = std::make_shared<Credentials>("ada", "secret");
                         request.Proxy = std::make_shared<HttpProxy>(Uri(server.Address()), request.Credentials, true);
                       })->Send());
  }
  // All requests have been sent before the first is awaited, so their challenges and answers
  // overlap.
  for (const auto& request : requests) ASSERT_EQ(Outcome(*Wait(request)), "200 in");
  EXPECT_EQ(proxy.WrongAnswers(), 0);
  EXPECT_EQ(digest.WrongAnswers(), 0);
}

TEST_F(HttpTest, SendsAWrongPasswordOnce) {
  for (const bool isDigest : {false, true}) {
    TestGuard guard(isDigest, false);
    // The password is never right, so Refuse always has something to send.
    TestServer server([&](TestConnection& client) {
      while (const auto request = client.ReadRequest()) client.Send(guard.Refuse(*request));
    });
    for (const auto type : {AuthenticationType::Unspecified, AuthenticationType::Basic}) {
      // The guard counts on across both types, so only the difference belongs to this request. It
      // must be 1 whether the password is sent unasked or after a challenge. Repeating a wrong one
      // could lock the account.
      const int before = guard.WrongAnswers();
      Get(server.Address(), [&](auto& r) { r.Credentials = std::make_shared<Credentials>(type, "ada", "wrong"); });
      EXPECT_EQ(guard.WrongAnswers() - before, 1);
    }
  }
}

TEST_F(HttpTest, WorksThroughProxies) {
  std::vector<TestRequest> seen;
  const auto record = [&](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      seen.push_back(*request);
      client.Send(Answer(200, "ok"));
    }
  };
  TestServer server(record);
  // The function returns an answer that refuses the tunnel, or an empty text to open it.
  TestServer tunnel(TunnelProxy([](const TestRequest& request) {
    const bool isKnown = request.Header("Proxy-Authorization") == "Basic YWRhOnNlY3JldA==";
    return isKnown ? "" : Answer(407, "who?", {"Proxy-Authenticate: Basic realm=\"x\""});
  }));
  TestServer plain(record);
  const auto through = [](const TestServer& proxy, bool isTransparent, const char* password, AuthenticationType type) {
    // Copies the address instead of capturing the proxy, since the returned function would
    // otherwise hold a copy of the whole server.
    return [=, address = proxy.Address()](HttpRequest& request) {
      request.SetDisableCache(true);
      request.Proxy = std::make_shared<HttpProxy>(Uri(address), std::make_shared<Credentials>(type, "ada", password),
                                                  isTransparent);
    };
  };

  // The server behind the tunnel must not see the proxy's password.
  for (const auto type : {AuthenticationType::Unspecified, AuthenticationType::Basic}) {
    seen.clear();
    EXPECT_EQ(Outcome(*Get(server.Address() + "/a", through(tunnel, false, "secret", type))), "200 ok");
    // Refused attempts to open the tunnel end at the proxy. The server sees just the one request
    // inside it, with a plain path as its target.
    ASSERT_EQ(seen.size(), 1u);
    EXPECT_EQ(seen[0].Target, "/a");
    EXPECT_EQ(seen[0].Header("Proxy-Authorization"), "");
  }
  HttpLibraryManager::AbortAll(true);
  // The 407 answers the attempt to open a tunnel. It is reported within the text of an error, as
  // it is no response from the server.
  EXPECT_THAT(Outcome(*Get(server.Address(), through(tunnel, false, "wrong", AuthenticationType::Basic))),
              HasSubstr("407"));

  seen.clear();
  EXPECT_EQ(Outcome(*Get("http://far.test/a?b", through(plain, true, "secret", AuthenticationType::Basic))), "200 ok");
  // Without a tunnel the proxy needs the whole address to know where the request should go, and
  // here it gets the password too.
  EXPECT_EQ(seen[0].Target, "http://far.test/a?b");
  EXPECT_EQ(seen[0].Header("Proxy-Authorization"), "Basic YWRhOnNlY3JldA==");
}

// A single proxy that both reads requests and opens tunnels.
TEST_F(HttpTest, KeepsTheLoginsOfProxyAndServerApart) {
  std::vector<std::string> seenByServer, seenByProxy;
  TestServer server([&](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      // Appends any proxy password to the target, so that the comparison with the plain paths
      // below also proves that none arrived.
      seenByServer.push_back(request->Target + request->Header("Proxy-Authorization"));
      client.Send(request->Target == "/ask" ? Answer(407, "", {"Proxy-Authenticate: Basic realm=\"x\""})
                                            : Answer(200, "server"));
    }
  });
  TestServer proxy([&](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      seenByProxy.push_back(request->Method + " " + request->Header("Proxy-Authorization"));
      if (request->Method != "CONNECT") {
        client.Send(Answer(200, "proxy"));
        continue;
      }
      // This response has no length and needs none: whatever follows it belongs to the tunnel.
      client.Send("HTTP/1.1 200 Go\r\n\r\n");
      // From here on the connection carries only bytes for the server, and the proxy reads no more
      // requests from it.
      return client.Relay(server.Port());
    }
  });
  const auto get = [&](const std::string& path, bool isTransparent, const char* password) {
    return Outcome(*Get(server.Address() + path, [&](HttpRequest& request) {
      request.SetDisableCache(true);
      const auto credentials = std::make_shared<Credentials>(AuthenticationType::Basic, "ada", password);
      request.Proxy = std::make_shared<HttpProxy>(Uri(proxy.Address()), credentials, isTransparent);
    }));
  };
  EXPECT_EQ(get("/", false, "secret"), "200 server");
  EXPECT_EQ(get("/", true, "secret"), "200 proxy");
  // Uses the tunnel of the first request again, although a direct request to the same proxy came
  // in between. That is why the proxy has seen only one CONNECT.
  EXPECT_EQ(get("/", false, "secret"), "200 server");
  // This 407 comes from the server through the tunnel. The client must not take it for the proxy's
  // challenge and hand the proxy's password to the server.
  EXPECT_EQ(get("/ask", false, "secret"), "407 ");
  EXPECT_THAT(seenByServer, ElementsAre("/", "/", "/ask"));
  EXPECT_THAT(seenByProxy, ElementsAre("CONNECT Basic YWRhOnNlY3JldA==", "GET Basic YWRhOnNlY3JldA=="));
  EXPECT_EQ(get("/", false, "other"), "200 server");
  EXPECT_EQ(seenByProxy.size(), 3u);  // a tunnel is not reused with other credentials
}

TEST_F(HttpTest, SendsNoPasswordToAProxyWithAnotherProtocol) {
  // Echo would answer an HTTP request with 200, so the expected error also shows that the client
  // did not simply talk HTTP to this address.
  TestServer proxy(Echo);
  const auto request = Get("http://far.test/", [&](HttpRequest& r) {
    const Uri address("socks5://127.0.0.1:" + std::to_string(proxy.Port()));
    r.Proxy = std::make_shared<HttpProxy>(address, std::make_shared<Credentials>("ada", "secret"), true);
  });
  EXPECT_THAT(Outcome(*request), HasSubstr("neither http:// nor https://"));
}

TEST_F(HttpTest, AnswersTheChallengeOfAProxyOnANewConnection) {
  TestServer server(Echo);
  TestServer proxy([](TestConnection& client) {
    const auto request = client.ReadRequest();
    if (!request) return;
    if (request->Header("Proxy-Authorization").empty()) {
      client.Send(Answer(407, "who?", {"Proxy-Authenticate: Basic realm=\"x\""}));
      // The connection stays open but is of no more use. A client that sent its login here would
      // wait in vain.
      while (client.ReadRequest()) {  // ignores others, as some proxies do
      }
      return;
    }
    client.Send("HTTP/1.0 200 Go\r\n\r\n");
    // The target of a CONNECT is host:port, and the part after the colon is the port to relay to.
    client.Relay(std::stoi(request->Target.substr(request->Target.find(':') + 1)));
  });
  const auto request = Get(server.Address() + "/a", [&](HttpRequest& r) {
    r.Proxy = std::make_shared<HttpProxy>(Uri(proxy.Address()), std::make_shared<Credentials>("ada", "secret"), false);
  });
  EXPECT_EQ(Outcome(*request), "200 /a");
}

TEST_F(HttpTest, ReadsFiles) {
  std::ofstream(_folder / "a b") << "content";
  std::ofstream(_folder / "empty");
  const std::string folder = "file://" + _folder.string();
  // The %20 in the address has to become the blank in the file's name. An empty file is a success
  // with an empty body.
  EXPECT_EQ(Outcome(*Get(folder + "/a%20b")), "200 content");
  EXPECT_EQ(Outcome(*Get(folder + "/empty")), "200 ");
  EXPECT_THAT(Outcome(*Get(folder + "/missing")), HasSubstr("No such file"));

  // Enlarges the file to 1,000,000 bytes. The request streams it without a callback that would
  // take the data.
  std::filesystem::resize_file(_folder / "a b", 1'000'000);
  const auto endless = Make(folder + "/a%20b", [](auto& r) { r.SetUseStreaming(true); })->Send();
  // Abort throws for files, but the request must still end as aborted instead of remaining
  // unfinished.
  EXPECT_THROW(endless->Abort(), engine::NotImplementedError);
  EXPECT_EQ(Outcome(*Wait(endless)), "aborted");

  OwnedRequest owned;  // ignores that exception
  // The test ends right after this line and destroys owned while its request is under way. The
  // callback must not be called any more.
  owned.Send(Make(folder + "/a%20b", [](auto& r) { r.SetUseStreaming(true); }), [](auto&&...) { FAIL(); });
}

TEST_F(HttpTest, ReportsInvalidAddresses) {
  // The first address has no scheme, the second a misspelled one. The third is well-formed, but
  // names ending in .invalid are reserved and never resolve, so its error must name the host.
  for (const auto& [address, reason] : {std::pair("localhost:8080/a", "neither http"),
                                        {"htps://127.0.0.1/", "neither http"},
                                        {"http://no-such-host.invalid/", "\"no-such-host.invalid\": "}}) {
    EXPECT_THAT(Outcome(*Get(address)), HasSubstr(reason));
  }
}

// The system accepts a few connections that are never served, and then stops responding.
TEST_F(HttpTest, TimesOutIfNobodyAnswers) {
  // Nobody ever calls accept on this socket. The port is left at 0, which lets the system pick a
  // free one, and getsockname then tells which.
  const int listener = socket(AF_INET, SOCK_STREAM, 0);
  sockaddr_in address = {};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof address;
  bind(listener, reinterpret_cast<sockaddr*>(&address), size);
  listen(listener, 0);
  getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
  std::vector<HttpRequestPtr> requests;
  for (int i = 0; i < 4; ++i) {
    requests.push_back(Make("http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)), [](auto& r) {
                         r.ConnectTimeout = engine::TimeSpan::FromMilliseconds(20);
                       })->Send());
  }
  // Some of the four requests may get a connection from the system's queue, so it is enough that
  // one of them times out. The requests make progress only while WaitAndUpdate is called.
  while (!std::ranges::any_of(requests, [](auto& r) { return r->State() == RequestState::ConnectionTimedOut; })) {
    HttpLibraryManager::WaitAndUpdate();
  }
  close(listener);
}

TEST_F(HttpTest, ResendsALongBodyOverANewConnection) {
  TestServer server([](TestConnection& client) {
    const auto request = client.ReadRequest();
    // Answers by the login alone: the first connection brings none and gets the challenge, the
    // next brings it and gets "ok".
    const bool isKnown = !request->Header("Authorization").empty();
    client.Send(isKnown ? Answer(200, "ok") : Answer(401, "who?", {"WWW-Authenticate: Basic realm=\"rooms\""}));
    // The challenged connection stays open but is never read again. The client must send the login
    // and all 200,000 bytes of the body from the start on a new one.
    client.WaitForEnd();  // does not read a second request
  });
  const auto request = Get(server.Address(), [](HttpRequest& self) {
    self.MethodType = HttpMethod::Post;
    self.RawData = Bytes(200'000);
    self.Credentials = std::make_shared<Credentials>("ada", "secret");
  });
  EXPECT_EQ(Outcome(*request), "200 ok");
}

}  // namespace
}  // namespace net
