/*
 * Plays a shared game over an event socket: the server sends pictures, and the player sends key
 * presses and chat. Start opens the connection, OnConnected sends the remembered name or asks for
 * one, and the server's Joined event then unlocks the pictures. DrawContent picks the screen by
 * _state, which the event handlers change. Reload makes Restart go through all this again with a
 * new manager.
 */
#include "net/samples/remote_play_sample.h"

#include <fmt/format.h>

#include <array>

#include "engine/base/preferences.h"
#include "engine/graphics/screen.h"
#include "net/samples/server/chat_names.h"

namespace net {
namespace {

using engine::Gui;
using engine::Preferences;

constexpr std::array<const char*, 8> Controls = {"left", "right", "up", "down", "a", "b", "select", "start"};

std::string MessageText(const std::string& user, const std::string& text) { return fmt::format("{}: {}", user, text); }

}  // namespace

void RemotePlaySample::Start() {
  _state = State::Connecting;
  // Without AutoConnect nothing connects before Open, so the handlers are in place when the first
  // event arrives.
  _manager = std::make_unique<SocketManager>(Uri(SampleAddresses::RemotePlay), SocketOptions{.AutoConnect = false});
  Subscribe(*_manager->GetRootSocket());
  _manager->Open();
}

void RemotePlaySample::Subscribe(EventSocket& socket) {
  const auto on = [&](const char* event, std::function<void(const ValueList& arguments)> handler) {
    // Copies the handler into the subscription, since the parameter ends with this call.
    socket.On(event, [handler](EventSocket&, const SocketPacket&, const ValueList& arguments) { handler(arguments); });
  };
  on("connect", [this](const ValueList&) { OnConnected(); });
  on(PlayNames::Joined, [this](const ValueList&) { _state = State::Joined; });
  on(PlayNames::Viewers, [this](const ValueList& arguments) { _connections = arguments.at(0).ToInt32(); });
  on(PlayNames::Join, [this](const ValueList& arguments) {
    // The second argument is optional: "Ada" alone gives "Ada joined".
    const std::string from = arguments.size() < 2 ? "" : " from " + arguments[1].ToText();
    AddMessage(fmt::format("{} joined{}", arguments.at(0).ToText(), from));
  });
  // The control comes first and the player second: "right", "Ada" gives "Ada presses right".
  on(PlayNames::Move, [this](const ValueList& arguments) {
    AddMessage(fmt::format("{} presses {}", arguments.at(1).ToText(), arguments.at(0).ToText()));
  });
  on(PlayNames::Chat, [this](const ValueList& arguments) {
    // Two arguments are a text and its author; a single one is a text without an author, or an
    // empty line if it is not a string.
    if (arguments.size() > 1) return AddMessage(MessageText(arguments[1].ToText(), arguments[0].ToText()));
    const std::string* const text = arguments.at(0).If<std::string>();
    AddMessage(text ? *text : "");
  });
  on(PlayNames::Reload, [this](const ValueList&) { Restart(); });
  on("error", [this](const ValueList& arguments) { AddMessage("failed: " + arguments.at(0).ToText()); });
  const auto onFrame = [this](EventSocket&, const SocketPacket& packet, const ValueList&) { OnFrame(packet); };
  // Decoding is off because OnFrame reads the raw attachment and ignores the arguments.
  socket.OnWithDecodeFlag(PlayNames::Frame, onFrame, false);
}

void RemotePlaySample::OnConnected() {
  // With a remembered name, the state stays Connecting until the server confirms with Joined.
  if (Preferences::Has(NickKey)) {
    _nick = Preferences::GetText(NickKey, "somebody");
    SetNick();
  } else {
    _state = State::NeedsNick;
  }
  AddMessage("connected");
}

void RemotePlaySample::OnFrame(const SocketPacket& packet) {
  // Frames that arrive before Joined are dropped.
  if (_state != State::Joined) return;
  if (!_frameTexture) {
    _frameTexture = std::make_unique<engine::Texture>(1, 1);
    _frameTexture->SetSharpPixels(true);
  }
  _frameTexture->Decode(packet.Attachments.at(0));
}

void RemotePlaySample::Restart() {
  // Otherwise the last picture of the old game would show again after joining.
  _frameTexture.reset();
  Start();  // closes the old connection
}

// Leaves _state alone: the login form stays until the server's Joined event.
void RemotePlaySample::SetNick() {
  Preferences::Set(NickKey, _nick);
  _manager->GetRootSocket()->Emit(PlayNames::Join, {_nick});
}

void RemotePlaySample::SendChatMessage() {
  if (_messageToSend.empty()) return;
  _manager->GetRootSocket()->Emit(PlayNames::Chat, {_messageToSend});
  // Shown at once, without waiting for the server.
  AddMessage(MessageText(_nick, _messageToSend));
  _messageToSend.clear();
}

void RemotePlaySample::AddMessage(std::string text) {
  _messages.insert(_messages.begin(), std::move(text));
  // Cuts off the oldest, at the end: message 51 pushes out the first one received.
  if (_messages.size() > MaxMessages) _messages.resize(MaxMessages);
}

void RemotePlaySample::DrawContent() {
  if (_state == State::Connecting) {
    Gui::Column([] {
      Gui::FlexibleSpace();
      GuiHelper::DrawCenteredText("Connecting");
      Gui::FlexibleSpace();
    });
  } else if (_state == State::NeedsNick) {
    DrawLoginScreen();
  } else {
    if (_frameTexture) Gui::Picture(*_frameTexture, {.minHeight = 216});
    DrawControls();
    DrawChat();
  }
}

void RemotePlaySample::DrawLoginScreen() {
  Gui::Column([this] {
    Gui::FlexibleSpace();
    GuiHelper::DrawCenteredText("What should the others call you?");
    Gui::TextField(_nick);
    if (Gui::Button("Join", {.isMain = true})) SetNick();
    Gui::FlexibleSpace();
  });
}

void RemotePlaySample::DrawControls() {
  Gui::Row([this] {
    Gui::Label("Press:");
    for (const char* control : Controls) {
      if (Gui::Button(control)) _manager->GetRootSocket()->Emit(PlayNames::Move, {control});
    }
    Gui::Label(fmt::format("Players: {}", _connections));
  });
}

void RemotePlaySample::DrawChat() {
  Gui::Column([this] {
    Gui::ScrollView(_scrollPosition, {}, [this] {
      for (const std::string& message : _messages) {
        Gui::Label(message, {.minWidth = static_cast<float>(engine::Screen::Size().x)});
      }
    });
    Gui::Label("Say something:");
    Gui::Row([this] {
      Gui::TextField(_messageToSend);
      if (Gui::Button("Send", {.maxWidth = 100, .isMain = true})) SendChatMessage();
    });
  });
}

}  // namespace net
