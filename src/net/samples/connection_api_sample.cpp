/*
 * Drives a hub connection by hand: each button sends a small record of a kind and a text, and
 * whatever comes back is listed. Start prepares the connection, with its cookie, encoder and
 * handlers, before opening it. From then on DrawContent draws the buttons, which reach the hub
 * through DrawSender and SendKind, while the handlers add to _messages.
 */
#include "net/samples/connection_api_sample.h"

#include <fmt/format.h>

#include "engine/base/preferences.h"
#include "engine/graphics/screen.h"
#include "net/http/cookie_jar.h"
#include "net/http/http_json.h"
#include "net/json/json_mapper.h"

namespace net {
namespace {

using engine::Gui;
using engine::Preferences;

struct KindValueRecord {
  MessageKind kind{};
  std::string value;

  // Pairs the JSON names with the members, so that JsonMapper can convert the record.
  static auto Fields() {
    return FieldList(Field("kind", &KindValueRecord::kind), Field("value", &KindValueRecord::value));
  }
};

}  // namespace

void ConnectionApiSample::Start() {
  // The stored name has to be in the cookie jar before Open, so that the opening request can carry
  // it.
  if (Preferences::Has(CookieKey)) {
    CookieJar::Set(std::make_shared<Cookie>("name", Preferences::GetText(CookieKey)), _hubUri);
  }
  _connection = std::make_unique<HubConnection>(_hubUri);
  _connection->JsonEncoder = std::make_shared<MapperJsonEncoder>();
  _connection->OnNonHubMessage = [this](HubConnection&, const Value& message) {
    // Encode may yield nothing, in which case the fixed text is listed instead.
    _messages.Add("received: " + HttpJson::Encode(message).value_or("a value that JSON cannot express"));
  };
  _connection->OnStateChanged = [this](HubConnection&, HubConnectionState from, HubConnectionState to) {
    _messages.Add(fmt::format("{} -> {}", engine::ToText(from), engine::ToText(to)));
  };
  _connection->Open();
}

void ConnectionApiSample::SendKind(MessageKind kind, const std::string& value) {
  _connection->Send(JsonMapper::ToValue(KindValueRecord{kind, value}));
}

// The value is the one from the current draw, so a click sends what the text field holds at that
// moment.
void ConnectionApiSample::DrawSender(const std::string& caption, MessageKind kind, const std::string& value) {
  if (Gui::Button(caption)) SendKind(kind, value);
}

void ConnectionApiSample::DrawContent() {
  if (!_connection) return;
  Gui::Column([this] {
    DrawSenders();
    Gui::Space(20);
    // Any state but Closed offers Close, so an attempt to connect can be broken off too.
    if (_connection->State() == HubConnectionState::Closed) {
      if (Gui::Button("Open")) _connection->Open();
    } else if (Gui::Button("Close")) {
      _connection->Close();
    }
    Gui::Space(20);
    Gui::Label("Messages");
    GuiHelper::DrawIndented([this] { _messages.Draw(static_cast<float>(engine::Screen::Size().x - 20), 0); });
  });
}

void ConnectionApiSample::DrawSenders() {
  using enum MessageKind;
  Gui::Label("To many");
  Gui::Row([this] {
    // Five buttons share this field: it is a message for the first two, then a group name, and for
    // the last one the new user name.
    Gui::TextField(_broadcastInput, {.minWidth = 100});
    DrawSender("To all", ToAll, _broadcastInput);
    DrawSender("To others", ToOthers, _broadcastInput);
    DrawSender("Join a group", JoinGroup, _broadcastInput);
    DrawSender("Leave a group", LeaveGroup, _broadcastInput);
    DrawSender("Change my name", Rename, _broadcastInput);
  });
  Gui::Label("To me");
  Gui::Row([this] {
    Gui::TextField(_selfInput, {.minWidth = 100});
    DrawSender("To me", ToMe, _selfInput);
  });
  Gui::Label("To somebody or to a group");
  Gui::Row([this] {
    // The receiver goes before the message, the reverse of the order on screen: the message "hi"
    // for "lamp" is sent as "lamp|hi". It is called after both fields are drawn, so it includes
    // their latest edits.
    const auto pair = [this] { return fmt::format("{}|{}", _pairInputB, _pairInputA); };
    Gui::Label("Message");
    Gui::TextField(_pairInputA, {.minWidth = 100});
    Gui::Label("for");
    Gui::TextField(_pairInputB, {.minWidth = 100});
    DrawSender("To one", ToOne, pair());
    DrawSender("To the group", ToGroup, pair());
  });
}

}  // namespace net
