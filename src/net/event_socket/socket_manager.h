// One connection to a server that any number of event sockets share. It begins with polling, changes to a web socket
// where that gets through, notices when it is cut off and connects again.
//
//   SocketManager _manager{Uri("https://server.test/events/")};
//
//   const auto socket = _manager.GetRootSocket();   // this already connects
//   socket->On("say", [this](auto&, auto&, const ValueList& arguments) { Show(arguments.at(0).ToText()); });
//   socket->Emit("join", {"ada"});
//
// All of it belongs to the thread that pumps the library's updates, and handlers run there. They may close or destroy
// their own manager. Destroyed, it says goodbye to the server and no handler of its sockets runs any more, so whoever
// keeps it as a member may capture `this`.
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
  Upgrading,    // to the web socket: what is sent waits a moment
  Reconnecting  // waits for its next attempt
};

enum class EventTransportKind { Polling, WebSocket };

struct SocketOptions {
  EventTransportKind TransportKind = EventTransportKind::Polling;  // to begin with
  bool AutoConnect = true;                                         // with the first socket, without Open

  // After a failure. The delay grows with every attempt in a row, and chance makes it longer or shorter by the jitter's
  // part of it.
  bool ReconnectEnabled = true;
  int MaxReconnectAttempts = INT32_MAX;  // with the last one the manager closes
  engine::TimeSpan ReconnectDelay = engine::TimeSpan::FromSeconds(1);
  engine::TimeSpan MaxReconnectDelay = engine::TimeSpan::FromSeconds(5);
  float DelayJitter = 0.5f;  // 0 to 1
  engine::TimeSpan ConnectTimeout = engine::TimeSpan::FromSeconds(20);

  ParameterMap ExtraQuery = {};  // of every address, as it stands: escape what needs it
  bool ExtraQueryOnHandshakeOnly = true;
  std::shared_ptr<const EventSocketEncoder> Encoder = std::make_shared<DefaultEventSocketEncoder>();
};

// What the server says about a new connection.
struct HandshakeInfo {
  static std::optional<HandshakeInfo> Parse(std::string_view text);  // none where something is missing

  std::string SessionId;
  std::vector<std::string> UpgradeTransports;  // by the server's names
  engine::TimeSpan PingInterval;
  engine::TimeSpan PingTimeout;
};

class SocketManager {
 public:
  explicit SocketManager(const Uri& serverUri, SocketOptions options = {});
  ~SocketManager();
  SocketManager(const SocketManager&) = delete;

  void Open();   // also again, once it has closed
  void Close();  // disconnects all sockets for good; what waits for the next connection is lost

  // Made when it is first asked for. Names start with a slash.
  std::shared_ptr<EventSocket> GetSocket(std::string_view name);
  std::shared_ptr<EventSocket> GetRootSocket() { return GetSocket(RootNamespace); }

  SocketManagerState State() const;
  const HandshakeInfo* Handshake() const;               // null without a connection
  std::optional<EventTransportKind> Transport() const;  // what carries the connection; none without one
  int ReconnectAttempt() const;                         // 0 while all is well

 private:
  const std::shared_ptr<EventConnection> _connection;  // outlives us while it is calling a handler
};

}  // namespace net
