/*
 * Reads the input as an HTTP response three times: in large pieces, in pieces of three bytes, and
 * streamed in pieces of 50. All runs must give the same status, message and body, and no header
 * may contain a line break.
 */
#include "net/http/response_reader.h"

#include "net/fuzz/fuzz.h"
#include "net/http/http_library_manager.h"
#include "net/http/http_request.h"
#include "net/io/buffered_streams.h"
#include "net/io/testing.h"

using namespace net;

namespace {

// The status and body, or nothing; must not depend on how the response is split.
std::string Read(std::string_view answer, bool isStreamed, std::size_t step) {
  const auto request = std::make_shared<HttpRequest>(Uri("http://a.test/"), HttpMethod::Get, true, true, nullptr);
  // The fragments are fetched only after Receive has returned, so the queue must be able to hold
  // them all.
  request->MaxFragmentQueueLength = INT32_MAX;
  request->SetStreamFragmentSize(100);
  const auto pieces = std::make_shared<PieceStream>();
  for (; !answer.empty(); answer.remove_prefix(std::min(step, answer.size()))) {
    pieces->Pieces.emplace_back(answer.substr(0, step));
  }
  ResponseReader response(request, std::make_shared<BufferedReadStream>(pieces), isStreamed, false);
  try {
    if (!response.Receive()) return "";
  } catch (const engine::Error&) {
    return "";
  }
  for (const auto& [name, values] : response.Headers) {
    for (const std::string& value : values) Check((name + value).find_first_of("\r\n") == std::string::npos);
  }
  std::string result = std::to_string(response.StatusCode) + response.Message;
  result.append(response.Data.begin(), response.Data.end());
  // The body may be in Data or in the fragments, so both are appended to make the two modes
  // comparable.
  for (const PooledBuffer& fragment : response.GetStreamedFragments()) result += AsText(fragment);
  return result;
}

}  // namespace

void Fuzz(std::string_view input) {
  HttpLibraryManager::GetLogger()->SetLevel(LogLevel::None);
  const std::string whole = Read(input, false, 100'000);
  Check(Read(input, false, 3) == whole);
  Check(Read(input, true, 50) == whole);
}
