// The names that sockets, hubs and their transports share, so that their headers need not include each other.
#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "net/http/types.h"

namespace net {

// Event streams and web sockets.
class EventStreamResponse;
class ServerSentEventSource;
class SocketExtension;
class WebSocket;
class WebSocketResponse;
struct ServerSentEvent;

// The clients that are built on them.
class ConnectionTransport;
class EventSocket;
class EventSocketTransport;
class HubClient;
class HubConnection;
class HubProxy;
class SocketManager;

// More parameters for the query of a connection's addresses, in their order.
using ParameterMap = std::vector<std::pair<std::string, std::string>>;

// An event or a message that grows longer ends its connection.
constexpr std::size_t MaxMessage = 128 << 20;

}  // namespace net
