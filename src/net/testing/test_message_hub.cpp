#include "net/testing/test_message_hub.h"

#include <utility>

namespace net {
namespace {

// The items of a JSON list, as written. The text starts after the opening bracket.
std::vector<std::string> ItemsOf(const std::string& text) {
  std::vector<std::string> items;
  std::string item;
  int depth = 0;
  bool isQuoted = false;
  for (std::size_t at = 0; at < text.size(); ++at) {
    const char c = text[at];
    if (c == '"') isQuoted = !isQuoted;
    if (!isQuoted && (c == '[' || c == '{')) ++depth;
    const bool isEnd = !isQuoted && depth == 0 && (c == ',' || c == ']');
    if (isEnd && !item.empty()) items.push_back(std::exchange(item, ""));
    if (isEnd && c == ']') break;
    if (!isQuoted && (c == ']' || c == '}')) --depth;
    if (isEnd) continue;
    item += c;
    if (c == '\\') item += text[++at];
  }
  return items;
}

}  // namespace

TestMessageHub::TestMessageHub() : _server([this](TestConnection& client) { Serve(client); }) {}

void TestMessageHub::Push(const std::string& frame) {
  const std::lock_guard guard(_lock);
  if (_socket) _socket->Send({.Payload = frame});
}

void TestMessageHub::SayGoodbye() {
  const std::lock_guard guard(_lock);
  if (_socket) _socket->SendClose(1000, "done");
}

void TestMessageHub::HangUp() {
  const std::lock_guard guard(_lock);
  if (_client) _client->HangUp();
}

std::vector<std::string> TestMessageHub::Log() const {
  const std::lock_guard guard(_lock);
  return _log;
}

std::vector<TestRequest> TestMessageHub::Requests() const {
  const std::lock_guard guard(_lock);
  return _requests;
}

void TestMessageHub::Serve(TestConnection& client) {
  while (const auto request = client.ReadRequest()) {
    std::string answer = R"({"connectionId":"1","availableTransports":[{"transport":"WebSockets"}]})";
    {
      const std::lock_guard guard(_lock);
      _log.push_back(request->Target);
      _requests.push_back(*request);
      if (request->Method == "POST" && !Negotiations.empty()) {
        answer = Negotiations.front();
        Negotiations.pop_front();
      }
    }
    if (request->Method != "POST") {
      TestWebSocket socket(client, *request);
      {
        const std::lock_guard guard(_lock);
        _client = &client;
        _socket = &socket;
      }
      ServeSocket(socket);
      const std::lock_guard guard(_lock);
      _client = nullptr;
      _socket = nullptr;
      return;
    }
    if (answer.empty()) return;
    client.Send(answer.starts_with("HTTP") ? answer : net::Answer(200, answer));
  }
}

void TestMessageHub::ServeSocket(TestWebSocket& socket) {
  bool isConnected = false;
  while (const auto frame = socket.Read()) {
    const std::lock_guard guard(_lock);
    if (frame->Opcode == TestFrame::Close) {
      _log.push_back("goodbye");
      socket.Send({.Opcode = TestFrame::Close, .Payload = frame->Payload});
      return;
    }
    if (frame->Opcode == TestFrame::Ping) {
      if (AnswersPings) socket.Send({.Opcode = TestFrame::Pong, .Payload = frame->Payload});
      continue;
    }
    const bool isWhole = frame->Opcode == TestFrame::Binary && frame->Payload.ends_with('\x1e');
    _log.push_back(isWhole ? frame->Payload.substr(0, frame->Payload.size() - 1) : "malformed " + frame->Payload);
    if (isConnected) {
      const std::string answer = Answer(frame->Payload);
      if (!answer.empty()) socket.Send({.Payload = answer});
    } else {
      isConnected = true;
      if (Handshake != Silence)
        socket.Send({.Opcode = IsBinary ? TestFrame::Binary : TestFrame::Text, .Payload = Handshake});
    }
  }
}

std::string TestMessageHub::Answer(const std::string& message) const {
  const std::string id = Between(message, R"("invocationId":")", "\"");
  const std::string method = Between(message, R"("target":")", "\"");
  if (id.empty() || method == "Wait") return "";
  const auto complete = [&](const std::string& outcome) {
    return End(R"({"type":3,"invocationId":")" + id + "\"" + outcome + "}");
  };
  if (method == "Fail") return complete(R"(,"error":"refused")");
  if (message.starts_with(R"({"type":5)")) return complete("");
  const std::string start = R"("arguments":[)";
  const std::vector<std::string> arguments = ItemsOf(message.substr(message.find(start) + start.size()));
  if (method == "Echo") return complete(R"(,"result":)" + arguments.at(0));
  std::string items;
  std::string answer;
  for (const std::string& argument : arguments) {
    items += (items.empty() ? "" : ",") + argument;
    answer += End(R"({"type":2,"invocationId":")" + id + R"(","item":)" + argument + "}");
  }
  return message.starts_with(R"({"type":4)") ? answer + complete("") : complete(R"(,"result":[)" + items + "]");
}

}  // namespace net
