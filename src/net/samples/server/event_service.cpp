#include "net/samples/server/event_service.h"

#include <algorithm>
#include <utility>

#include "net/http/http_json.h"

namespace net {
namespace {

// The body of a polling response is a sequence of these.
std::string Item(char kind, const std::string& data) {
  std::string item(1, kind);
  for (const char digit : std::to_string(data.size())) item += static_cast<char>(digit - '0');
  return item + '\xff' + data;
}

}  // namespace

EventService::Client& EventService::Add() {
  RemoveSilent();
  const std::string id = std::to_string(++_lastId);
  Client& client = _clients.emplace_back(Client{id, ""});
  client.waiting = {{R"(0{"sid":")" + id + R"(","upgrades":[],"pingInterval":25000,"pingTimeout":20000})", ""},
                    {"40", ""}};
  return client;
}

EventService::Client* EventService::Find(const std::string& id) {
  const auto found = std::ranges::find(_clients, id, &Client::id);
  return found == _clients.end() ? nullptr : &*found;
}

void EventService::Remove(const std::string& id) {
  const auto found = std::ranges::find(_clients, id, &Client::id);
  if (found == _clients.end()) return;
  Client gone = std::move(*found);
  _clients.erase(found);
  OnGone(gone);
}

// Polling clients may disconnect between two polls without notice.
void EventService::RemoveSilent() {
  constexpr auto MaxSilence = std::chrono::seconds(45);  // clients ping more often
  std::vector<std::string> silent;
  for (const Client& client : _clients) {
    const bool isListening = client.socket || client.poll;
    if (!isListening && std::chrono::steady_clock::now() - client.lastHeard > MaxSilence) silent.push_back(client.id);
  }
  for (const std::string& id : silent) Remove(id);
}

int EventService::NamedCount() const {
  return static_cast<int>(std::ranges::count_if(_clients, [](const Client& client) { return !client.name.empty(); }));
}

bool EventService::Serve(TestConnection& connection, const TestRequest& request) {
  if (!request.Header("Upgrade").empty()) {
    ServeSocket(connection, request);
    return false;
  }
  const std::lock_guard guard(_lock);
  const std::string id = Between(request.Target, "sid=", "&");
  Client* const client = id.empty() ? &Add() : Find(id);
  if (!client) return connection.Send(Answer(400, "unknown id"));
  client->lastHeard = std::chrono::steady_clock::now();
  if (request.Method == "POST") {
    OnBody(*client, request.Body);
    return connection.Send(Answer(200, "ok"));
  }
  client->poll = &connection;
  SendWaiting(*client);
  return true;
}

// A client that closes its pending poll has left.
void EventService::OnEnd(const TestConnection& connection) {
  const std::lock_guard guard(_lock);
  const auto gone = std::ranges::find(_clients, &connection, &Client::poll);
  if (gone != _clients.end()) Remove(std::string(gone->id));
}

void EventService::ServeSocket(TestConnection& connection, const TestRequest& request) {
  TestWebSocket socket(connection, request);
  std::string id;
  {
    const std::lock_guard guard(_lock);
    Client& client = Add();
    id = client.id;
    client.socket = &socket;
    SendWaiting(client);
  }
  while (const auto frame = socket.Read()) {
    const std::lock_guard guard(_lock);
    if (frame->Opcode == TestFrame::Close) {
      socket.Send({.Opcode = TestFrame::Close, .Payload = frame->Payload});
      break;
    }
    if (frame->Opcode == TestFrame::Ping) socket.Send({.Opcode = TestFrame::Pong, .Payload = frame->Payload});
    Client* const client = Find(id);
    if (client && frame->Opcode == TestFrame::Text) OnPacket(*client, frame->Payload);
  }
  const std::lock_guard guard(_lock);
  if (Client* const client = Find(id)) client->socket = nullptr;
  Remove(id);
}

void EventService::OnBody(Client& client, std::string_view body) {
  const std::string id = client.id;
  while (!body.empty()) {
    const std::size_t mark = std::min(body.find('\xff'), body.size() - 1);
    std::size_t length = 0;
    for (const char digit : body.substr(1, mark - 1)) length = length * 10 + static_cast<std::size_t>(digit & 15);
    if (body[0] == 0) OnPacket(client, std::string(body.substr(mark + 1, length)));
    if (!Find(id)) return;  // the client has disconnected
    body.remove_prefix(std::min(mark + 1 + length, body.size()));
  }
}

void EventService::OnPacket(Client& client, const std::string& text) {
  if (text == "1" || text == "41") return Remove(client.id);
  if (text.starts_with("2")) {
    client.waiting.push_back({"3" + text.substr(1), ""});
    return SendWaiting(client);
  }
  const Value payload = HttpJson::Decode(text.substr(std::min(text.find('['), text.size())));
  const ValueList* const event = payload.If<ValueList>();
  if (!text.starts_with("42") || !event || event->empty()) return;
  OnEvent(client, event->front().ToText(), ValueList(event->begin() + 1, event->end()));
}

void EventService::Emit(Client& client, const std::string& event, const ValueList& arguments,
                        const std::string& attachment) {
  ValueList payload = {event};
  payload.insert(payload.end(), arguments.begin(), arguments.end());
  if (!attachment.empty()) payload.push_back(ValueMap{{"_placeholder", true}, {"num", 0}});
  const std::string text = HttpJson::Encode(payload).value_or("[]");
  client.waiting.push_back({(attachment.empty() ? "42" : "451-") + text, attachment});
  constexpr std::size_t MaxWaiting = 1000;  // in case the client has disconnected without notice
  if (client.waiting.size() > MaxWaiting) client.waiting.clear();
  SendWaiting(client);
}

void EventService::EmitToOthers(const Client* client, const std::string& event, const ValueList& arguments,
                                const std::string& attachment) {
  for (Client& other : _clients) {
    if (&other != client && !other.name.empty()) Emit(other, event, arguments, attachment);
  }
}

void EventService::SendWaiting(Client& client) {
  if (client.waiting.empty() || (!client.socket && !client.poll)) return;
  std::string body;
  for (const auto& [text, attachment] : std::exchange(client.waiting, {})) {
    body += Item(0, text);
    if (!attachment.empty()) body += Item(1, '\4' + attachment);
    if (!client.socket) continue;
    client.socket->Send({.Payload = text});
    if (!attachment.empty()) client.socket->Send({.Opcode = TestFrame::Binary, .Payload = '\4' + attachment});
  }
  if (!client.socket) std::exchange(client.poll, nullptr)->Send(Answer(200, body));
}

}  // namespace net
