// Turns the arguments of socket events into JSON and back; the event's name is the first of them.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "net/http/http_json.h"

namespace net {

class EventSocketEncoder {
 public:
  virtual ~EventSocketEncoder() = default;

  // Nothing for what cannot be written, and for a text that is no list.
  virtual std::optional<std::string> Encode(const ValueList& arguments) const = 0;
  virtual std::optional<ValueList> Decode(std::string_view text) const = 0;
};

// Every number that it reads is a double.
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
