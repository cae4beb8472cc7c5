/*
 * Implements both encoders by delegating to HttpJson or JsonMapper; they differ in how numbers are
 * decoded.
 */
#include "net/hub/connection_json_encoder.h"

#include "net/http/http_json.h"
#include "net/json/json_mapper.h"

namespace net {

std::optional<std::string> DefaultJsonEncoder::Encode(const Value& value) const { return HttpJson::Encode(value); }

std::optional<ValueMap> DefaultJsonEncoder::Decode(std::string_view text) const {
  Value value = HttpJson::Decode(text);
  // Null if the top level is something else, such as a list; a map is moved out, not copied.
  ValueMap* map = value.If<ValueMap>();
  return map ? std::optional(std::move(*map)) : std::nullopt;
}

std::optional<std::string> MapperJsonEncoder::Encode(const Value& value) const { return JsonMapper::ToJson(value); }

std::optional<ValueMap> MapperJsonEncoder::Decode(std::string_view text) const {
  return JsonMapper::ToObject<ValueMap>(text);
}

}  // namespace net
