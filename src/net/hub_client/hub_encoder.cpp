/*
 * Converts values to JSON text and back through JsonMapper; the encoder keeps no state.
 */
#include "net/hub_client/hub_encoder.h"

#include "net/json/json_mapper.h"

namespace net {

std::string HubJsonEncoder::Encode(const Value& value) const { return JsonMapper::ToJson(value); }
Value HubJsonEncoder::Decode(std::string_view text) const { return JsonMapper::ToObject<Value>(text); }

}  // namespace net
