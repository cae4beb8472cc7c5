/*
 * Keeps one connection with a single hub and logs what it reports. Start creates the connection,
 * sets its callbacks and only then opens it, so that no early event is missed. The callbacks add
 * lines to the log, which DrawContent shows below buttons that close and reopen the same
 * connection object, callbacks included.
 */
#include "net/samples/single_hub_sample.h"

#include <fmt/format.h>

#include "engine/graphics/screen.h"
#include "net/samples/server/hub_names.h"

namespace net {

using engine::Gui;
using enum HubConnectionState;

void SingleHubSample::Start() {
  _connection = std::make_unique<HubConnection>(_hubUri, std::initializer_list<std::string>{HubNames::Rooms[0].first});
  _connection->OnStateChanged = [this](HubConnection&, HubConnectionState from, HubConnectionState to) {
    _messages.Add(fmt::format("{} -> {}", engine::ToText(from), engine::ToText(to)));
  };
  _connection->OnError = [this](HubConnection&, const std::string& reason) { _messages.Add("failed: " + reason); };
  _connection->OnNonHubMessage = [this](HubConnection&, const Value& message) {
    _messages.Add("received: " + message.ToText());
  };
  // The list of hubs passed to the constructor has one name, so front() is that hub.
  _connection->Hubs().front()->OnMethodCall = [this](HubProxy& hub, const std::string& method,
                                                     const ValueList& arguments) {
    OnMethodCall(hub, method, arguments);
  };
  _connection->Open();
}

void SingleHubSample::OnMethodCall(const HubProxy& hub, const std::string& method, const ValueList& arguments) {
  // The first argument counts only if it is a string, while the second is turned into text
  // whatever its kind. Missing ones become empty, so a short call is still logged.
  const std::string* const text = arguments.empty() ? nullptr : arguments[0].If<std::string>();
  const std::string a = text ? *text : "", b = arguments.size() < 2 ? "" : arguments[1].ToText();
  if (method == HubNames::Entered) {
    _messages.Add(fmt::format("{}: {} came in through the {}", hub.Name, a, b));
  } else if (method == HubNames::Left) {
    _messages.Add(fmt::format("{}: {} left through the {}", hub.Name, a, b));
  } else if (method == HubNames::Said) {
    _messages.Add(fmt::format("{}: {} said: {}", hub.Name, a, b));
  } else {
    _messages.Add(fmt::format("{}: the server called {}", hub.Name, method));
  }
}

void SingleHubSample::DrawContent() {
  if (!_connection) return;
  // Read once, so that all three buttons judge by the same state.
  const bool isConnected = _connection->State() == Connected;
  Gui::Row([&] {
    // The button must stand on the left of &&: with the state first, it would not be drawn at all
    // while connected.
    if (Gui::Button("Connect") && !isConnected) _connection->Open();
    if (Gui::Button("Disconnect") && isConnected) {
      _connection->Close();
      // Comes after Close, so lines that are logged during that call are removed too.
      _messages.Clear();
    }
    if (Gui::Button("Knock", {.isMain = true}) && isConnected) _connection->Hubs().front()->Call(HubNames::Knock);
  });
  Gui::Space(20);
  Gui::Label("Messages");
  GuiHelper::DrawIndented([this] { _messages.Draw(static_cast<float>(engine::Screen::Size().x - 20), 0); });
}

}  // namespace net
