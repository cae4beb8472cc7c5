#include "net/hub/connection_web_socket_transport.h"

#include <fmt/format.h>

#include "net/http/http_request.h"
#include "net/hub/web_socket.h"

namespace net {

ConnectionWebSocketTransport::ConnectionWebSocketTransport(ConnectionTransportHost& host)
    : ConnectionTransport("webSockets", host) {}

void ConnectionWebSocketTransport::Open(HubRequestKind kind) {
  // A socket that was dropped inside one of its handlers may still call the others.
  const auto ifCurrent = [this](auto handler) {
    return [this, weak = weak_from_this(), handler](WebSocket& socket, const auto&... arguments) {
      const auto self = weak.lock();
      if (self && _socket.get() == &socket) handler(arguments...);
    };
  };
  _socket = std::make_shared<WebSocket>(Host()->BuildUri(kind, Name()));
  _socket->OnOpen = ifCurrent([this] {
    if (Host()) OnConnected();
  });
  _socket->OnMessage = ifCurrent([this](const std::string& text) { Receive(text); });
  _socket->OnClosed = ifCurrent([this](std::uint16_t code, const std::string& message) {
    Lose(fmt::format("{}: {}", code, message));
  });
  _socket->OnErrorText = ifCurrent([this](const std::string& reason) { Lose(reason); });
  Host()->PrepareRequest(*_socket->UpgradeRequest, kind);
  _socket->Open();
}

bool ConnectionWebSocketTransport::Send(const std::string& text) { return _socket && _socket->Send(text); }

void ConnectionWebSocketTransport::Stop() {
  ConnectionTransport::Stop();
  _socket = nullptr;
}

}  // namespace net
