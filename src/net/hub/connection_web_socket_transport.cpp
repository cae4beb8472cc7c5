/*
 * Runs a hub connection over one web socket. Open creates a new socket, turns its callbacks into
 * reports to the base class and starts it, and Stop lets go of it. Send returns false while there
 * is no socket.
 */
#include "net/hub/connection_web_socket_transport.h"

#include <fmt/format.h>

#include "net/http/http_request.h"
#include "net/hub/web_socket.h"

namespace net {

ConnectionWebSocketTransport::ConnectionWebSocketTransport(ConnectionTransportHost& host)
    : ConnectionTransport("webSockets", host) {}

void ConnectionWebSocketTransport::Open(HubRequestKind kind) {
  _socket = std::make_shared<WebSocket>(Host()->BuildUri(kind, Name()));
  _socket->OnOpen = IfCurrent(_socket, [this] { OnConnected(); });
  _socket->OnMessage = IfCurrent(_socket, [this](const std::string& text) { Receive(text); });
  // The close code leads the reason, so code 1001 with the message "going away" is reported as
  // "1001: going away".
  _socket->OnClosed = IfCurrent(
      _socket, [this](std::uint16_t code, const std::string& message) { Lose(fmt::format("{}: {}", code, message)); });
  _socket->OnErrorText = IfCurrent(_socket, [this](const std::string& reason) { Lose(reason); });
  Host()->PrepareRequest(*_socket->UpgradeRequest, kind);
  if (_socket) _socket->Open();  // unless PrepareRequest has closed the connection
}

bool ConnectionWebSocketTransport::Send(const std::string& text) { return _socket && _socket->Send(text); }

void ConnectionWebSocketTransport::Stop() {
  ConnectionTransport::Stop();
  _socket = nullptr;
}

}  // namespace net
