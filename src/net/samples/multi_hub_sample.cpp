/*
 * Opens one connection with a ListedHub for each room, and draws a pane per hub with the calls
 * that the server made on it. The constructor of ListedHub registers the handlers, Connect creates
 * the hubs and the connection, and each hub knocks once connected. A login runs Connect again,
 * which replaces the connection, the hubs and their logs.
 */
#include "net/samples/multi_hub_sample.h"

#include <fmt/format.h>

#include "engine/base/log.h"
#include "engine/graphics/screen.h"
#include "net/samples/server/hub_names.h"

namespace net {

using engine::Gui;
using engine::Log;

ListedHub::ListedHub(std::string name, std::string title) : HubProxy(std::move(name)), _title(std::move(title)) {
  On(HubNames::Moved, [this](HubProxy&, const MethodCallMessage& call) {
    // The third argument holds the details of the move; without it the call is ignored.
    if (call.Arguments.size() <= 2) return;
    const ValueMap& way = call.Arguments[2].As<ValueMap>();
    _messages.Add(fmt::format("{} moved the {} from {} to {}, {}", call.Arguments[0].ToText(),
                              call.Arguments[1].ToText(), way.At("from").ToText(), way.At("to").ToText(),
                              way.At("reason").ToText()));
  });
  // Registers a call with two arguments: "Mole" and "door" with the words "left through the" give
  // "Mole left through the door". The handler keeps only the pointer to the words, so they must be
  // literals.
  const auto addPair = [this](const char* method, const char* words) {
    On(method, [this, words](HubProxy&, const MethodCallMessage& call) {
      _messages.Add(fmt::format("{} {} {}", call.Arguments.at(0).ToText(), words, call.Arguments.at(1).ToText()));
    });
  };
  addPair(HubNames::Entered, "came in through the");
  addPair(HubNames::Left, "left through the");
  addPair(HubNames::Said, "said:");
}

void ListedHub::CallServerMethod() {
  Call(
      HubNames::Knock, {},
      [](HubProxy& hub, const ClientMessage&, const ResultMessage&) { Log::Message("{} has opened", hub.Name); },
      [](HubProxy& hub, const ClientMessage&, const FailureMessage& failure) {
        Log::Warning("{}: {}", hub.Name, failure.ErrorMessage);
      });
}

void ListedHub::Draw() {
  Gui::Label(_title);
  GuiHelper::DrawIndented([this] { _messages.Draw(static_cast<float>(engine::Screen::Size().x - 20), 100); });
}

void MultiHubSample::Connect() {
  HubList hubs;
  for (const auto& [name, title] : HubNames::Rooms) hubs.push_back(std::make_shared<ListedHub>(name, title));
  _connection = std::make_unique<HubConnection>(_hubUri, std::move(hubs));
  // With just one field filled in, the connection opens without a login and the form stays.
  if (!_userName.empty() && !_password.empty()) {
    _connection->AuthProvider = std::make_shared<HeaderAuthenticator>(_userName, _password);
  }
  for (const auto& hub : _connection->Hubs()) {
    _connection->OnConnected.Add([&hub](HubConnection&) { static_cast<ListedHub&>(*hub).CallServerMethod(); });
  }
  _connection->Open();
}

void MultiHubSample::DrawContent() {
  if (!_connection) return;
  Gui::ScrollView(_scrollPosition, {}, [this] {
    if (!_connection->AuthProvider) DrawLogin();
    // Read after DrawLogin, whose button may have replaced the connection. The copy keeps these
    // hubs alive while they are drawn.
    for (const auto& hub : HubList(_connection->Hubs())) static_cast<ListedHub&>(*hub).Draw();
  });
}

void MultiHubSample::DrawLogin() {
  Gui::Row([this] {
    Gui::Label("Name", {.minWidth = 100});
    Gui::TextField(_userName, {.minWidth = 100});
  });
  Gui::Row([this] {
    Gui::Label("Password", {.minWidth = 100});
    Gui::PasswordField(_password, {.minWidth = 100});
  });
  if (Gui::Button("Log in", {.isMain = true})) Connect();  // closes the old connection
}

}  // namespace net
