// Sends and receives messages over one web socket.
#pragma once

#include "net/hub/connection_transport.h"
#include "net/hub/types.h"

namespace net {

class ConnectionWebSocketTransport : public ConnectionTransport {
 public:
  explicit ConnectionWebSocketTransport(ConnectionTransportHost& host);

  bool Send(const std::string& text) override;

 protected:
  void Open(HubRequestKind kind) override;
  void Stop() override;

 private:
  std::shared_ptr<WebSocket> _socket;
};

}  // namespace net
