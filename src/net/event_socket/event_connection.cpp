/*
 * Keeps one connection to a server on which several named sockets share a transport. It goes from
 * Opening to Open once the handshake arrives, perhaps through Upgrading when polling gives way to
 * a web socket, and after a loss to Reconnecting or Closed. The transports report packets and
 * failures, while OnFrameUpdate checks the deadlines, sends the pings and starts the next attempt.
 * Events run handlers that may close or reopen the connection, so after emitting one the code
 * checks that it is still in the same situation.
 */
#include "net/event_socket/event_connection.h"

#include <fmt/format.h>

#include <algorithm>
#include <random>
#include <ranges>

#include "engine/base/clock.h"
#include "net/event_socket/polling_event_transport.h"
#include "net/event_socket/web_socket_event_transport.h"
#include "net/http/http_library_manager.h"

namespace net {
namespace {

using engine::Clock;
using enum SocketManagerState;

constexpr const char* Division = "SocketManager";
constexpr int ProtocolVersion = 3;  // in this version, the client sends the pings
constexpr const char* WebSocketName = "websocket";
constexpr const char* ProbeText = "probe";
constexpr double MaxFrame = 1;  // seconds; if a frame takes longer, the program was busy

// A refusal settles a request to join just as an admission does.
bool IsAnswerToJoin(const SocketPacket& packet) {
  return packet.SocketType == SocketPacketType::Connect || packet.SocketType == SocketPacketType::Error;
}

std::string_view Describe(EventTransportKind kind) {
  return kind == EventTransportKind::Polling ? "by polling" : "over a web socket";
}

}  // namespace

EventConnection::EventConnection(SocketManager& manager, const Uri& serverUri, SocketOptions options)
    : Options(std::move(options)), _manager(&manager), _serverUri(serverUri) {}

// Opening

void EventConnection::Open() {
  // Does nothing while a connection is being opened or is in use, so there is never a second
  // transport from a repeated call.
  if (_state != Initial && _state != Closed && _state != Reconnecting) return;
  const auto self = shared_from_this();
  _state = Opening;
  _openedAt = Clock::SteadySeconds();
  HttpLibraryManager::GetFrameUpdateRegistry().Subscribe(self);
  if (Options.TransportKind == EventTransportKind::Polling) {
    _transport = std::make_shared<PollingEventTransport>(*this);
  } else {
    _transport = std::make_shared<WebSocketEventTransport>(*this);
  }
  _transport->Open();
  // The events are emitted on the root socket, so it must exist. The state is already Opening,
  // which keeps GetSocket from calling Open again.
  GetSocket(RootNamespace);
  EmitEvent("connecting");
}

void EventConnection::OnHandshake(const std::string& text) {
  _handshake = HandshakeInfo::Parse(text);
  if (!_handshake) return Fail("the server's handshake is invalid");
  // The count starts afresh with a successful handshake; whether it was above 0 tells a
  // reconnection from a first connection.
  const bool isReconnection = std::exchange(_reconnectAttempt, 0) > 0;
  _state = SocketManagerState::Open;
  HttpLibraryManager::GetLogger()->Information(
      Division, fmt::format("{}: connected {}", _serverUri.Loggable(), Describe(_transport->Kind())));

  // With the root entered first, the loop sends no request for it, and Join finds the root present
  // for the other sockets instead of restarting the connection.
  _joining.emplace(RootNamespace);  // admitted automatically
  for (const auto& socket : _sockets) {
    if (!socket->_isAway) Join(*socket);
  }

  const bool mayUpgrade =
      std::ranges::find(_handshake->UpgradeTransports, WebSocketName) != _handshake->UpgradeTransports.end();
  // Polling stays in use while the web socket is tried, so a failed try costs nothing.
  if (_transport->Kind() == EventTransportKind::Polling && mayUpgrade) {
    _probeTransport = std::make_shared<WebSocketEventTransport>(*this);
    _probeTransport->Open();
  }
  if (isReconnection) EmitEvent("reconnect");
}

// With no query of its own, a first web socket request ends in "?EIO=3&transport=websocket". Later
// parameters are joined with "&", and an empty value leaves out the "=".
Uri EventConnection::BuildUri(EventTransportKind kind) {
  std::string query = _serverUri.Query();
  const auto add = [&](std::string_view name, std::string_view value) {
    query += fmt::format("{}{}{}{}", query.empty() ? "?" : "&", name, value.empty() ? "" : "=", value);
  };
  add("EIO", std::to_string(ProtocolVersion));
  if (kind == EventTransportKind::Polling) {
    add("transport", "polling");
    const auto time = (Clock::UtcNow() - engine::DateTime(1970, 1, 1)).TotalMilliseconds();
    add("t", fmt::format("{:.0f}-{}", time, _requestNumber++));  // unique, so that no cache answers it
  } else {
    add("transport", WebSocketName);
  }
  // The session id ties a request to the existing session; without it the server begins a new one.
  if (_handshake) add("sid", Uri::EscapeDataString(_handshake->SessionId));
  if (!_handshake || !Options.ExtraQueryOnHandshakeOnly) {
    for (const auto& [name, value] : Options.ExtraQuery) add(name, value);
  }
  return _serverUri.WithQuery(query);
}

// Upgrading from polling to the web socket: first the server must answer over the web socket, then the last poll must
// end.

void EventConnection::OnTransportOpen(EventSocketTransport& transport) {
  // The main transport needs no action here, since its next step is the server's handshake. The
  // probe has to ask for a pong.
  if (&transport != _probeTransport.get()) return;
  transport.Queue({.TransportType = TransportPacketType::Ping, .Payload = ProbeText});
  transport.SendQueued();
}

// Called once the old transport is idle. This only queues the upgrade packet; the caller's Beat
// then sends it over the new transport.
void EventConnection::FinishUpgrade() {
  _probeTransport->Queue({.TransportType = TransportPacketType::Upgrade});
  _probeTransport->TakeOver(*_transport);
  _transport->Close();
  _transport = std::exchange(_probeTransport, nullptr);
  // Later reconnections therefore begin with the web socket and skip polling.
  Options.TransportKind = _transport->Kind();
  _state = SocketManagerState::Open;
  HttpLibraryManager::GetLogger()->Information(
      Division, fmt::format("{}: continues {}", _serverUri.Loggable(), Describe(_transport->Kind())));
}

// Tells whether the failed transport was the probe. If so, the failure ends here: an upgrade in
// progress is called off and the main transport carries on.
bool EventConnection::DropProbe(const EventSocketTransport& transport) {
  if (&transport != _probeTransport.get()) return false;
  HttpLibraryManager::GetLogger()->Information(Division, "no web socket could be opened, polling continues");
  std::exchange(_probeTransport, nullptr)->Close();
  _state = SocketManagerState::Open;
  return true;
}

// Packets

void EventConnection::SendPacket(SocketPacket packet) {
  _transport->Queue(std::move(packet));
  // In any other state the packet waits in the queue. During an upgrade this lets the last poll
  // end without new requests.
  if (_state == SocketManagerState::Open) _transport->SendQueued();
}

void EventConnection::OnPacket(EventSocketTransport& transport, const SocketPacket& packet) {
  if (&transport == _probeTransport.get()) {
    const bool isAnswer = packet.TransportType == TransportPacketType::Pong && packet.Payload == ProbeText;
    if (!isAnswer || _state != SocketManagerState::Open) return;
    // From here on nothing new is sent by polling. The pong deadline now limits the wait for the
    // last poll: an interval of 25 s and a timeout of 5 s allow 30 s.
    _state = Upgrading;
    _pongDueAt = Clock::SteadySeconds() + (_handshake->PingInterval + _handshake->PingTimeout).TotalSeconds();
    return;
  }
  // A second handshake on the same connection is not taken as one.
  if (packet.TransportType == TransportPacketType::Open && !_handshake) return OnHandshake(packet.Payload);
  if (packet.TransportType == TransportPacketType::Pong) _isAwaitingPong = false;
  if (packet.TransportType == TransportPacketType::Ping) SendPacket({.TransportType = TransportPacketType::Pong});
  const bool isMessage = packet.TransportType == TransportPacketType::Message;
  if (IsAnswerToJoin(packet)) _joining.erase(packet.Namespace);  // events may still come from before the socket left
  const auto socket = FindSocket(packet.Namespace);
  // A socket that is away gets no messages, so they fall through to the cases below.
  if (socket && !(isMessage && socket->_isAway)) return socket->OnPacket(packet);
  if (!isMessage) return;
  if (packet.SocketType == SocketPacketType::Connect) {  // the socket has disconnected in the meantime
    // The server has just admitted a socket that has since left, so it is told to let it go again.
    return SendPacket({.SocketType = SocketPacketType::Disconnect, .Namespace = packet.Namespace});
  }
  HttpLibraryManager::GetLogger()->Warning(
      Division, fmt::format("ignored a packet for \"{}\", where no socket is open", packet.Namespace));
}

// Heartbeat

void EventConnection::OnFrameUpdate(engine::TimeSpan elapsed) {
  const double now = Clock::SteadySeconds();
  const double frame = elapsed.TotalSeconds();
  // After a frame of 3 s the deadline moves by 3 s, so that a busy program does not take its own
  // pause for a lost server.
  if (frame > MaxFrame) _pongDueAt += frame;  // the pong could not be read in that time
  switch (_state) {
    case Opening:
      if (now - _openedAt < Options.ConnectTimeout.TotalSeconds()) return;
      return Fail("the server did not open the connection in time", {"connect_error", "connect_timeout"});
    case Upgrading:
      // The old transport must finish sending and polling first, or packets on their way could be
      // lost.
      if (_transport->IsSending() || _transport->IsPolling()) {
        if (now > _pongDueAt) TryToReconnect();  // no pings detect a lost server in this state
        return;
      }
      FinishUpgrade();
      return Beat(now);
    case SocketManagerState::Open:
      return Beat(now);
    case Reconnecting:
      // After a restart the old transport may still be sending its farewells; the weak pointer
      // expires when it is gone.
      if (now < _reconnectAt || !_finishing.expired()) return;
      EmitEvent("reconnect_attempt");
      // The handler of the event before may have closed or opened the connection, so the state is
      // checked again each time.
      if (_state == Reconnecting) EmitEvent("reconnecting");
      if (_state == Reconnecting) Open();
      return;
    case Initial:
    case Closed:
      return;
  }
}

void EventConnection::Beat(double now) {
  _transport->Poll();
  _transport->SendQueued();
  // The first beat only starts the interval, so the first ping comes one interval later.
  if (!_lastPingAt) _lastPingAt = now;
  // One ping is out at a time. With an interval of 25 s and a timeout of 5 s, a silent server is
  // noticed some 30 s after the last ping that was answered.
  if (!_isAwaitingPong && now - *_lastPingAt > _handshake->PingInterval.TotalSeconds()) {
    _isAwaitingPong = true;
    _lastPingAt = now;
    _pongDueAt = now + _handshake->PingTimeout.TotalSeconds();
    SendPacket({.TransportType = TransportPacketType::Ping});
  }
  if (_isAwaitingPong && now > _pongDueAt) TryToReconnect();
}

// Failures

void EventConnection::OnTransportError(EventSocketTransport& transport, const std::string& reason) {
  // A transport error is reported to the root socket, while a plain close, below, leads to a
  // reconnection without an error.
  if (!DropProbe(transport)) Fail(reason);
}

void EventConnection::OnTransportClosed(EventSocketTransport& transport) {
  if (!DropProbe(transport)) TryToReconnect();
}

void EventConnection::Fail(const std::string& reason, std::initializer_list<std::string_view> events) {
  // Handlers may end or replace the connection. Holding the transport keeps it alive, so the
  // comparison below cannot mistake a new one at the same address for it.
  const auto transport = _transport;
  EmitError(reason);
  for (const std::string_view event : events) EmitEvent(event);
  if (_transport == transport) TryToReconnect();
}

void EventConnection::EmitError(const std::string& message) {
  HttpLibraryManager::GetLogger()->Error(Division, message);
  if (const auto root = FindSocket(RootNamespace)) root->RaiseError(EventSocketErrorCode::InternalError, message);
}

void EventConnection::EmitEvent(std::string_view event) {
  if (const auto root = FindSocket(RootNamespace)) root->EmitEvent(event);
}

void EventConnection::TryToReconnect() {
  if (!Options.ReconnectEnabled || HttpLibraryManager::IsQuitting) return End(Closed, true);
  // Counts losses since the last handshake. With a maximum of 3, two attempts are made and the
  // third loss closes the connection.
  if (++_reconnectAttempt >= Options.MaxReconnectAttempts) {
    const auto transport = _transport;
    EmitEvent("reconnect_failed");
    if (_transport == transport) End(Closed, true);
    return;
  }
  const engine::TimeSpan delay = NextReconnectDelay();
  _reconnectAt = Clock::SteadySeconds() + delay.TotalSeconds();
  HttpLibraryManager::GetLogger()->Information(
      Division, fmt::format("{}: connection lost, attempt {} to reconnect in {:.1f} s", _serverUri.Loggable(),
                            _reconnectAttempt, delay.TotalSeconds()));
  End(Reconnecting, true);
}

engine::TimeSpan EventConnection::NextReconnectDelay() const {
  // The delay grows with the attempts: for the third, with 1 s and a jitter of 0.5, it is drawn
  // between 1.5 and 4.5 s. Clamping the jitter to 1 keeps it from going below zero, and the
  // maximum applies after the draw.
  const double delay = _reconnectAttempt * Options.ReconnectDelay.TotalSeconds();
  const double spread = delay * std::clamp(Options.DelayJitter, 0.f, 1.f);
  std::random_device chance;
  const double drawn = std::uniform_real_distribution(delay - spread, delay + spread)(chance);
  return std::min(engine::TimeSpan::FromSeconds(drawn), Options.MaxReconnectDelay);
}

// Ends this connection, possibly to start another.
void EventConnection::End(SocketManagerState next, bool isLost) {
  if (_state == Closed) return;
  // Unsubscribing and the sockets' handlers may drop the last outside reference, so this one keeps
  // the object alive to the end.
  const auto self = shared_from_this();
  // When closing, the list is emptied first, so the sockets are no longer found and their unsent
  // events are dropped. Otherwise a copy is used, as handlers may change the list during the loop
  // below.
  const auto sockets = next == Closed ? std::exchange(_sockets, {}) : _sockets;
  if (const auto transport = std::exchange(_transport, nullptr)) {
    if (isLost) {
      std::vector<SocketPacket> unsent = transport->TakeQueue();
      // Going backwards and pushing to the front keeps the order: with A and B unsent and C
      // waiting, B goes before C and then A before B.
      for (SocketPacket& packet : std::views::reverse(unsent)) {  // the next connection sends the events in order
        // Only events are kept. Pings and requests to join belong to the session that ends here.
        const auto socket = packet.IsEvent() ? FindSocket(packet.Namespace) : nullptr;
        if (socket) socket->_waiting.push_front(std::move(packet));
      }
    } else {
      // A deliberate end says goodbye for the open sockets, which have to be queued before the
      // transport closes.
      for (const auto& socket : sockets) {
        if (!socket->IsOpen()) continue;
        transport->Queue({.SocketType = SocketPacketType::Disconnect, .Namespace = socket->Namespace});
      }
    }
    transport->Close();
  }
  if (const auto probe = std::exchange(_probeTransport, nullptr)) probe->Close();
  if (next == Closed) {
    HttpLibraryManager::GetFrameUpdateRegistry().Unsubscribe(this);
    HttpLibraryManager::GetLogger()->Information(Division, _serverUri.Loggable() + ": closed");
    _reconnectAttempt = 0;
  }
  // The state is set and the session's data cleared before the sockets hear of it, because their
  // handlers may call back into this object.
  _state = next;
  _handshake.reset();
  _joining.clear();
  _lastPingAt.reset();
  _isAwaitingPong = false;
  for (const auto& socket : sockets) socket->End(next == Closed);
}

std::optional<EventTransportKind> EventConnection::Transport() const {
  // Empty until the handshake, even though a transport already exists by then.
  return _handshake && _transport ? std::optional(_transport->Kind()) : std::nullopt;
}

// Sockets

std::shared_ptr<EventSocket> EventConnection::FindSocket(std::string_view name) const {
  const auto found =
      std::ranges::find(_sockets, name, [](const auto& socket) -> const auto& { return socket->Namespace; });
  return found != _sockets.end() ? *found : nullptr;
}

std::shared_ptr<EventSocket> EventConnection::GetSocket(std::string_view name) {
  if (!name.starts_with('/'))
    throw engine::ArgumentError(fmt::format("\"{}\" is not the name of a socket: expected a slash first", name));
  if (const auto socket = FindSocket(name)) return socket;
  const auto socket = std::make_shared<EventSocket>(shared_from_this(), name);
  _sockets.push_back(socket);
  // Before the handshake there is nothing to send, since OnHandshake joins the sockets in the
  // list. A closed connection is not reopened here; that takes a call to Open.
  if (_handshake) {
    Join(*socket);
  } else if (_state == Initial && Options.AutoConnect) {
    Open();
  }
  return socket;
}

// Asks the server to admit the socket, unless a request is pending: the server would admit it twice.
void EventConnection::Join(const EventSocket& socket) {
  const auto root = FindSocket(RootNamespace);
  // Must be worked out before the insertion below, or a root that wants to come back would count
  // as already there.
  const bool isRootThere = _joining.contains(std::string(RootNamespace)) || (root && root->IsOpen());
  if (!_joining.insert(socket.Namespace).second) return;
  // The restart clears the pending requests, and the next handshake joins this socket along with
  // the rest.
  if (!isRootThere) return Restart();
  SendPacket({.SocketType = SocketPacketType::Connect, .Namespace = socket.Namespace});
}

// Once the root has left, many servers admit nobody else, and do not say when they have admitted the root again. A new
// connection begins with the root.
void EventConnection::Restart() {
  // Makes the next handshake count as a reconnection. The attempt is due at once, but waits for
  // the old transport to be gone.
  ++_reconnectAttempt;
  _reconnectAt = Clock::SteadySeconds();
  _finishing = _transport;
  // Not a loss, so the server is told which sockets leave.
  End(Reconnecting, false);
}

void EventConnection::RemoveSocket(EventSocket& socket) {
  // The socket may hold the last reference to this connection, which is still needed after it is
  // removed.
  const auto self = shared_from_this();
  std::erase_if(_sockets, [&](const auto& other) { return other.get() == &socket; });
  socket.End(true);
  if (_sockets.empty()) Close();
}

void EventConnection::Leave() {
  // Cleared first, so that nothing that happens while closing can reach the manager any more.
  _manager = nullptr;
  Close();
}

}  // namespace net
