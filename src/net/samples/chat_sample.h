// A chat room: who comes and goes, who is typing, and what they say.
#pragma once

#include "engine/base/date_time.h"
#include "net/event_socket/socket_manager.h"
#include "net/samples/gui_helper.h"

namespace net {

class ChatSample final : public SampleScreen {
 public:
  // 700 ms in ticks. Multiplying before dividing keeps the integer division from cutting off a
  // fraction too early.
  static constexpr engine::TimeSpan TypingTimerLength{700 * engine::TimeSpan::TicksPerSecond / 1000};

  void Start() override;
  void Update() override;
  void OnDestroy() override { _manager.reset(); }  // disconnects

 private:
  void DrawContent() override;
  void DrawLoginScreen();
  void DrawChatScreen();

  void SetUserName();
  void SendChatMessage();
  void UpdateTyping();
  void AddParticipantsMessage(const ValueMap& data);
  void AddChatMessage(const std::string& user, const std::string& text);
  void RemoveChatTyping(const std::string& user);
  std::string TypingText() const;

  // Null outside the time between Start and OnDestroy, which DrawContent checks before drawing.
  std::unique_ptr<SocketManager> _manager;
  bool _hasName = false;
  std::string _userName, _messageText, _chatLog;
  engine::Vec2 _scrollPosition;
  // True from the first change until StopTyping is sent; _lastTypingTime has a meaning only
  // meanwhile.
  bool _typing = false;
  engine::DateTime _lastTypingTime;
  // The other users, in the order in which their typing events came in.
  std::vector<std::string> _typingUsers;
};

}  // namespace net
