// Types shared by sockets, hubs and their transports, so that their headers need not include each other.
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

// Clients built on top of them.
class ConnectionTransport;
class EventSocket;
class EventSocketTransport;
class HubClient;
class HubConnection;
class HubProxy;
class SocketManager;

// Additional query parameters for a connection's URIs, in order.
using ParameterMap = std::vector<std::pair<std::string, std::string>>;

// A longer event or message ends its connection.
constexpr std::size_t MaxMessage = 128 << 20;

}  // namespace net
