/*
 * Carries one namespace's events in both directions. An emitted event becomes a packet that goes
 * straight to the connection if the socket is open, and otherwise waits until OnAdmitted passes it
 * on. A received packet enters through OnPacket, which runs the matching handlers and then the
 * callback of an acknowledgement. The connection is held weakly, so methods lock it and give up
 * when it is gone. Handlers may release the socket or change its state, so code that calls them
 * first takes a reference to itself.
 */
#include "net/event_socket/event_socket.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/unicode.h"
#include "net/event_socket/event_connection.h"
#include "net/http/http_json.h"
#include "net/io/settings.h"

namespace net {
namespace {

constexpr const char* Division = "EventSocket";

bool IsReservedEventName(std::string_view event) {
  return std::ranges::any_of(ReservedEvents,
                             [&](std::string_view name) { return engine::EqualsIgnoringCase(name, event); });
}

// A number without an enumerator is kept, so 42 stays 42. ServerError replaces only a value that
// ToInt32 rejects with an engine::Error.
EventSocketErrorCode ToErrorCode(const Value& code) {
  try {
    return static_cast<EventSocketErrorCode>(code.ToInt32());
  } catch (const engine::Error&) {
    return EventSocketErrorCode::ServerError;
  }
}

}  // namespace

EventSocket::EventSocket(const std::shared_ptr<EventConnection>& connection, std::string_view name)
    : Namespace(name), _connection(connection) {}

SocketManager* EventSocket::Manager() const {
  const auto connection = _connection.lock();
  return connection ? connection->Manager() : nullptr;
}

// Handlers

int EventSocket::On(std::string_view event, EventSocketCallback callback) {
  return OnWithDecodeFlag(event, std::move(callback), AutoDecodePayload);
}

int EventSocket::OnEventType(SocketPacketType type, EventSocketCallback callback) {
  return On(NameOf(type), std::move(callback));
}

int EventSocket::OnWithDecodeFlag(std::string_view event, EventSocketCallback callback, bool decodesArguments) {
  // Ids count up and are not reused, so the map's order is the order of adding, and an outdated id
  // cannot remove a newer handler.
  _handlers[++_lastHandler] = {std::string(event), std::move(callback), decodesArguments};
  return _lastHandler;
}

void EventSocket::Off(int handler) { _handlers.erase(handler); }

void EventSocket::EmitEvent(std::string_view event, const ValueList& arguments, const SocketPacket& packet) {
  const auto self = shared_from_this();
  const auto connection = _connection.lock();
  // Only ids are collected, because handlers may add or remove others meanwhile. One added during
  // the loop waits for the next event.
  std::vector<int> called;
  for (const auto& [number, handler] : _handlers) {
    if (handler.event == event) called.push_back(number);
  }
  for (const int number : called) {
    if (!connection || !connection->Manager()) return;
    const auto handler = _handlers.find(number);
    if (handler == _handlers.end()) continue;  // removed by a previous one
    // The copy keeps the function alive if the handler removes itself with Off, which erases the
    // stored one.
    const EventSocketCallback callback = handler->second.callback;
    try {
      callback(*this, packet, arguments);
    } catch (...) {
      HttpSettings::GetLogger()->Exception(Division, fmt::format("a handler of \"{}\" failed", event),
                                           std::current_exception());
      // A handler that fails on an EventSocketError is only logged. Raising another error for it
      // could call the same handler without end.
      const bool isAboutError = !arguments.empty() && arguments.front().If<EventSocketError>();
      if (!isAboutError) RaiseError(EventSocketErrorCode::CallbackError, engine::Describe(std::current_exception()));
    }
  }
}

void EventSocket::RaiseError(EventSocketErrorCode code, const std::string& message) {
  EmitEvent("error", {EventSocketError(code, message)});
}

// Sending

bool EventSocket::Emit(std::string_view event, CallArguments arguments) {
  return EmitWithAck(event, nullptr, std::move(arguments));
}

bool EventSocket::EmitWithAck(std::string_view event, EventSocketCallback onAcknowledged, CallArguments arguments) {
  if (IsReservedEventName(event)) throw engine::ArgumentError(fmt::format("the event name \"{}\" is reserved", event));
  const auto connection = _connection.lock();
  if (!connection || _isGone) return false;

  SocketPacket packet{.SocketType = SocketPacketType::Event, .Namespace = Namespace};
  ValueList list = {event};
  for (Value& argument : arguments) {
    if (Bytes* bytes = argument.If<Bytes>()) {
      packet.SocketType = SocketPacketType::BinaryEvent;
      // The number is taken before the attachment is added, so it is the index of these bytes.
      // Emit("join", {"ada", picture}) gives the list ["join","ada",{"_placeholder":true,"num":0}]
      // and one attachment.
      list.push_back(ValueMap{{"_placeholder", true}, {"num", packet.Attachments.size()}});
      packet.Attachments.push_back(std::move(*bytes));
    } else {
      list.push_back(std::move(argument));
    }
  }
  std::optional<std::string> payload;
  try {
    payload = connection->Options.Encoder->Encode(list);
  } catch (...) {
    const std::string reason = engine::Describe(std::current_exception());
    RaiseError(EventSocketErrorCode::InternalError, fmt::format("\"{}\" cannot be encoded: {}", event, reason));
    return false;
  }
  if (!payload) throw engine::ArgumentError(fmt::format("an argument of \"{}\" cannot be encoded", event));
  packet.Payload = std::move(*payload);
  if (onAcknowledged) {
    // Encoding has succeeded by now, so a failed event leaves no callback behind. The callback is
    // stored before sending, so that it is in place when the answer comes.
    packet.AckId = connection->NextAckId();
    _acknowledgements[packet.AckId] = std::move(onAcknowledged);
  }
  if (IsOpen()) {
    connection->SendPacket(std::move(packet));
  } else {
    _waiting.push_back(std::move(packet));
  }
  return true;
}

// Receiving

void EventSocket::OnPacket(const SocketPacket& packet) {
  const auto self = shared_from_this();
  switch (packet.SocketType) {
    case SocketPacketType::Error:
      return OnServerError(packet);
    case SocketPacketType::Disconnect:
      if (const auto connection = _connection.lock()) connection->RemoveSocket(*this);
      return;
    case SocketPacketType::Connect:
      // Comes before Dispatch, so that handlers of "connect" find the id set, and the events they
      // emit follow those that were waiting.
      OnAdmitted();
      [[fallthrough]];
    default:
      Dispatch(packet);
  }
  OnAcknowledged(packet);
}

void EventSocket::OnAdmitted() {
  const auto connection = _connection.lock();
  if (!connection) return;
  // With session "abc", the root socket gets the id "abc" and "/chat" gets "/chat#abc".
  _id = (Namespace != RootNamespace ? Namespace + "#" : "") + connection->SessionId();
  _isAdmitted = true;
  for (SocketPacket& packet : std::exchange(_waiting, {})) connection->SendPacket(std::move(packet));
}

// A payload {"code":7,"message":"full"} raises "error" with code 7 and the text "full". JSON
// without a code becomes a ServerError with the whole payload as its message. A payload that is
// not JSON is dispatched like an ordinary packet.
void EventSocket::OnServerError(const SocketPacket& packet) {
  bool isJson = false;
  const Value content = HttpJson::TryDecode(packet.Payload, isJson);
  if (!isJson) return Dispatch(packet);
  const ValueMap* map = content.If<ValueMap>();
  const Value* code = map ? map->Find("code") : nullptr;
  if (!code) return EmitEvent("error", {EventSocketError(EventSocketErrorCode::ServerError, packet.Payload)}, packet);
  const Value* message = map->Find("message");
  EmitEvent("error", {EventSocketError(ToErrorCode(*code), message ? message->ToText() : "")}, packet);
}

// Calls the handlers of the event first, then those for all packets of its kind.
void EventSocket::Dispatch(const SocketPacket& packet) {
  const std::string event = packet.DecodeEventName();
  const std::string_view kind = packet.Kind();
  const bool isDecoded = std::ranges::any_of(_handlers, [&](const auto& entry) {
    return entry.second.decodesArguments && (entry.second.event == event || entry.second.event == kind);
  });
  const ValueList arguments = isDecoded ? DecodeArgs(packet) : ValueList();
  if (!event.empty()) EmitEvent(event, arguments, packet);
  if (!kind.empty()) EmitEvent(kind, arguments, packet);
}

ValueList EventSocket::DecodeArgs(const SocketPacket& packet) const {
  const auto connection = _connection.lock();
  if (!connection || packet.Payload.empty()) return {};
  ValueList arguments = connection->Options.Encoder->Decode(packet.Payload).value_or(ValueList());
  // An event's list begins with its name, so ["say","hi"] becomes ["hi"].
  if (packet.IsEvent() && !arguments.empty()) arguments.erase(arguments.begin());
  return arguments;
}

void EventSocket::OnAcknowledged(const SocketPacket& packet) {
  if (packet.SocketType != SocketPacketType::Ack && packet.SocketType != SocketPacketType::BinaryAck) return;
  // The entry is taken out before the call, so a repeated acknowledgement finds nothing, and the
  // callback may disconnect the socket without destroying itself.
  const auto callback = _acknowledgements.extract(packet.AckId);
  if (!callback) return;
  try {
    callback.mapped()(*this, packet, AutoDecodePayload ? DecodeArgs(packet) : ValueList());
  } catch (...) {
    HttpSettings::GetLogger()->Exception(Division, "a handler of an acknowledgement failed", std::current_exception());
  }
}

// Beginning and end

// When a connection ends, the handlers of one socket may run before the next one has ended.
bool EventSocket::IsOpen() const {
  const auto connection = _connection.lock();
  return _isAdmitted && connection && connection->Handshake();
}

void EventSocket::Open() {
  const auto connection = _connection.lock();
  if (!connection || _isGone || !std::exchange(_isAway, false)) return;
  if (connection->Handshake()) connection->Join(*this);  // otherwise with the next connection
}

void EventSocket::Disconnect(bool isForGood) {
  const auto connection = _connection.lock();
  if (!connection || _isGone) return;
  if (IsOpen()) connection->SendPacket({.SocketType = SocketPacketType::Disconnect, .Namespace = Namespace});
  if (isForGood) return connection->RemoveSocket(*this);
  // Set before End, whose "disconnect" handlers may call Open. If it were set afterwards, that
  // Open would do nothing and the socket would stay away.
  _isAway = true;
  End(false);
}

void EventSocket::End(bool isForGood) {
  const auto self = shared_from_this();
  if (isForGood) _waiting.clear();
  // Forgets the callbacks of events already sent, without calling them. With event 5 sent and
  // event 7 waiting, 5 is dropped and 7 is kept. When ending for good, _waiting is already empty,
  // so none remain.
  std::erase_if(_acknowledgements, [this](const auto& entry) {
    return std::ranges::find(_waiting, entry.first, &SocketPacket::AckId) == _waiting.end();
  });
  _isGone |= isForGood;  // a handler of another socket may have closed this one first
  // The exchange raises "disconnect" once per admission, even if a handler ends the socket again.
  if (std::exchange(_isAdmitted, false)) {
    EmitEvent("disconnect", {}, {.SocketType = SocketPacketType::Disconnect, .Namespace = Namespace});
  }
  // Cleared last, so that the handlers still receive "disconnect".
  if (isForGood) _handlers.clear();
}

}  // namespace net
