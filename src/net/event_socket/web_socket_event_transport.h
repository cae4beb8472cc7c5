// Uses a web socket: each packet is a text message, each attachment a binary one.
#pragma once

#include "net/event_socket/event_socket_transport.h"
#include "net/io/frame_update_registry.h"

namespace net {

class WebSocketEventTransport : public EventSocketTransport, public FrameUpdateSubscriber {
 public:
  using EventSocketTransport::EventSocketTransport;

  EventTransportKind Kind() const override { return EventTransportKind::WebSocket; }
  void Open() override;
  void SendAll(const std::vector<SocketPacket>& packets) override;
  void Close() override;
  bool HasDelivered() override;

  void OnFrameUpdate(engine::TimeSpan elapsed) override;  // called by the library after Close

 private:
  std::shared_ptr<WebSocket> _socket;
  bool _hasSentMessages = false;  // since the last ping
  int _expectedPongs = 0;
  double _closedAt = 0;  // steady seconds
};

}  // namespace net
