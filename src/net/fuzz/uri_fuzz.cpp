/*
 * Checks that parsed or resolved addresses print as visible ASCII and parse back to an equal
 * address, and that escaping any text can be undone.
 */
#include "net/fuzz/fuzz.h"
#include "net/io/uri.h"

using namespace net;

void Fuzz(std::string_view input) {
  static const Uri base("http://a.test/b/c?d#e");
  for (const auto& uri : {Uri::TryParse(input), base.TryResolve(input)}) {
    if (!uri) continue;
    const std::string text = uri->ToString();
    for (const char c : text) Check(c > ' ' && c < 0x7f);
    const auto again = Uri::TryParse(text);
    Check(again && *again == *uri);
    Check(Uri::Unescape(Uri::EscapeDataString(input)) == input);
  }
}
