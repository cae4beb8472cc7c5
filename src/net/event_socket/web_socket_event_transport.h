// Uses a web socket: each packet is a text message, each attachment a binary one.
#pragma once

#include "net/event_socket/event_socket_transport.h"

namespace net {

class WebSocketEventTransport : public EventSocketTransport {
 public:
  using EventSocketTransport::EventSocketTransport;

  EventTransportKind Kind() const override { return EventTransportKind::WebSocket; }
  void Open() override;
  void SendAll(const std::vector<SocketPacket>& packets) override;
  void Close() override;

 private:
  std::shared_ptr<WebSocket> _socket;
};

}  // namespace net
