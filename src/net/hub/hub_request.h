// The requests that keep a hub connection going.
#pragma once

#include <string>
#include <string_view>

#include "net/http/types.h"

namespace net {

enum class HubRequestKind { Negotiate, Connect, Start, Poll, Send, Reconnect, Abort, Ping };

// What the server answers to a start or a ping, {"Response":"pong"}; nothing where it answers something else.
std::string ParseResponse(std::string_view body);

}  // namespace net
