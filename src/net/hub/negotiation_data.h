// What the server of a hub connection says before the connection begins: who we are to it, and its time limits.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/date_time.h"

namespace net {

struct NegotiationData {
  static NegotiationData Parse(std::string_view text);  // throws where something is missing or makes no sense

  std::string Url;
  std::string WebSocketServerUrl;
  std::string ConnectionToken;  // a secret: whoever knows it can take part in the connection
  std::string ConnectionId;
  engine::TimeSpan KeepAliveTimeout;   // of silence, then the connection is lost; 0 when the server may be silent
  engine::TimeSpan DisconnectTimeout;  // then the server has forgotten a lost connection
  engine::TimeSpan ConnectionTimeout;  // how long the server may leave a request unanswered
  bool TryWebSockets = false;
  std::string ProtocolVersion;
  engine::TimeSpan TransportConnectTimeout;  // 0 for none
  engine::TimeSpan LongPollDelay;            // from an answer to the next poll
};

}  // namespace net
