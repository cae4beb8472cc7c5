#include "engine/base/errors.h"
#include "net/fuzz/fuzz.h"
#include "net/http/authentication.h"
#include "net/io/header_parser.h"

using namespace net;

void Fuzz(std::string_view input) {
  static const Credentials credentials("ada", "secret");
  const std::string challenge = DigestStore::FindBest({"Bearer", std::string(input)});
  DigestAuth digest("a.test");
  try {
    digest.ParseChallenge(challenge);
  } catch (const engine::Error&) {
    return;
  }
  digest.IsUriProtected(Uri("http://a.test/docs"));
  const std::string header = digest.GenerateResponseHeader(credentials, "GET", "/docs", {});
  Check(header.find_first_of(std::string_view("\r\n\0", 3)) == header.npos);
}
