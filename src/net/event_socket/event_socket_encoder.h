// Converts the arguments of socket events to JSON and back. The first argument is the event's name.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "net/http/http_json.h"

namespace net {

class EventSocketEncoder {
 public:
  virtual ~EventSocketEncoder() = default;

  // Return nothing for arguments that cannot be encoded, or for text that is not a list.
  virtual std::optional<std::string> Encode(const ValueList& arguments) const = 0;
  virtual std::optional<ValueList> Decode(std::string_view text) const = 0;
};

// Decodes numbers as HttpJson does: as doubles, except for large integers.
class DefaultEventSocketEncoder : public EventSocketEncoder {
 public:
  std::optional<std::string> Encode(const ValueList& arguments) const override { return HttpJson::Encode(arguments); }
  std::optional<ValueList> Decode(std::string_view text) const override {
    const Value decoded = HttpJson::Decode(text);
    const ValueList* list = decoded.If<ValueList>();
    return list ? std::optional(*list) : std::nullopt;
  }
};

}  // namespace net
