// A small, lenient JSON codec for requests and hub connections. It tolerates missing and extra commas and ignores
// anything after the first value. Numbers are decoded as doubles, except for 64-bit integers too large for one.
//
//   Value answer = HttpJson::Decode(response->GetDataAsText());
//   std::optional<std::string> text = HttpJson::Encode(ValueMap{{"name", "Ada"}});
//
// To read records, use JsonMapper.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "net/json/value.h"

namespace net {

class HttpJson {
 public:
  static Value Decode(std::string_view text);  // none if malformed
  static Value TryDecode(std::string_view text, bool& success);

  // Returns nothing for errors and for numbers that JSON cannot represent.
  static std::optional<std::string> Encode(const Value& value);
};

}  // namespace net
