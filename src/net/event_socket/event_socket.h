// Sends named events to a server and receives events from it. Each socket is a namespace, and all sockets of a
// SocketManager share its connection.
//
//   _chat = manager.GetSocket("/chat");
//   _chat->On("say", [this](auto&, auto&, const ValueList& arguments) { Show(arguments.at(0).ToText()); });
//   _chat->Emit("join", {"ada", picture});   // arguments may be bytes
//
// Some events are raised locally: "connect" and "disconnect" of this socket; "error", with an EventSocketError as its
// argument; and, on the root socket, the others in ReservedEvents.
//
// Handlers may disconnect the socket, and close or destroy its manager. No handler runs after that.
#pragma once

#include <array>
#include <deque>
#include <functional>
#include <map>
#include <memory>

#include "engine/base/enum_names.h"
#include "engine/base/errors.h"
#include "net/event_socket/socket_packet.h"
#include "net/hub/call_arguments.h"
#include "net/hub/types.h"

namespace net {

class EventConnection;

// Events of the connection itself, which cannot be emitted.
constexpr std::array<std::string_view, 10> ReservedEvents = {
    "connect",   "connect_error",     "connect_timeout",  "disconnect",      "error",
    "reconnect", "reconnect_attempt", "reconnect_failed", "reconnect_error", "reconnecting",
};

enum class EventSocketErrorCode {
  InternalError = 4,  // something could not be encoded, sent or decoded
  CallbackError = 5,  // a handler failed
  ServerError = 6,    // reported by the server, which may also use other codes
};
constexpr auto NamesOf(EventSocketErrorCode) {
  using enum EventSocketErrorCode;
  return std::to_array<engine::EnumName<EventSocketErrorCode>>(
      {{InternalError, "internal error"}, {CallbackError, "a handler failed"}, {ServerError, "server error"}});
}

class EventSocketError : public engine::Error {
 public:
  EventSocketError(EventSocketErrorCode code, const std::string& message)
      : Error(engine::ToText(code) + ": " + message), Code(code), Message(message) {}

  EventSocketErrorCode Code;
  std::string Message;
};

// The packet is empty for local events. Its attachments are the binary arguments, each of which is replaced in
// `arguments` by a placeholder, {"_placeholder":true,"num":0}.
using EventSocketCallback = std::function<void(EventSocket&, const SocketPacket&, const ValueList& arguments)>;

class EventSocket : public std::enable_shared_from_this<EventSocket> {
 public:
  EventSocket(const std::shared_ptr<EventConnection>& connection, std::string_view name);  // see SocketManager

  // An event may have several handlers, which run in the order they were added. Returns an id for Off.
  int On(std::string_view event, EventSocketCallback callback);
  int OnEventType(SocketPacketType type, EventSocketCallback callback);  // SocketPacketType::Event receives all events
  int OnWithDecodeFlag(std::string_view event, EventSocketCallback callback, bool decodesArguments);
  void Off(int handler);

  // Queues the event until the server has admitted the socket, if necessary on the next connection. False if it will
  // not be sent: the socket was disconnected for good, or the encoder failed, which raises "error". Throws
  // ArgumentError for a reserved event, and for arguments that have no JSON form, such as NaN.
  bool Emit(std::string_view event, CallArguments arguments = {});
  bool EmitWithAck(std::string_view event, EventSocketCallback onAcknowledged, CallArguments arguments = {});

  // Events emitted while the socket was open are sent first. Disconnecting for good removes the handlers, and closes
  // the manager with its last socket. Otherwise the socket stays disconnected, even on later connections, until Open,
  // and queues the events emitted in the meantime.
  void Disconnect(bool isForGood = true);
  void Open();

  bool IsOpen() const;                           // admitted by the server
  const std::string& Id() const { return _id; }  // assigned by the server
  SocketManager* Manager() const;                // null once it is destroyed

  const std::string Namespace;
  bool AutoDecodePayload = true;  // false: handlers added from now on get no arguments and must decode the packet

 private:
  friend EventConnection;
  struct Handler {
    std::string event;
    EventSocketCallback callback;
    bool decodesArguments;
  };

  void OnPacket(const SocketPacket& packet);
  void OnAdmitted();
  void OnServerError(const SocketPacket& packet);
  void OnAcknowledged(const SocketPacket& packet);
  void Dispatch(const SocketPacket& packet);
  ValueList DecodeArgs(const SocketPacket& packet) const;
  void EmitEvent(std::string_view event, const ValueList& arguments = {}, const SocketPacket& packet = {});
  void RaiseError(EventSocketErrorCode code, const std::string& message);
  void End(bool isForGood);

  const std::weak_ptr<EventConnection> _connection;
  bool _isGone = false;  // disconnected for good
  bool _isAway = false;  // disconnected until Open
  std::string _id;
  bool _isAdmitted = false;
  std::deque<SocketPacket> _waiting;  // until admitted, because servers drop earlier events
  int _lastHandler = 0;
  std::map<int, Handler> _handlers;
  std::map<int, EventSocketCallback> _acknowledgements;  // still expected
};

}  // namespace net
