// Carries a hub client's messages over a web socket, once both sides have agreed on the protocol.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "net/hub/types.h"
#include "net/hub_client/hub_protocol.h"
#include "net/io/uri.h"

namespace net {

class HubClientWebSocketTransport : public std::enable_shared_from_this<HubClientWebSocketTransport> {
 public:
  HubClientWebSocketTransport(const Uri& address, std::shared_ptr<const HubProtocol> protocol);

  void StartConnect();
  void StartClose();  // OnClosed follows
  bool Send(const Message& message);
  void Update();  // call once a frame; gives up if the server does not complete the handshake

  std::function<void()> OnConnected;
  std::function<void(const std::vector<Message>&)> OnMessages;  // all messages of a frame
  std::function<void(const std::string& reason)> OnClosed;      // called once; the reason is empty after a normal close

  HttpRequest& UpgradeRequest() const;

 private:
  void Receive(std::string_view frame, bool isBinary);
  void End(const std::string& reason);

  const std::shared_ptr<const HubProtocol> _protocol;
  const std::shared_ptr<WebSocket> _socket;
  std::optional<double> _openedAt;  // steady seconds
  bool _isConnected = false;
};

}  // namespace net
