// Converts the values that a hub connection sends to JSON, and received JSON to values.
//
//   connection->JsonEncoder = std::make_shared<MapperJsonEncoder>();   // decodes integers as integers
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

  // Return nothing, or throw, for a value that cannot be encoded, or for text that is not a JSON object.
  virtual std::optional<std::string> Encode(const Value& value) const = 0;
  virtual std::optional<ValueMap> Decode(std::string_view text) const = 0;
};

// Decodes numbers as HttpJson does: as doubles, except for large integers.
class DefaultJsonEncoder : public ConnectionJsonEncoder {
 public:
  std::optional<std::string> Encode(const Value& value) const override;
  std::optional<ValueMap> Decode(std::string_view text) const override;
};

// Decodes all integers as integers. The top level must be a record, a list or a map.
class MapperJsonEncoder : public ConnectionJsonEncoder {
 public:
  std::optional<std::string> Encode(const Value& value) const override;
  std::optional<ValueMap> Decode(std::string_view text) const override;
};

}  // namespace net
