// A connection to a server, shared by any number of event sockets. It starts with polling, upgrades to a web socket if
// the network allows it, detects interruptions and reconnects.
//
//   SocketManager _manager{Uri("https://server.test/events/")};
//
//   const auto socket = _manager.GetRootSocket();   // this already connects
//   socket->On("say", [this](auto&, auto&, const ValueList& arguments) { Show(arguments.at(0).ToText()); });
//   socket->Emit("join", {"ada"});
//
// Use it only on the thread that pumps the library's updates, which also runs the handlers. They may close or destroy
// their own manager. The destructor disconnects, and no handler of its sockets runs after that, so a class that has the
// manager as a member may capture `this`.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/date_time.h"
#include "net/event_socket/event_socket.h"
#include "net/event_socket/event_socket_encoder.h"
#include "net/hub/types.h"
#include "net/io/uri.h"

namespace net {

enum class SocketManagerState {
  Initial,
  Closed,
  Opening,
  Open,
  Upgrading,    // to the web socket; packets are queued in the meantime
  Reconnecting  // waiting for the next attempt
};

enum class EventTransportKind { Polling, WebSocket };

struct SocketOptions {
  EventTransportKind TransportKind = EventTransportKind::Polling;  // becomes WebSocket with an upgrade
  bool AutoConnect = true;                                         // with the first socket, without calling Open

  // Reconnection after a failure. The delay grows with each consecutive attempt, and varies randomly by up to the
  // fraction DelayJitter.
  bool ReconnectEnabled = true;
  int MaxReconnectAttempts = INT32_MAX;  // the manager closes when the count reaches this
  engine::TimeSpan ReconnectDelay = engine::TimeSpan::FromSeconds(1);
  engine::TimeSpan MaxReconnectDelay = engine::TimeSpan::FromSeconds(5);
  float DelayJitter = 0.5f;  // 0 to 1
  engine::TimeSpan ConnectTimeout = engine::TimeSpan::FromSeconds(20);

  ParameterMap ExtraQuery = {};  // added to URIs unescaped
  bool ExtraQueryOnHandshakeOnly = true;
  std::shared_ptr<const EventSocketEncoder> Encoder = std::make_shared<DefaultEventSocketEncoder>();
};

// The server's description of a new connection.
struct HandshakeInfo {
  static std::optional<HandshakeInfo> Parse(std::string_view text);  // nullopt if incomplete

  std::string SessionId;
  std::vector<std::string> UpgradeTransports;  // as named by the server
  engine::TimeSpan PingInterval;
  engine::TimeSpan PingTimeout;
};

class SocketManager {
 public:
  explicit SocketManager(const Uri& serverUri, SocketOptions options = {});
  ~SocketManager();
  SocketManager(const SocketManager&) = delete;

  void Open();   // may be called again after closing
  void Close();  // permanently disconnects all sockets; events for those not open yet are lost

  // Created on first use. Names start with a slash.
  std::shared_ptr<EventSocket> GetSocket(std::string_view name);
  std::shared_ptr<EventSocket> GetRootSocket() { return GetSocket(RootNamespace); }

  SocketOptions& Options();  // may be changed at any time, for the next connection

  SocketManagerState State() const;
  const HandshakeInfo* Handshake() const;               // null without a connection
  std::optional<EventTransportKind> Transport() const;  // nullopt without a connection
  int ReconnectAttempt() const;                         // 0 while connected

  const Uri ServerUri;

 private:
  const std::shared_ptr<EventConnection> _connection;  // outlives this object while calling a handler
};

}  // namespace net
