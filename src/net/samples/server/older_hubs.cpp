#include "net/samples/server/older_hubs.h"

#include <algorithm>
#include <thread>

#include "net/http/http_json.h"
#include "net/samples/server/hub_names.h"

namespace net {
namespace {

// The types of messages outside of hubs, in numerical order.
enum Kind { ToMe, ToAll, JoinGroup, ToOne, LeaveGroup, Rename, ToGroup, ToOthers };

}  // namespace

bool OlderHubs::Serve(TestConnection& connection, const TestRequest& request) {
  const std::string path = request.Target.substr(0, request.Target.find('?'));
  if (path.ends_with("/negotiate")) {
    const std::string base = path.substr(0, path.rfind('/'));
    return connection.Send(
        Answer(200, R"({"Url":")" + base +
                        R"(","ConnectionToken":"1","ConnectionId":"1","DisconnectTimeout":30,)"
                        R"("TryWebSockets":true,"ProtocolVersion":"1.5","TransportConnectTimeout":5})"));
  }
  if (path.ends_with("/start")) return connection.Send(Answer(200, R"({"Response":"started"})"));
  if (path.ends_with("/ping")) return connection.Send(Answer(200, R"({"Response":"pong"})"));
  if (path.ends_with("/abort")) return connection.Send(Answer(200, ""));
  if (request.Header("Upgrade").empty()) return connection.Send(Answer(404, "this server only accepts web sockets"));
  ServeSocket(connection, request);
  return false;
}

void OlderHubs::ServeSocket(TestConnection& connection, const TestRequest& request) {
  TestWebSocket socket(connection, request);
  std::unique_lock guard(_lock);
  Client& client = _clients.emplace_back(Client{&socket});
  struct Leaving {
    OlderHubs& hubs;
    std::unique_lock<std::mutex>& guard;
    Client& client;
    ~Leaving() {
      if (!guard.owns_lock()) guard.lock();
      hubs._clients.remove_if([&](const Client& other) { return &other == &client; });
    }
  } const leaving{*this, guard, client};

  Send(client, {{"C", "0"}, {"S", 1}, {"M", ValueList()}});
  if (request.Target.starts_with("/news")) {
    for (const char* const news : {"The lamps are lit.", "Somebody has left the door open.", "It was the mole."}) {
      Push(client, news);
    }
  }
  while (true) {
    guard.unlock();
    const auto frame = socket.Read();
    guard.lock();
    if (!frame) return;
    if (frame->Opcode == TestFrame::Close) {
      socket.Send({.Opcode = TestFrame::Close, .Payload = frame->Payload});
      return;
    }
    if (frame->Opcode == TestFrame::Ping) socket.Send({.Opcode = TestFrame::Pong, .Payload = frame->Payload});
    if (frame->Opcode != TestFrame::Text) continue;
    const Value message = HttpJson::Decode(frame->Payload);
    const ValueMap& content = message.As<ValueMap>();
    if (content.Has("H")) {
      OnCall(client, content);
    } else {
      OnMessage(client, content.At("kind").ToInt32(), content.At("value").ToText());
    }
  }
}

void OlderHubs::Send(const Client& client, const ValueMap& message) {
  client.socket->Send({.Payload = HttpJson::Encode(message).value_or("{}")});
}

void OlderHubs::Push(const Client& client, const Value& item) {
  Send(client, {{"C", std::to_string(++_lastMessage)}, {"M", ValueList{item}}});
}

void OlderHubs::CallClient(const Client& client, const std::string& hub, const std::string& method,
                           const ValueList& arguments) {
  Push(client, ValueMap{{"H", hub}, {"M", method}, {"A", arguments}});
}

void OlderHubs::OnCall(Client& client, const ValueMap& call) {
  const std::string id = call.At("I").ToText();
  ValueMap state;
  try {
    const Value result = Run(client, call.At("H").ToText(), call.At("M").ToText(), call, state);
    ValueMap answer = {{"I", id}, {"R", result}};
    if (!state.IsEmpty()) answer["S"] = state;
    Send(client, answer);
  } catch (const engine::Error& error) {
    Send(client, {{"I", id}, {"E", error.what()}, {"H", true}});
  }
}

Value OlderHubs::Run(Client& client, const std::string& hub, const std::string& method, const ValueMap& call,
                     ValueMap& changedState) {
  const ValueList& arguments = call.At("A").As<ValueList>();
  const auto callBack = [&](const std::string& ours, const ValueList& with) { CallClient(client, hub, ours, with); };
  if (method == HubNames::Knock) {
    callBack(HubNames::Entered, {"Ada", "door"});
    callBack(HubNames::Said, {"Ada", "it is dark in the " + hub});
    callBack(HubNames::Moved, {"Ada", "lamp", ValueMap{{"from", "shelf"}, {"to", "table"}, {"reason", "to see more"}}});
    callBack(HubNames::Left, {"Ada", "window"});
    return {};
  }
  if (method == "Wake") {
    callBack("greeted", {"good morning"});
    callBack("blinked", {1});
    callBack("blinked", {2});
    callBack("noted", {"a first note"});
    callBack("noted", {"a second note"});
    return {};
  }
  if (method == "Dig") {
    for (int percent = 10; percent <= 100; percent += 10) {
      Push(client, ValueMap{{"I", ""}, {"P", ValueMap{{"I", call.At("I").ToText()}, {"D", percent}}}});
      std::this_thread::sleep_for(_pause);
    }
    return "done: " + arguments.at(0).ToText();
  }
  if (method == "FlipCoin") return "heads";
  if (method == "GetWeather") return "mild, as always down here";
  if (method == "Introduce") return arguments.at(0).As<ValueMap>().At("name");
  if (method == "MoveHouse") changedState["person"] = arguments.at(0);
  if (method == "Light") return arguments.empty() ? "one lamp" : arguments[0].ToText() + " lamps";
  if (method == "GetMotto") return "Leave more light behind than you found.";
  if (method == "Echo") callBack(HubNames::Send, {"the wall", arguments.at(0)});
  if (method == "GetLamp") {
    const Value* const state = call.Find("S");
    return state ? state->As<ValueMap>().At("lamp") : Value();
  }
  if (method == "FailAtOnce") throw engine::Error("there was no lamp");
  if (method == "FailLater") throw engine::Error("the lamp went out");
  if (method == "Refuse") throw engine::Error("not without a lamp");
  return {};
}

void OlderHubs::OnMessage(Client& client, int kind, const std::string& value) {
  // "name|text" for a person or a group.
  const std::string who = value.substr(0, value.find('|')),
                    text = value.substr(std::min(value.find('|') + 1, value.size()));
  const auto note = [&](const std::string& what) { Push(client, ValueMap{{"note", what}}); };
  if (kind == JoinGroup) {
    client.groups.insert(value);
    return note("you are in the group " + value);
  }
  if (kind == LeaveGroup) {
    client.groups.erase(value);
    return note("you have left the group " + value);
  }
  if (kind == Rename) {
    client.name = value;
    return note("you are called " + value);
  }
  for (const Client& other : _clients) {
    const bool isMeant = kind == ToMe       ? &other == &client
                         : kind == ToOthers ? &other != &client
                         : kind == ToOne    ? other.name == who
                         : kind == ToGroup  ? other.groups.contains(who)
                                            : true;
    if (!isMeant) continue;
    Push(other, ValueMap{{"from", client.name}, {"text", kind == ToOne || kind == ToGroup ? text : value}});
  }
}

}  // namespace net
