// Turns what a hub connection sends into JSON, and what it receives into values.
//
//   connection->JsonEncoder = std::make_shared<MapperJsonEncoder>();   // large whole numbers arrive exactly
//   connection->Send(JsonMapper::ToValue(person));
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "net/json/value.h"

namespace net {

class ConnectionJsonEncoder {
 public:
  virtual ~ConnectionJsonEncoder() = default;

  // Nothing, or an error, for what cannot be written, and for a text that is no JSON object.
  virtual std::optional<std::string> Encode(const Value& value) const = 0;
  virtual std::optional<ValueMap> Decode(std::string_view text) const = 0;
};

// Every number that it reads is a double.
class DefaultJsonEncoder : public ConnectionJsonEncoder {
 public:
  std::optional<std::string> Encode(const Value& value) const override;
  std::optional<ValueMap> Decode(std::string_view text) const override;
};

// Reads whole numbers as such; at the top stands a record, a list or a map.
class MapperJsonEncoder : public ConnectionJsonEncoder {
 public:
  std::optional<std::string> Encode(const Value& value) const override;
  std::optional<ValueMap> Decode(std::string_view text) const override;
};

}  // namespace net
