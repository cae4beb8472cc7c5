/*
 * Plays the server of an event protocol over long polling and web sockets, with answers that a
 * test can replace and a log it can inspect. Serve sorts requests by NameOf and answers them;
 * ServeSocket takes over for a web socket. Outgoing packets wait in _waiting until SendWaiting
 * finds a socket or a pending poll. Tests and connections share this state under _lock, which must
 * already be held when AdmitNow, Greet, SendWaiting, OnBody or OnPacket is called.
 */
#include "net/testing/test_event_server.h"

#include <algorithm>
#include <utility>

namespace net {
namespace {

std::string Item(char kind, const std::string& data) {
  std::string item(1, kind);
  // The length is written as digits with the values 0 to 9, not as characters: 12 bytes of text
  // give 0, 1, 2, 0xff and then the data.
  for (const char digit : std::to_string(data.size())) item += static_cast<char>(digit - '0');
  return item + '\xff' + data;
}

// Counts UTF-16 units: one for each character, two for those beyond U+FFFF.
std::string ItemInDigits(const std::string& text) {
  int units = 0;
  for (const char c : text) {
    const auto byte = static_cast<unsigned char>(c);
    // Continuation bytes add nothing. A lead byte from 0xF0 on starts a character of four bytes,
    // which adds 1 here and 1 below.
    units += (byte & 0xC0) != 0x80;
    units += byte >= 0xF0;
  }
  return std::to_string(units) + ":" + text;
}

// For packets such as "42/chat,17[1]".
std::string NamespaceOf(const std::string& packet) {
  // In "42/chat,17[1]" the comma is at 7, which gives "/chat". Without a comma, as in "40/chat",
  // the rest of the packet is taken.
  return packet.size() > 2 && packet[2] == '/' ? packet.substr(2, packet.find(',') - 2) : "/";
}

std::string NameOf(const TestRequest& request) {
  // Tested first, since a web socket request may carry a session id as well. The names returned
  // here are also the keys for Set and Last.
  if (!request.Header("Upgrade").empty()) return "socket";
  if (request.Method == "POST") return "post";
  return request.Target.find("&sid=") == std::string::npos ? "handshake" : "poll";
}

// When the client made this request, and its number, as the clock may stand still; not for web sockets.
std::pair<std::int64_t, int> TimeOf(const TestRequest& request) {
  const std::string time = request.Target.substr(request.Target.find("&t=") + 3);  // "1767268800000-12"
  // stoll stops at the dash. Pairs compare by time first, so at equal times number 11 is earlier
  // than 12. The target must contain "&t=".
  return {std::stoll(time), std::stoi(time.substr(time.find('-') + 1))};
}

}  // namespace

TestEventServer::TestEventServer() : _server([this](TestConnection& client) { Serve(client); }) {}

void TestEventServer::Set(const std::string& request, std::optional<std::string> answer) {
  const std::lock_guard guard(_lock);
  // Erased first because emplace does not overwrite. Without a new answer, the request gets normal
  // treatment again.
  _answers.erase(request);
  if (answer) _answers.emplace(request, std::move(*answer));
}

void TestEventServer::Push(const std::string& packet, const std::vector<std::string>& attachments) {
  const std::lock_guard guard(_lock);
  _waiting.push_back({packet, attachments});
  SendWaiting();
}

void TestEventServer::Admit(const std::string& name) {
  const std::lock_guard guard(_lock);
  AdmitNow(name);
  SendWaiting();
}

void TestEventServer::AdmitNow(const std::string& name) {
  _admitted.insert(name);
  _waiting.push_back({name == "/" ? "40" : "40" + name, {}});
}

void TestEventServer::HangUp() {
  const std::lock_guard guard(_lock);
  if (_socketClient) _socketClient->HangUp();
  if (_poll) _poll->HangUp();
  // A session without a socket counts as lost: its polls and posts get a 400 until the next
  // handshake.
  _hasForgotten |= !_socket;
}

std::vector<std::string> TestEventServer::Log() const {
  const std::lock_guard guard(_lock);
  return _log;
}

int TestEventServer::Count(const std::string& entry) const {
  const std::lock_guard guard(_lock);
  return static_cast<int>(std::ranges::count(_log, entry));
}

TestRequest TestEventServer::Last(const std::string& request) const {
  const std::lock_guard guard(_lock);
  // Throws if no such request has come yet.
  return _requests.at(request);
}

void TestEventServer::SendWaiting() {
  if (_waiting.empty() || (!_socket && !_poll)) return;
  std::string body;
  // One attachment in the batch is enough to put the whole body into the binary form, as a body
  // cannot mix the two.
  const bool hasAttachments =
      std::ranges::any_of(_waiting, [](const Packet& packet) { return !packet.attachments.empty(); });
  // The queue is emptied before anything is sent, so no packet goes out twice.
  for (const Packet& packet : std::exchange(_waiting, {})) {
    if (_socket) _socket->Send({.Payload = packet.text});
    body += WritesLengthsInDigits && !hasAttachments ? ItemInDigits(packet.text) : Item(0, packet.text);
    for (const std::string& attachment : packet.attachments) {
      if (_socket) _socket->Send({.Opcode = TestFrame::Binary, .Payload = '\4' + attachment});
      body += Item(1, '\4' + attachment);
    }
  }
  // A poll takes one answer only, so it is forgotten here and later packets wait for the next one.
  // With a socket the body goes unused.
  if (!_socket) std::exchange(_poll, nullptr)->Send(Answer(200, body));
}

void TestEventServer::Serve(TestConnection& client) {
  while (const auto request = client.ReadRequest()) {
    const std::string name = NameOf(*request);
    std::unique_lock guard(_lock);
    if (name == "handshake" || name == "socket") _log.push_back(name);
    _requests[name] = *request;
    if (const auto set = _answers.find(name); set != _answers.end()) {
      // Copied because Set may erase the original once the lock is released. Waiting with the lock
      // held would block the test and the other connections.
      const std::string answer = set->second;
      guard.unlock();
      if (answer == Silence) client.WaitForEnd();
      if (answer == Silence || answer.empty()) break;
      client.Send(answer);
    } else if (name == "handshake") {
      // A handshake starts a new session and is itself the first poll, so the packets from Greet
      // become its answer.
      _hasForgotten = false;
      _socket = nullptr;
      _poll = &client;
      Greet();
    } else if (name != "socket" && (_hasForgotten || TimeOf(*request) < TimeOf(_requests["handshake"]))) {
      client.Send(Answer(400, "unknown session"));  // a late request of the last session must not affect this one
    } else if (name == "poll") {
      _poll = &client;
      // While the client changes to a web socket, a poll is answered at once, so that none is left
      // hanging.
      if (_isChanging) _waiting.push_back({"6", {}});
      SendWaiting();
    } else if (name == "post" && request->Body.size() > 1'000'000) {
      client.Send(Answer(413, "too much"));
    } else if (name == "post") {
      client.Send(Answer(200, "ok"));
      // Replies to these packets go out through the socket or the pending poll, not through this
      // request, which already has its answer.
      OnBody(request->Body);
    } else {
      // ServeSocket takes the lock itself and would otherwise block forever.
      guard.unlock();
      ServeSocket(client, *request);
      break;
    }
  }
  const std::lock_guard guard(_lock);
  // The connection is about to end, so no pointer to it may stay behind; a newer poll is left
  // alone.
  if (_poll == &client) _poll = nullptr;
}

void TestEventServer::Greet() {
  // Replaces the queue, so packets left from the last session are lost.
  _waiting = {{"0" + Handshake, {}}};
  _admitted.clear();
  AdmitNow("/");
  SendWaiting();
}

void TestEventServer::ServeSocket(TestConnection& client, const TestRequest& request) {
  TestWebSocket socket(client, request);
  // With a session id the socket joins a session that is still polling, so it is not used for
  // packets until the client sends "5".
  const bool isProbe = request.Target.find("&sid=") != std::string::npos;
  {
    const std::lock_guard guard(_lock);
    _socketClient = &client;
    if (!isProbe) {
      _socket = &socket;
      Greet();
    }
  }
  while (const auto frame = socket.Read()) {
    const std::lock_guard guard(_lock);
    if (frame->Opcode == TestFrame::Close) {
      socket.Send({.Opcode = TestFrame::Close, .Payload = frame->Payload});
      break;
    }
    if (frame->Opcode == TestFrame::Binary) {
      // Attachments follow their packet, so they are added to its log entry without their first
      // byte.
      _log.back() += "<" + frame->Payload.substr(1) + ">";
    } else if (frame->Payload == "2probe") {
      socket.Send({.Payload = "3probe"});
      _isChanging = true;
      // Releases the pending poll, so that the client can stop polling and complete the change.
      _waiting.push_back({"6", {}});
      SendWaiting();
    } else {
      if (frame->Payload == "5") {
        // From here on packets use the socket; those queued during the change leave with the
        // SendWaiting at the end of OnPacket.
        _socket = &socket;
        _isChanging = false;
      }
      OnPacket(frame->Payload);
    }
  }
  const std::lock_guard guard(_lock);
  _isChanging = false;
  // A later handshake or socket may have replaced this one, and its session must stay untouched.
  if (_socket == &socket) _socket = nullptr;
  if (_socketClient == &client) _socketClient = nullptr;
}

void TestEventServer::OnBody(const std::string& body) {
  for (std::size_t at = 0; at < body.size();) {
    const bool isText = body[at++] == 0;
    // Reverses Item: the digits 1 and 2 before 0xff make a length of 12, and the loop goes on
    // right after the data.
    std::size_t length = 0;
    while (body[at] != '\xff') length = length * 10 + static_cast<std::size_t>(body[at++]);
    const std::string data = body.substr(at + 1, length);
    at += 1 + length;
    isText ? OnPacket(data) : void(_log.back() += "<" + data.substr(1) + ">");
  }
}

void TestEventServer::OnPacket(const std::string& text) {
  const std::string name = NamespaceOf(text);
  // Messages other than "40" need an admitted namespace; they are logged as dropped and get no
  // reply.
  const bool isDropped = text.starts_with('4') && !text.starts_with("40") && !_admitted.contains(name);
  _log.push_back((isDropped ? "dropped " : "") + text);
  if (isDropped) return;
  if (text == "2" && AnswersPings) _waiting.push_back({"3", {}});
  // With IsAdmittingLate, the request is only logged, and the test admits the namespace through
  // Admit.
  if (text.starts_with("40") && !IsAdmittingLate && _admitted.contains("/")) AdmitNow(name);
  if (text.starts_with("41")) _admitted.erase(name);
  // An event with an id, in any namespace: 42/chat,17["name",1] is answered with 43/chat,17[1].
  const std::size_t arguments = text.find('[');
  if (text.starts_with("42") && text.find("[\"wait\"") == text.npos && arguments != std::string::npos &&
      isdigit(text[arguments - 1]) && arguments > 2) {
    // Skips the event's name: the example above leaves "1]". Without further arguments there is no
    // comma, so this points at the closing bracket and the answer is "[]".
    const std::size_t first = std::min(text.find(',', arguments), text.size() - 2) + 1;
    _waiting.push_back({"43" + text.substr(2, arguments - 2) + "[" + text.substr(first), {}});
  }
  SendWaiting();
}

}  // namespace net
