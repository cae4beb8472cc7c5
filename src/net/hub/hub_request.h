// The requests that maintain a hub connection.
#pragma once

#include <string>
#include <string_view>

#include "net/http/types.h"

namespace net {

enum class HubRequestKind { Negotiate, Connect, Start, Poll, Send, Reconnect, Abort, Ping };

// The server's reply to a start or a ping, {"Response":"pong"}; empty for anything else.
std::string ParseResponse(std::string_view body);

}  // namespace net
