// Structured header values: items with parameters, "a=1; b=2, c", and authentication challenges.
//
//   HeaderParser extensions("permessage-deflate; client_max_window_bits=10");
//   if (const HeaderValue* deflate = extensions.TryGet("permessage-deflate"))
//     if (const HeaderValue* bits = deflate->TryGetOption("client_max_window_bits")) Use(bits->Value);
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace net {

struct HeaderValue {
  std::string Key = {};
  std::string Value = {};
  std::vector<HeaderValue> Options = {};

  bool HasValue() const { return !Value.empty(); }
  const HeaderValue* TryGetOption(std::string_view key) const;  // ignores case; null if missing
  std::string ToString() const { return HasValue() ? Key + "=" + Value : Key; }
};

struct HeaderValueList {
  std::vector<HeaderValue> Values;

  const HeaderValue* TryGet(std::string_view key) const;  // the first with exactly this key; null if missing
};

// Keeps what it could read of malformed text and logs the rest. Anything between a quoted value and the next comma is
// skipped.
struct HeaderParser : HeaderValueList {
  explicit HeaderParser(std::string_view text);
};

// "Digest realm="a b", nonce="x"" gives digest, realm and nonce. Keys are converted to lower case. Throws if a value is
// missing.
struct AuthenticateHeaderParser : HeaderValueList {
  explicit AuthenticateHeaderParser(std::string_view text);
};

}  // namespace net
