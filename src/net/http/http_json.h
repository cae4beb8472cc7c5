// The small JSON codec of requests and hub connections. It forgives much: commas may be missing or too many, and what
// follows the first value is left alone. Every number that it reads is a double.
//
//   Value answer = HttpJson::Decode(response->GetDataAsText());
//   std::optional<std::string> text = HttpJson::Encode(ValueMap{{"name", "Ada"}});
//
// JsonMapper reads records.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "net/json/value.h"

namespace net {

class HttpJson {
 public:
  static Value Decode(std::string_view text);  // none when malformed
  static Value TryDecode(std::string_view text, bool& success);

  // Nothing for errors and numbers that JSON cannot hold.
  static std::optional<std::string> Encode(const Value& value);
};

}  // namespace net
