#include "net/samples/server/message_hub.h"

#include "net/http/http_json.h"
#include "net/io/uri.h"
#include "net/samples/server/hub_names.h"

namespace net {
namespace {

std::string Write(const ValueMap& message) { return HttpJson::Encode(message).value_or("{}") + "\x1e"; }

Value Person(const std::string& name, int age) { return ValueMap{{"name", name}, {"age", age}}; }

std::string CallClient(const char* method, const ValueList& arguments) {
  return Write({{"type", 1}, {"target", method}, {"arguments", arguments}});
}

// Throws if the hub refuses the call.
Value Run(const std::string& method, const ValueList& arguments) {
  if (method == HubNames::Send) return "the hub received " + arguments.at(0).ToText();
  if (method == "Describe") return "a hub for samples";
  if (method == "Add") return arguments.at(0).ToInt32() + arguments.at(1).ToInt32();
  if (method == "MakePerson") return Person(arguments.at(0).ToText(), arguments.at(1).ToInt32());
  if (method == "Numbers") return ValueList(static_cast<std::size_t>(arguments.at(0).ToInt32() & 1023), 7);
  throw engine::Error("the hub refuses to do that");
}

ValueList ListItems(const std::string& method, const ValueList& arguments) {
  constexpr int MaxCount = 1000;
  ValueList items;
  const int count = std::min(arguments.at(0).ToInt32(), MaxCount), first = arguments.at(1).ToInt32();
  for (int i = 0; i < count; ++i) {
    items.push_back(method == "People" ? Person("Number " + std::to_string(first + i), i) : Value(first + i));
  }
  return items;
}

}  // namespace

bool MessageHub::Serve(TestConnection& connection, const TestRequest& request) const {
  if (request.Target.starts_with("/guarded-hub") &&
      Between(request.Target, "access_token=", "&") != Uri::EscapeDataString(Token)) {
    return connection.Send(net::Answer(401, "a token is required"));
  }
  if (request.Header("Upgrade").empty()) return connection.Send(net::Answer(200, Negotiate(request)));

  TestWebSocket socket(connection, request);
  bool hasShakenHands = false;
  while (const auto frame = socket.Read()) {
    if (frame->Opcode == TestFrame::Close) {
      socket.Send({.Opcode = TestFrame::Close, .Payload = frame->Payload});
      break;
    }
    if (frame->Opcode == TestFrame::Ping) socket.Send({.Opcode = TestFrame::Pong, .Payload = frame->Payload});
    if (frame->Opcode != TestFrame::Text && frame->Opcode != TestFrame::Binary) continue;
    std::string answer = "{}\x1e";
    if (std::exchange(hasShakenHands, true)) {
      const Value message = HttpJson::Decode(frame->Payload);
      answer = Answer(message.As<ValueMap>());
    }
    if (!answer.empty()) socket.Send({.Payload = answer});
  }
  return false;
}

std::string MessageHub::Negotiate(const TestRequest& request) {
  if (!request.Target.starts_with("/moved-hub")) {
    return R"({"connectionId":"1","availableTransports":[{"transport":"WebSockets","transferFormats":["Text"]}]})";
  }
  return R"({"url":"/hub","accessToken":"from the old address"})";
}

std::string MessageHub::Answer(const ValueMap& message) {
  const Value* const id = message.Find("invocationId");
  const Value* const method = message.Find("target");
  if (!method) return "";  // a ping, or the cancellation of a stream that has already ended
  const ValueList& arguments = message.At("arguments").As<ValueList>();
  std::string answer;
  ValueMap completion = {{"type", 3}, {"invocationId", id ? *id : Value()}};
  try {
    if (message.At("type").ToInt32() == 4) {
      for (const Value& item : ListItems(method->ToText(), arguments)) {
        answer += Write({{"type", 2}, {"invocationId", *id}, {"item", item}});
      }
    } else {
      completion["result"] = Run(method->ToText(), arguments);
    }
  } catch (const engine::Error& error) {
    completion["error"] = error.what();
  }
  if (*method == Value("Describe")) {
    answer += CallClient(HubNames::Send, {"good evening"}) + CallClient("meet", {Person("Mole", 7)}) +
              CallClient("meetBoth", {Person("Mole", 7), Person("Bat", 3)});
  }
  return id ? answer + Write(completion) : answer;
}

}  // namespace net
