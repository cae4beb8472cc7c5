#include "net/hub/hub_request.h"

#include "net/http/http_json.h"

namespace net {

std::string ParseResponse(std::string_view body) {
  const Value decoded = HttpJson::Decode(body);
  const ValueMap* map = decoded.If<ValueMap>();
  const Value* response = map ? map->Find("Response") : nullptr;
  return response ? response->ToText() : "";
}

}  // namespace net
