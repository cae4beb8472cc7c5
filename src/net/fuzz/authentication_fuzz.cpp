/*
 * Offers the input as a challenge next to "Bearer" and checks that the header generated in
 * response has no line break or zero byte; an engine error is an accepted outcome.
 */
#include "engine/base/errors.h"
#include "net/fuzz/fuzz.h"
#include "net/http/authentication.h"
#include "net/io/header_parser.h"

using namespace net;

void Fuzz(std::string_view input) {
  static const Credentials credentials("ada", "secret");
  try {
    const auto digest = DigestStore::FindBest({"Bearer", std::string(input)});
    const std::string header = digest ? digest->GenerateResponseHeader(credentials, "GET", "/docs", {}) : "";
    // The length of 3 is explicit because the zero byte would otherwise end the set.
    Check(header.find_first_of(std::string_view("\r\n\0", 3)) == header.npos);
  } catch (const engine::Error&) {
  }
}
