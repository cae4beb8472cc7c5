// Uses a web socket: each packet is a text message, each attachment a binary one.
#pragma once

#include "net/event_socket/event_socket_transport.h"

namespace net {

class WebSocketEventTransport : public EventSocketTransport {
 public:
  using EventSocketTransport::EventSocketTransport;

  EventTransportKind Kind() const override { return EventTransportKind::WebSocket; }
  void Open() override;

 private:
  void SendAll(const std::vector<SocketPacket>& packets) override;
  bool ConfirmDelivery() override;

  std::shared_ptr<WebSocket> _socket;
  bool _isPingLast = true;  // whether nothing has been sent since the last ping
  int _expectedPongs = 0;
};

}  // namespace net
