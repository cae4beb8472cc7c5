// Opens a web socket to an address of the user's choice and exchanges messages over it.
#pragma once

#include "net/hub/web_socket.h"
#include "net/samples/gui_helper.h"

namespace net {

class WebSocketSample final : public SampleScreen {
 public:
  void OnDestroy() override { _socket.reset(); }  // disconnects

 private:
  void DrawContent() override;
  void OpenSocket();
  void OnSocketError(const std::exception_ptr& error);

  std::string _address = SampleAddresses::WebSocket;
  std::string _messageToSend = "Is anybody there?";
  std::string _logText;
  std::shared_ptr<WebSocket> _socket;
  engine::Vec2 _scrollPosition;
};

}  // namespace net
