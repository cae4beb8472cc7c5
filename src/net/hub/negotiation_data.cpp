#include "net/hub/negotiation_data.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/errors.h"
#include "net/http/http_json.h"

namespace net {
namespace {

std::string TextOf(const Value& value) {
  const std::string* text = value.If<std::string>();
  return text ? *text : "";
}

engine::TimeSpan SecondsAt(const ValueMap& data, std::string_view key) {
  const double seconds = data.At(key).As<double>();
  if (seconds < 0) throw engine::OutOfRangeError(fmt::format("\"{}\" is a negative time", key));
  return engine::TimeSpan::FromSeconds(seconds);
}

engine::TimeSpan SecondsAt(const ValueMap& data, std::string_view key, engine::TimeSpan otherwise) {
  const Value* value = data.Find(key);
  return value && !value->IsNone() ? SecondsAt(data, key) : otherwise;
}

}  // namespace

NegotiationData NegotiationData::Parse(std::string_view text) {
  text.remove_prefix(std::min(text.find('{'), text.size()));  // some servers send other text first
  const Value decoded = HttpJson::Decode(text);
  const ValueMap& data = decoded.As<ValueMap>();
  const Value* webSocketUrl = data.Find("WebSocketServerUrl");
  return {.Url = TextOf(data.At("Url")),
          .WebSocketServerUrl = webSocketUrl ? TextOf(*webSocketUrl) : "",
          .ConnectionToken = TextOf(data.At("ConnectionToken")),
          .ConnectionId = TextOf(data.At("ConnectionId")),
          .KeepAliveTimeout = SecondsAt(data, "KeepAliveTimeout", {}),
          .DisconnectTimeout = SecondsAt(data, "DisconnectTimeout"),
          .ConnectionTimeout = SecondsAt(data, "ConnectionTimeout", engine::TimeSpan::FromSeconds(120)),
          .TryWebSockets = data.At("TryWebSockets").As<bool>(),
          .ProtocolVersion = TextOf(data.At("ProtocolVersion")),
          .TransportConnectTimeout = SecondsAt(data, "TransportConnectTimeout"),
          .LongPollDelay = SecondsAt(data, "LongPollDelay", {})};
}

}  // namespace net
