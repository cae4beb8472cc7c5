// A game on the server that all viewers play together.
#pragma once

#include "net/event_socket/socket_manager.h"
#include "net/samples/gui_helper.h"

namespace net {

// The handlers on the socket capture this, so the sample owns the manager and drops it in
// OnDestroy.
class RemotePlaySample final : public SampleScreen {
 public:
  static constexpr const char* NickKey = "samples.nickname";
  static constexpr std::size_t MaxMessages = 50;

  void Start() override;
  void Update() override { StopOnEscape(); }
  void OnDestroy() override { _manager.reset(); }  // disconnects

 private:
  // Joined is set only by the server's event, not by sending a name.
  enum class State { Connecting, NeedsNick, Joined };

  void DrawContent() override;
  void DrawLoginScreen();
  void DrawControls();
  void DrawChat();

  void Subscribe(EventSocket& socket);
  void OnConnected();
  void OnFrame(const SocketPacket& packet);
  void Restart();
  void SetNick();
  void SendChatMessage();
  void AddMessage(std::string text);

  std::unique_ptr<SocketManager> _manager;
  State _state = State::Connecting;
  std::string _nick, _messageToSend;
  // The latest count from the server's Viewers event.
  int _connections = 0;
  std::vector<std::string> _messages;  // newest first
  engine::Vec2 _scrollPosition;
  // Null until the first frame after joining, then reused for later frames.
  std::unique_ptr<engine::Texture> _frameTexture;
};

}  // namespace net
