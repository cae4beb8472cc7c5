/*
 * Runs a chat room over an event socket. Start registers a handler for each server event and then
 * connects; the handlers write to _chatLog and _typingUsers, which DrawChatScreen shows. In the
 * other direction, the screens call SetUserName, SendChatMessage and UpdateTyping, which emit
 * events. Update ends the user's own typing state after a pause.
 */
#include "net/samples/chat_sample.h"

#include <fmt/format.h>

#include <algorithm>
#include <limits>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "net/samples/server/chat_names.h"

namespace net {
namespace {

using engine::Gui;

// A missing key throws, while a value of another type counts as empty text.
std::string TextOf(const ValueMap& data, const char* key) {
  const std::string* const text = data.At(key).If<std::string>();
  return text ? *text : "";
}

}  // namespace

void ChatSample::Start() {
  // Connecting is left to Open at the end of Start, so that no event can arrive before its handler
  // is registered.
  _manager = std::make_unique<SocketManager>(
      Uri(SampleAddresses::Chat), SocketOptions{.TransportKind = EventTransportKind::WebSocket, .AutoConnect = false});
  const auto socket = _manager->GetRootSocket();
  const auto on = [&](const char* event, std::function<void(const ValueMap& data)> handler) {
    // The handler is captured by copy because the parameter is gone by the time an event arrives.
    // An event without arguments, or whose first one is not a map, throws here.
    socket->On(event, [handler](EventSocket&, const SocketPacket&, const ValueList& arguments) {
      handler(arguments.at(0).As<ValueMap>());
    });
  };
  on(ChatNames::Welcome, [this](const ValueMap& data) {
    // Replaces the log instead of adding to it, so each welcome starts a clean one.
    _chatLog = "Welcome to the lamp room\n";
    AddParticipantsMessage(data);
  });
  on(ChatNames::Message, [this](const ValueMap& data) {
    AddChatMessage(TextOf(data, ChatNames::UserKey), TextOf(data, ChatNames::TextKey));
  });
  on(ChatNames::Joined, [this](const ValueMap& data) {
    _chatLog += fmt::format("{} joined\n", TextOf(data, ChatNames::UserKey));
    AddParticipantsMessage(data);
  });
  on(ChatNames::Left, [this](const ValueMap& data) {
    _chatLog += fmt::format("{} left\n", TextOf(data, ChatNames::UserKey));
    AddParticipantsMessage(data);
  });
  on(ChatNames::Typing, [this](const ValueMap& data) { _typingUsers.push_back(TextOf(data, ChatNames::UserKey)); });
  on(ChatNames::StopTyping, [this](const ValueMap& data) { RemoveChatTyping(TextOf(data, ChatNames::UserKey)); });
  socket->On("error", [](EventSocket&, const SocketPacket&, const ValueList& arguments) {
    engine::Log::Error("chat: {}", arguments.at(0).ToText());
  });
  _manager->Open();
}

void ChatSample::AddParticipantsMessage(const ValueMap& data) {
  const int count = data.At(ChatNames::CountKey).ToInt32();
  _chatLog += count == 1 ? "You are alone here\n" : fmt::format("{} people are here\n", count);
  // Larger than any real height, to bring the newest line into view.
  _scrollPosition.y = std::numeric_limits<float>::max();
}

void ChatSample::AddChatMessage(const std::string& user, const std::string& text) {
  _chatLog += fmt::format("{}: {}\n", user, text);
  _scrollPosition.y = std::numeric_limits<float>::max();
}

// Removes the first match and ignores a user who is not listed.
void ChatSample::RemoveChatTyping(const std::string& user) {
  const auto found = std::ranges::find(_typingUsers, user);
  if (found != _typingUsers.end()) _typingUsers.erase(found);
}

// Switches to the chat screen on the next draw, without waiting for an answer from the server.
void ChatSample::SetUserName() {
  if (_userName.empty()) return;
  _hasName = true;
  _manager->GetRootSocket()->Emit(ChatNames::AddUser, {_userName});
}

void ChatSample::SendChatMessage() {
  if (_messageText.empty()) return;
  _manager->GetRootSocket()->Emit(ChatNames::Message, {_messageText});
  // The user's own message enters the log at once. The text is cleared last because both calls
  // above still need it.
  AddChatMessage(_userName, _messageText);
  _messageText.clear();
}

// Runs on each change but announces typing only at the first. Changes at 0, 300 and 600 ms send
// one Typing event, and StopTyping follows in the first Update from 1300 ms on.
void ChatSample::UpdateTyping() {
  if (!_typing) {
    _typing = true;
    _manager->GetRootSocket()->Emit(ChatNames::Typing);
  }
  _lastTypingTime = engine::Clock::UtcNow();
}

void ChatSample::Update() {
  StopOnEscape();
  if (_typing && engine::Clock::UtcNow() - _lastTypingTime >= TypingTimerLength) {
    _manager->GetRootSocket()->Emit(ChatNames::StopTyping);
    _typing = false;
  }
}

void ChatSample::DrawContent() {
  // There is no manager before Start and after OnDestroy.
  if (!_manager) return;
  Gui::Column([this] { _hasName ? DrawChatScreen() : DrawLoginScreen(); });
}

void ChatSample::DrawLoginScreen() {
  Gui::FlexibleSpace();
  GuiHelper::DrawCenteredText("What is your name?");
  Gui::TextField(_userName);
  if (Gui::Button("Join", {.isMain = true})) SetUserName();
  Gui::FlexibleSpace();
}

void ChatSample::DrawChatScreen() {
  Gui::ScrollView(_scrollPosition, {}, [this] { Gui::Label(_chatLog); });
  Gui::Label(TypingText());
  Gui::Label("Say something:");
  Gui::Row([this] {
    Gui::TextField(_messageText);
    if (Gui::Button("Send", {.maxWidth = 100, .isMain = true})) SendChatMessage();
  });
  // Asked after the widgets are drawn, since it reports on what happened in them.
  if (Gui::HasChanged()) UpdateTyping();
}

// Two users "a" and "b" give "a, b are typing", one gives "a is typing", and nobody gives an empty
// line.
std::string ChatSample::TypingText() const {
  std::string names;
  for (const std::string& user : _typingUsers) names += names.empty() ? user : ", " + user;
  return names.empty() ? "" : names + (_typingUsers.size() == 1 ? " is typing" : " are typing");
}

}  // namespace net
