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
  const HeaderValue* TryGetOption(std::string_view key) const;  // in any letter case; null when missing
  std::string ToString() const { return HasValue() ? Key + "=" + Value : Key; }
};

struct HeaderValueList {
  std::vector<HeaderValue> Values;

  const HeaderValue* TryGet(std::string_view key) const;  // the first of exactly that key; null when missing
};

// Keeps what it could read of a malformed text and logs the rest. What follows a quoted value up to the next comma is
// skipped.
struct HeaderParser : HeaderValueList {
  explicit HeaderParser(std::string_view text);
};

// "Digest realm="a b", nonce="x"" gives digest, realm and nonce; keys are in lower case. Throws where a value is
// missing.
struct AuthenticateHeaderParser : HeaderValueList {
  explicit AuthenticateHeaderParser(std::string_view text);
};

}  // namespace net
