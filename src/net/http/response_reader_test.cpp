/*
 * Feeds the response reader scripted answers from memory and checks status, headers, body and
 * errors. Read builds the stream and the reader, and Body runs one answer through Read in several
 * splits and turns the result, whether text, error or no answer, into one string. The tables of
 * good and damaged answers can therefore compare plain strings. The last test switches the shared
 * request to streaming, which makes Read create a streaming reader.
 */
#include "net/http/response_reader.h"

#include "net/http/testing.h"
#include "net/io/buffered_streams.h"
#include "net/io/http_extensions.h"
#include "net/io/testing.h"

namespace net {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class ResponseTest : public testing::Test {
 protected:
  HttpResponsePtr Read(std::deque<std::string> pieces) {
    // The buffered stream sits on top of the pieces, so a token such as a header name may begin in
    // one piece and end in another.
    const auto stream = std::make_shared<BufferedReadStream>(std::make_shared<PieceStream>(std::move(pieces)));
    auto response = std::make_shared<ResponseReader>(_request, stream, _request->UseStreaming(), false);
    // Null stands for a false result from Receive; other failures leave here as exceptions, which
    // Body turns into text.
    return response->Receive() ? response : nullptr;
  }

  // The body, which must not depend on how its bytes are split, or the error.
  std::string Body(const std::string& answer) {
    std::string first;
    // Whole, byte by byte, and in sevens, so that line ends and chunk lengths get split at
    // different places. For an empty answer the first step is 0, but the loop below then never
    // runs and the stream gets no pieces.
    for (const std::size_t step : {answer.size(), std::size_t{1}, std::size_t{7}}) {
      std::deque<std::string> pieces;
      for (std::size_t i = 0; i < answer.size(); i += step) pieces.push_back(answer.substr(i, step));
      std::string body;
      try {
        const HttpResponsePtr response = Read(pieces);
        body = response ? response->GetDataAsText() : "no answer";
      } catch (const std::exception&) {
        body = engine::Describe(std::current_exception());
      }
      // The unsplit pass comes first and sets the result that the other two must match.
      if (step == answer.size()) first = body;
      EXPECT_EQ(body, first) << "in pieces of " << step;
    }
    return first;
  }

  // The reader holds its request only weakly, so the fixture must keep it alive while a response
  // is read.
  const HttpRequestPtr _request =
      std::make_shared<HttpRequest>(Uri("http://a.test/"), HttpMethod::Get, true, true, nullptr);
};

TEST_F(ResponseTest, ReadsStatusAndHeaders) {
  // The line without a colon is skipped, the two spellings of Set-Cookie collect under one name in
  // order of arrival, and the lone carriage return inside X-Odd becomes a space.
  const HttpResponsePtr response =
      Read({"HTTP/1.1 404 Not Found\r\nX-A:  1\r\nSet-Cookie: a\r\nno header\r\nset-cookie:b\r\n"
            "X-Odd: caf\xc3\xa9\rx\r\nContent-Length: 0\r\n\r\n"});
  EXPECT_EQ(response->StatusCode, 404);
  EXPECT_EQ(response->Message, "Not Found");
  EXPECT_EQ(*response->GetFirstHeaderValue("x-a"), "1");
  EXPECT_THAT(*response->GetHeaderValues("SET-COOKIE"), ElementsAre("a", "b"));
  EXPECT_EQ(*response->GetFirstHeaderValue("x-odd"), "caf\xc3\xa9 x");
  EXPECT_FALSE(response->IsSuccess());
  EXPECT_EQ(Read({"HTTP/1.1 404 \r\nContent-Length: 4\r\n\r\ngone"})->Describe(), "404: gone");
}

TEST_F(ResponseTest, FindsTheEndOfEachKindOfBody) {
  const std::string ok = "HTTP/1.1 200 OK\r\n";
  const std::string chunked = ok + "Transfer-Encoding: Chunked\r\n\r\n";
  // A length ends the body even if more bytes follow: Content-Length 2 takes "ab" from "abc", and
  // the range 0-1 is inclusive, so it also means two bytes. Without either, the body runs to the
  // end of the stream. The chunk length is hexadecimal: 1a is 26, the whole alphabet, and its
  // extension after the semicolon is ignored. 204 and 304 have no body whatever their headers say,
  // and 1xx answers are skipped until the final one arrives.
  for (const auto& [answer, body] : std::vector<std::pair<std::string, std::string>>{
           {ok + "Content-Length: 2\r\n\r\nabc", "ab"},
           {ok + "\r\nabc", "abc"},
           {ok + "Content-Range: bytes 0-1/9\r\n\r\nabc", "ab"},
           {chunked + "1a;x=1\r\nabcdefghijklmnopqrstuvwxyz\r\n1\r\n!\r\n0\r\nX-Trailer: 1\r\n\r\n",
            "abcdefghijklmnopqrstuvwxyz!"},
           {"HTTP/1.1 204\r\nContent-Length: 2\r\n\r\nab", ""},
           {"HTTP/1.1 304 Same\r\nContent-Length: 2\r\n\r\nab", ""},
           {"HTTP/1.1 100 Continue\r\n\r\nHTTP/1.1 103 Hints\r\nLink: x\r\n\r\n" + ok + "Content-Length: 1\r\n\r\na",
            "a"},
           {ok + "Content-Encoding: gzip\r\n\r\n" + Gzip("packed"), "packed"},
           {ok + "Content-Encoding: deflate\r\n\r\n" + Deflate("packed", true), "packed"},
           {ok + "Content-Encoding: deflate\r\n\r\n" + Deflate("packed", false), "packed"},
           {ok + "Content-Encoding: gzip\r\nContent-Length: 0\r\n\r\n", ""},
           {ok + "Content-Encoding: gzip\r\n\r\n" + Gzip("one ") + Gzip("two"), "one two"},
           {"\r\n\r\n" + ok + "Content-Length: 1\r\n\r\na", "a"},
       }) {
    EXPECT_EQ(Body(answer), body) << answer;
  }
}

TEST_F(ResponseTest, NeverTakesADamagedResponseForAWholeOne) {
  const std::string ok = "HTTP/1.1 200 OK\r\n";
  const std::string chunked = ok + "Transfer-Encoding: chunked\r\n\r\n";
  const std::string packed = Gzip("packed");
  std::string many = ok;
  // Each line has a different name, so the 5001 headers cannot merge into fewer entries.
  for (int i = 0; i < 5001; ++i) many += std::to_string(i) + ":\r\n";
  // Taken from the library's own error, so the expectation follows its wording.
  const std::string closed = engine::Describe(std::make_exception_ptr(HttpErrors::ServerClosedStream()));
  // The last eight bytes of a gzip member hold its checksum and length. Cutting nine also removes
  // the end of the compressed data, while replacing eight leaves the data whole but makes the
  // check fail. An answer that stops within the status line counts as no answer; one that stops
  // later is an error.
  for (const auto& [answer, error] : std::vector<std::pair<std::string, std::string>>{
           {ok + "Content-Length: 5\r\n\r\nab", closed},
           {ok + "Content-Length: 2147483646\r\n\r\nab", closed},  // must not allocate that much
           {ok + "Content-Length: -1\r\n\r\nab", "not the length"},
           {ok + "Content-Len", closed},
           {chunked + "7fffffff\r\nab", closed},
           {chunked + "2\r\nab\r\n", closed},
           {chunked + "2\r\nabc\r\n0\r\n\r\n", "longer than announced"},
           {chunked + "2 ;x\r\nab\r\n0\r\n\r\n", "not the length"},
           {chunked + "ffffffffffffffff\r\nab", "not the length"},
           {ok + "Content-Encoding: gzip\r\n\r\n" + packed.substr(0, packed.size() - 9), ""},
           {ok + "Content-Encoding: gzip\r\n\r\n" + packed.substr(0, packed.size() - 8) + "12345678", ""},
           {ok + "Transfer-Encoding: gzip, chunked\r\n\r\n2\r\nab\r\n0\r\n\r\n", "not requested"},
           {many + "\r\n", "too many headers"},
           {"SSH-2.0-OpenSSH\r\n", "not with HTTP"},
           {"HTT", "no answer"},
           {"HTTP/1.1 2", "no answer"},
           {"", "no answer"},
       }) {
    const std::string body = Body(answer);
    EXPECT_THAT(body, HasSubstr(error)) << answer;
    // The two gzip cases expect an empty error text, which every string contains, so this line is
    // what tests them: the unpacked text must not come back as a valid body.
    EXPECT_THAT(body, testing::Not(HasSubstr("packed"))) << answer;
  }
}

TEST_F(ResponseTest, StreamsFragmentsOfTheRequestedSize) {
  _request->SetUseStreaming(true);
  _request->SetStreamFragmentSize(4);
  // Adding an empty std::string gives both list elements the same type, which the loop over a
  // braced list needs.
  for (const std::string& answer : {"HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n0123456789" + std::string(),
                                    "HTTP/1.1 200 OK\r\nContent-Encoding: gzip\r\n\r\n" + Gzip("0123456789")}) {
    // Nothing takes fragments out until Read has returned, so all of them must fit into the queue
    // or the reader would block.
    const HttpResponsePtr response = Read({answer});
    std::vector<std::string> fragments;
    for (const PooledBuffer& fragment : response->GetStreamedFragments()) fragments.emplace_back(AsText(fragment));
    // Ten bytes in fragments of four give 4, 4 and 2; only the last may be short. For gzip, the
    // size counts unpacked bytes.
    EXPECT_THAT(fragments, ElementsAre("0123", "4567", "89"));
    // The first call took the fragments out of the queue.
    EXPECT_TRUE(response->GetStreamedFragments().empty());
  }
}

}  // namespace
}  // namespace net
