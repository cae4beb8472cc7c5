// What the server of a hub connection reports before it starts: the client's identity, and the server's time limits.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/date_time.h"

namespace net {

struct NegotiationData {
  static NegotiationData Parse(std::string_view text);  // throws if incomplete or invalid

  std::string Url;
  std::string WebSocketServerUrl;
  std::string ConnectionToken;  // secret: grants access to the connection
  std::string ConnectionId;
  engine::TimeSpan KeepAliveTimeout;   // silence after which the connection is considered lost; 0: no limit
  engine::TimeSpan DisconnectTimeout;  // after which the server forgets a lost connection
  engine::TimeSpan ConnectionTimeout;  // how long the server may leave a request unanswered
  bool TryWebSockets = false;
  std::string ProtocolVersion;
  engine::TimeSpan TransportConnectTimeout;  // 0 for none
  engine::TimeSpan LongPollDelay;            // between a response and the next poll
};

}  // namespace net
