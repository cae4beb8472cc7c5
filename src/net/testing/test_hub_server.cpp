#include "net/testing/test_hub_server.h"

#include <algorithm>

#include "net/testing/test_web_socket.h"

namespace net {
namespace {

constexpr const char* FirstMessage = R"({"C":"first","S":1,"M":[]})";

// "/live/connect?tid=1&transport=webSockets" is "connect webSockets".
std::string NameOf(const TestRequest& request) {
  const std::string path = request.Target.substr(0, request.Target.find('?'));
  const std::string transport = Between(request.Target, "transport=", "&");
  return path.substr(path.rfind('/') + 1) + (transport.empty() ? "" : " " + transport);
}

std::string DecodeForm(const std::string& text) {
  std::string result;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '%') {
      result += static_cast<char>(std::stoi(text.substr(i + 1, 2), nullptr, 16));
      i += 2;
    } else {
      result += text[i] == '+' ? ' ' : text[i];
    }
  }
  return result;
}

}  // namespace

std::string TestHubServer::Negotiation(const std::string& changes) {
  return Answer(200, R"({"Url":"/live","ConnectionToken":"to+k&en","ConnectionId":"id","KeepAliveTimeout":20,)"
                     R"("DisconnectTimeout":30,"ConnectionTimeout":110,"TryWebSockets":true,"ProtocolVersion":"1.5",)"
                     R"("TransportConnectTimeout":5,"LongPollDelay":0)" +
                         (changes.empty() ? "" : "," + changes) + "}");
}

TestHubServer::TestHubServer() : _server([this](TestConnection& client) { Serve(client); }) {}

void TestHubServer::Set(const std::string& request, std::optional<std::string> answer) {
  const std::lock_guard guard(_lock);
  _answers.erase(request);
  if (answer) _answers.emplace(request, std::move(*answer));
}

void TestHubServer::Push(const std::string& message) {
  const std::lock_guard guard(_lock);
  _waiting.push_back(message);
  SendWaiting();
}

void TestHubServer::HangUp() {
  const std::lock_guard guard(_lock);
  if (_channel) _channel->client->HangUp();
}

std::vector<std::string> TestHubServer::Log() const {
  const std::lock_guard guard(_lock);
  return _log;
}

int TestHubServer::Count(const std::string& entry) const {
  const std::lock_guard guard(_lock);
  return static_cast<int>(std::ranges::count(_log, entry));
}

TestRequest TestHubServer::Last(const std::string& request) const {
  const std::lock_guard guard(_lock);
  return _requests.at(request);
}

void TestHubServer::OpenChannel(Channel channel) {
  const std::lock_guard guard(_lock);
  _channel = std::move(channel);
  SendWaiting();
}

void TestHubServer::SendWaiting() {
  while (_channel && !_waiting.empty()) {
    _channel->send(_waiting.front());
    _waiting.pop_front();
    if (_channel->isForOne) _channel.reset();
  }
}

void TestHubServer::Serve(TestConnection& client) {
  while (const auto request = client.ReadRequest()) {
    if (!ServeOne(client, *request)) break;
  }
  const std::lock_guard guard(_lock);
  if (_channel && _channel->client == &client) _channel.reset();
}

bool TestHubServer::ServeOne(TestConnection& client, const TestRequest& request) {
  const std::string name = NameOf(request);
  std::optional<std::string> answer;
  {
    const std::lock_guard guard(_lock);
    if (!name.starts_with("send")) _log.push_back(name);
    if (name.find("connect ") != name.npos) _channel.reset();  // the client no longer listens to the old one
    _requests[name] = request;
    if (const auto set = _answers.find(name); set != _answers.end()) answer = set->second;
  }
  if (answer == Silence) {
    client.WaitForEnd();
    return false;
  }
  if (answer) return !answer->empty() && client.Send(*answer);

  const auto is = [&](std::string_view kind) { return name.starts_with(kind); };
  if (is("negotiate")) return client.Send(Negotiation());
  if (is("start")) return client.Send(Answer(200, R"({"Response":"started"})"));
  if (is("ping")) return client.Send(Answer(200, R"({"Response":"pong"})"));
  if (is("send")) return client.Send(Answer(200, TakeCall(DecodeForm(request.Body.substr(5)))));
  if (is("abort")) return client.Send(Answer(200, ""));
  if (is("poll") || (HoldsReconnections && is("reconnect longPolling"))) {
    OpenChannel({&client, [&client](const std::string& message) { client.Send(Answer(200, message)); }, true});
    return true;
  }
  // Connect and reconnect.
  if (name.ends_with("longPolling")) return client.Send(Answer(200, FirstMessage));
  if (name.ends_with("webSockets")) {
    ServeWebSocket(client, request);
  } else {
    client.Send(EventStreamHead() + "data: initialized\n\ndata: " + FirstMessage + "\n\n");
    OpenChannel({&client, [&client](const std::string& message) { client.Send("data: " + message + "\n\n"); }, false});
    client.WaitForEnd();
  }
  return false;
}

void TestHubServer::ServeWebSocket(TestConnection& client, const TestRequest& request) {
  TestWebSocket socket(client, request);
  const auto send = [&socket](const std::string& message) { socket.Send({.Payload = message}); };
  send(FirstMessage);
  OpenChannel({&client, send, false});
  while (const auto frame = socket.Read()) {
    const std::string answer = frame->Opcode == TestFrame::Text ? TakeCall(frame->Payload) : "";
    const std::lock_guard guard(_lock);
    if (frame->Opcode == TestFrame::Close) socket.Send({.Opcode = TestFrame::Close, .Payload = frame->Payload});
    if (frame->Opcode == TestFrame::Close) break;
    if (!answer.empty()) send(answer);
  }
  const std::lock_guard guard(_lock);
  if (_channel && _channel->client == &client) _channel.reset();  // it refers to the socket
}

// The reply, or an empty string if none is needed. Methods named Fail and Wait do just that.
std::string TestHubServer::TakeCall(const std::string& text) {
  const std::lock_guard guard(_lock);
  _log.push_back("send " + text);
  const std::string id = Between(text, "\"I\":", ",}");
  if (id.empty() || text.find(R"("M":"Wait")") != text.npos) return "";
  if (text.find(R"("M":"Fail")") != text.npos) return R"({"I":")" + id + R"(","E":"refused","H":true})";
  const auto begin = text.find("\"A\":") + 4;
  return R"({"I":")" + id + R"(","R":)" + text.substr(begin, text.find(",\"I\":") - begin) + "}";
}

}  // namespace net
