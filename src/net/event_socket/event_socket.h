// Sends named events to a server and hears those that the server sends. Each socket is one namespace, and all sockets
// of a SocketManager share its connection.
//
//   _chat = manager.GetSocket("/chat");
//   _chat->On("say", [this](auto&, auto&, const ValueList& arguments) { Show(arguments.at(0).ToText()); });
//   _chat->Emit("join", {"ada", picture});   // bytes travel, too
//
// Some events are raised here: "connect" and "disconnect" of this socket; "error", with an EventSocketError as its
// argument; and, at the root socket, the others of ReservedEvents.
//
// Handlers may disconnect the socket, and close or destroy its manager. After that none runs any more.
#pragma once

#include <array>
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

// Events of the connection, which nobody may emit.
constexpr std::array<std::string_view, 10> ReservedEvents = {
    "connect",   "connect_error",     "connect_timeout",  "disconnect",      "error",
    "reconnect", "reconnect_attempt", "reconnect_failed", "reconnect_error", "reconnecting",
};

enum class EventSocketErrorCode {
  InternalError = 4,  // something could not be written, sent or understood
  CallbackError = 5,  // a handler failed
  ServerError = 6,    // what the server reports; it may also use numbers of its own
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

// The packet is an empty one for events that are raised here. Its attachments are the bytes of the arguments, which
// hold {"_placeholder":true,"num":0} in their place.
using EventSocketCallback = std::function<void(EventSocket&, const SocketPacket&, const ValueList& arguments)>;

class EventSocket : public std::enable_shared_from_this<EventSocket> {
 public:
  EventSocket(const std::shared_ptr<EventConnection>& connection, std::string_view name);  // see SocketManager

  // An event has any number of handlers, which run in the order in which they came. The result is for Off.
  int On(std::string_view event, EventSocketCallback callback);
  int OnEventType(SocketPacketType type, EventSocketCallback callback);  // also for all events: SocketPacketType::Event
  int OnWithDecodeFlag(std::string_view event, EventSocketCallback callback, bool decodesArguments);
  void Off(int handler);

  // Waits until the server has admitted the socket, on the next connection if need be. False when it is not sent: the
  // socket was disconnected, or its encoder failed, which raises "error".
  bool Emit(std::string_view event, CallArguments arguments = {});
  bool EmitWithAck(std::string_view event, EventSocketCallback onAcknowledged, CallArguments arguments = {});

  void Disconnect();  // for good, after what was emitted; the manager closes with its last socket

  bool IsOpen() const { return _isOpen; }        // admitted
  const std::string& Id() const { return _id; }  // the server's name for us

  const std::string Namespace;
  bool AutoDecodePayload = true;  // false: handlers that come from now on get no arguments, and read the packet's text

 private:
  friend EventConnection;
  struct Handler {
    std::string event;
    EventSocketCallback callback;
    bool decodesArguments;
  };

  void Open();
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
  std::string _id;
  bool _isOpen = false;
  std::vector<SocketPacket> _waiting;  // to be admitted: a server drops events that come earlier
  int _lastHandler = 0;
  std::map<int, Handler> _handlers;
  std::map<int, EventSocketCallback> _acknowledgements;  // that we wait for
};

}  // namespace net
