#include "net/samples/server/chat_room.h"

#include "net/samples/server/chat_names.h"

namespace net {

using namespace ChatNames;

namespace {

constexpr const char* Mole = "Mole";

Value Said(const std::string& user, const std::string& text) { return ValueMap{{UserKey, user}, {TextKey, text}}; }

}  // namespace

Value ChatRoom::About(const std::string& user) const { return ValueMap{{UserKey, user}, {CountKey, NamedCount() + 1}}; }

void ChatRoom::OnEvent(Client& client, const std::string& event, const ValueList& arguments) {
  const std::string text = arguments.empty() ? "" : arguments.front().ToText();
  if (event == AddUser && client.name.empty()) {
    client.name = text;
    Emit(client, Welcome, {About(text)});
    EmitToOthers(&client, Joined, {About(text)});
    Emit(client, Message, {Said(Mole, "Good to see you, " + text + ". It is dark in here.")});
  }
  if (client.name.empty()) return;
  if (event == Typing || event == StopTyping) {
    EmitToOthers(&client, event, {About(client.name)});
    Emit(client, event, {About(Mole)});  // the mole imitates the user
  }
  if (event == Message) {
    EmitToOthers(&client, Message, {Said(client.name, text)});
    Emit(client, Message, {Said(Mole, text.ends_with('?') ? "Who knows?" : "So you say.")});
  }
}

void ChatRoom::OnGone(Client& client) {
  if (!client.name.empty()) EmitToOthers(nullptr, Left, {About(client.name)});
}

}  // namespace net
