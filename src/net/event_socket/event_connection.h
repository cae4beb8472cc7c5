// The implementation of SocketManager: the connection's state, its transports, and the sockets that share it. Any
// handler may close the connection, reopen it or destroy the manager, so code that has called one must check the
// transport before continuing.
#pragma once

#include <set>

#include "net/event_socket/socket_manager.h"
#include "net/io/frame_update_registry.h"

namespace net {

class EventConnection : public FrameUpdateSubscriber, public std::enable_shared_from_this<EventConnection> {
 public:
  EventConnection(SocketManager& manager, const Uri& serverUri, SocketOptions options);

  void Open();
  void Close() { End(SocketManagerState::Closed, false); }
  void Leave();                                        // closes without running any more handlers
  SocketManager* Manager() const { return _manager; }  // null after Leave
  std::shared_ptr<EventSocket> GetSocket(std::string_view name);

  SocketManagerState State() const { return _state; }
  const HandshakeInfo* Handshake() const { return _handshake ? &*_handshake : nullptr; }
  std::optional<EventTransportKind> Transport() const;
  int ReconnectAttempt() const { return _reconnectAttempt; }

  // For sockets.
  void SendPacket(SocketPacket packet);  // as soon as possible
  void Join(const EventSocket& socket);
  void RemoveSocket(EventSocket& socket);
  int NextAckId() { return ++_lastAckId; }
  std::string SessionId() const { return _handshake ? _handshake->SessionId : ""; }
  SocketOptions Options;

  // For transports.
  Uri BuildUri(EventTransportKind kind);
  void OnTransportOpen(EventSocketTransport& transport);
  void OnPacket(EventSocketTransport& transport, const SocketPacket& packet);
  void OnTransportError(EventSocketTransport& transport, const std::string& reason);
  void OnTransportClosed(EventSocketTransport& transport);
  void EmitError(const std::string& message);

  void OnFrameUpdate(engine::TimeSpan elapsed) override;

 private:
  std::shared_ptr<EventSocket> FindSocket(std::string_view name) const;
  void EmitEvent(std::string_view event);
  void OnHandshake(const std::string& text);
  void Beat(double now);
  void FinishUpgrade();
  bool DropProbe(const EventSocketTransport& transport);

  void Fail(const std::string& reason, std::initializer_list<std::string_view> events = {});
  void TryToReconnect();
  engine::TimeSpan NextReconnectDelay() const;
  void Restart();
  void End(SocketManagerState next, bool isLost);

  SocketManager* _manager;
  const Uri _serverUri;
  SocketManagerState _state = SocketManagerState::Initial;
  std::shared_ptr<EventSocketTransport> _transport;
  std::shared_ptr<EventSocketTransport> _probeTransport;  // tests whether a web socket works
  std::optional<HandshakeInfo> _handshake;

  std::vector<std::shared_ptr<EventSocket>> _sockets;
  std::set<std::string> _joining;  // the namespaces that the server has not admitted yet
  std::uint64_t _requestNumber = 0;
  int _lastAckId = 0;

  int _reconnectAttempt = 0;
  bool _isAwaitingPong = false;
  std::optional<double> _lastPingAt;  // this and the next three in steady seconds
  double _pongDueAt = 0;
  double _openedAt = 0;
  double _reconnectAt = 0;
  std::weak_ptr<EventSocketTransport> _finishing;  // sends its last events before the next connection begins
};

}  // namespace net
