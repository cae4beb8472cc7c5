/*
 * Keeps a lasting connection to a server's hubs: it negotiates, tries one transport after another,
 * passes messages to hubs and handlers, and reconnects or closes after failures. The public class
 * forwards to Core, which can outlive it while a handler is still running. Core is driven by calls
 * from the transport, by answers to requests and by frame updates, which handle timeouts, pings
 * and delays. The usual path leads from Negotiating over Connecting to Connected; a lost channel
 * leads to Reconnecting, and from there back to Connected or to Closed.
 */
#include "net/hub/hub_connection.h"

#include <fmt/format.h>

#include <algorithm>
#include <limits>
#include <optional>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/unicode.h"
#include "net/http/http_json.h"
#include "net/http/http_library_manager.h"
#include "net/http/http_request.h"
#include "net/http/http_response.h"
#include "net/hub/connection_transport.h"
#include "net/hub/connection_web_socket_transport.h"
#include "net/hub/long_polling_transport.h"
#include "net/hub/raise.h"
#include "net/hub/server_sent_events_transport.h"
#include "net/io/frame_update_registry.h"

namespace net {
namespace {

using engine::Clock;
using engine::DateTime;
using enum HubConnectionState;

constexpr const char* Division = "HubConnection";
constexpr std::array<std::string_view, 3> ProtocolVersions = {"1.3", "1.4", "1.5"};
// An index into ProtocolVersions, here "1.5"; it has to be adjusted when the table grows.
constexpr int NewestProtocol = 2;
constexpr const char* PongText = "pong";

std::string_view PathSegment(HubRequestKind kind) {
  // Indexed by the value of the kind, so the order has to match HubRequestKind.
  constexpr std::string_view Segments[] = {"negotiate", "connect",   "start", "poll",
                                           "send",      "reconnect", "abort", "ping"};
  return Segments[static_cast<int>(kind)];
}

HubList MakeHubs(std::initializer_list<std::string> names) {
  HubList hubs;
  for (const std::string& name : names) hubs.push_back(std::make_shared<HubProxy>(name));
  return hubs;
}

// In the order in which they are tried; null after the last one.
std::shared_ptr<ConnectionTransport> MakeTransport(int number, ConnectionTransportHost& host) {
  if (number == 0) return std::make_shared<ConnectionWebSocketTransport>(host);
  if (number == 1) return std::make_shared<ServerSentEventsTransport>(host);
  if (number == 2) return std::make_shared<LongPollingTransport>(host);
  return nullptr;
}

bool HasPassed(engine::TimeSpan span, double since, double now) { return now - since >= span.TotalSeconds(); }

}  // namespace

// The implementation of HubConnection. Any handler may close the connection, reopen it or destroy it, so code that has
// called one must check the state before continuing. A destroyed connection counts as closed.
class HubConnection::Core : public FrameUpdateSubscriber,
                            public std::enable_shared_from_this<Core>,
                            public ConnectionTransportHost {
 public:
  Core(HubConnection& owner, HubList hubs) : Hubs(std::move(hubs)), _owner(&owner) {
    for (const auto& hub : Hubs) hub->_connection = _owner;
  }
  void Leave();  // called by the owner's destructor

  void Open();
  void Close();
  void Reconnect();
  bool SendJson(const std::string& json);
  HubConnectionState State() const { return _state; }
  std::string Transport() const { return _transport ? _transport->Name() : ""; }

  void OnFrameUpdate(engine::TimeSpan elapsed) override;

  int Protocol() const override { return _protocol; }
  const NegotiationData* NegotiationResult() const override { return _negotiation ? &*_negotiation : nullptr; }
  const ConnectionJsonEncoder& Encoder() const override { return *_owner->JsonEncoder; }
  net::Uri BuildUri(HubRequestKind kind, std::string_view transport) override;
  void PrepareRequest(HttpRequest& request, HubRequestKind kind) override;
  void OnMessage(ServerMessage message) override;
  void TransportStarted() override;
  void TransportReconnected() override;
  void ChannelLost(const std::string& reason) override;
  void Error(const std::string& reason) override;

  const HubList Hubs;
  std::uint64_t CallCounter = 0;

 private:
  struct Hold;

  // Does nothing once the owner is gone, so code that continues after a handler has destroyed the
  // connection can still call it.
  void Tell(auto HubConnection::* event, auto&&... arguments) {
    if (_owner) Raise(Division, _owner->*event, *_owner, arguments...);
  }
  bool SetState(HubConnectionState state);

  void Begin();
  void Negotiate();
  void OnNegotiated(std::string_view answer);
  void ConnectNextTransport();
  bool EnterConnected();
  void CheckConnected(double now);
  void CheckReconnecting(double now);
  void Ping();
  HttpRequestPtr MakeRequest(HubRequestKind kind);
  void Disconnect();

  template <class Messages>
  void TakeAll(Messages messages);
  void LogAndTake(auto& message);
  void Take(const KeepAliveMessage&) {}
  void Take(const DataMessage& message);
  void Take(MultiMessage& message);
  void Take(const MethodCallMessage& message);
  void Take(const auto& answer);

  HubConnection* _owner;  // null once destroyed
  HubConnectionState _state = Initial;
  // Shows whether a handler has interfered, even if the state looks the same: closing and
  // reopening while Negotiating ends in Negotiating again, but the count is 2 higher.
  int _stateChanges = 0;

  OwnedRequest _request;  // the negotiation, later pings
  std::optional<NegotiationData> _negotiation;
  int _protocol = NewestProtocol;
  std::shared_ptr<ConnectionTransport> _transport;
  int _nextTransport = 0;
  std::vector<ServerMessage> _pendingMessages;  // received before the transport had started

  std::optional<std::string> _lastMessageId;
  std::string _groupsToken;
  std::uint64_t _requestCounter = 0;

  // In steady seconds.
  double _connectBeganAt = 0;
  double _lastMessageAt = 0;
  double _lastPingAt = 0;
  double _reconnectBeganAt = 0;
  // Infinitely long ago, so that without an error any delay counts as over.
  double _lastErrorAt = -std::numeric_limits<double>::infinity();
  // Set while Open waits for the delay after an error; OnFrameUpdate calls Begin when the time has
  // come.
  std::optional<double> _beginsAt;
  bool _isAttemptRunning = false;  // to reconnect
};

// Needed in every function that calls handlers: they may release the connection, and other threads may be sending.
struct HubConnection::Core::Hold {
  explicit Hold(Core& core)
      : guard(HttpLibraryManager::Locker()), self(core.shared_from_this()), transport(core._transport) {}

  // Declared first, so that the lock is held before the pointers are copied and released only
  // after they are dropped, which may destroy the core or the transport. It is reentrant because
  // functions with a Hold call each other, as ChannelLost calls Error.
  const std::lock_guard<ReentrantLock> guard;
  const std::shared_ptr<Core> self;
  const std::shared_ptr<ConnectionTransport> transport;
};

void HubConnection::Core::Leave() {
  const Hold hold(*this);
  _owner->OnPrepareRequest.Clear();  // must not run for the disconnect request
  // Set without SetState, so that no handler hears from a connection that is being destroyed. The
  // new count stops callers further up the stack.
  _state = Closed;
  ++_stateChanges;
  // Has to run before _owner is cleared, because building a request reads the owner's URI and
  // query parameters.
  Disconnect();
  for (const auto& hub : Hubs) {
    // A hub that has been given to another connection in the meantime keeps that one.
    if (hub->_connection == _owner) hub->_connection = nullptr;
  }
  _owner = nullptr;
}

// False if a handler has changed the state again; the caller must then stop.
bool HubConnection::Core::SetState(HubConnectionState state) {
  const HubConnectionState oldState = std::exchange(_state, state);
  // Copied before the handlers run. If opening makes the count 1 and a handler then closes the
  // connection, the count is 2 and the result is false.
  const int change = ++_stateChanges;
  Tell(&HubConnection::OnStateChanged, oldState, state);
  return _stateChanges == change;
}

// Opening

void HubConnection::Core::Open() {
  const Hold hold(*this);
  if (_state != Initial && _state != Closed) return;
  if (HttpLibraryManager::IsQuitting) return;  // quitting closes all connections, and OnClosed may try to reopen them
  // Needed from the start, because a delayed beginning also depends on frame updates.
  HttpLibraryManager::GetFrameUpdateRegistry().Subscribe(shared_from_this());
  const bool needsLogin = _owner->AuthProvider && _owner->AuthProvider->NeedsPreAuthentication();
  if (!SetState(needsLogin ? Authenticating : Negotiating)) return;
  // Otherwise, reopening in OnClosed would flood a server that rejects us.
  const double earliest = _lastErrorAt + _owner->ReconnectDelay.TotalSeconds();
  // After an error at 100 s and with a delay of 5 s, opening at 102 s only sets _beginsAt to 105
  // s. A successful connection resets _lastErrorAt, so that reopening after it does not wait.
  if (Clock::SteadySeconds() >= earliest) return Begin();
  _beginsAt = earliest;
}

void HubConnection::Core::Begin() {
  _beginsAt.reset();
  if (_state == Negotiating) return Negotiate();
  // Wraps a callback for the provider so that it runs only if the core still exists and no state
  // change has happened since. An answer that comes after the connection was closed is thus
  // ignored, as is a second success. The weak pointer keeps a slow provider from prolonging the
  // core's life.
  const auto ifWaiting = [this, change = _stateChanges](auto handler) {
    return [this, weak = weak_from_this(), change, handler](const auto&... reason) {
      const auto self = weak.lock();
      if (self && _stateChanges == change) handler(reason...);
    };
  };
  _owner->AuthProvider->StartAuthentication(ifWaiting([this] { Negotiate(); }),
                                            ifWaiting([this](const std::string& reason) { Error(reason); }));
}

void HubConnection::Core::Negotiate() {
  const Hold hold(*this);
  // Without a login the state is Negotiating already; after one, it changes here.
  if (_state != Negotiating && !SetState(Negotiating)) return;
  const HttpRequestPtr request = MakeRequest(HubRequestKind::Negotiate);
  // Making the request runs handlers, which may have closed the connection.
  if (_state != Negotiating) return;
  _request.Send(request, [this](HttpRequest& ended, const HttpResponsePtr& response) {
    const std::string failure = DescribeFailure(ended, response);
    if (!failure.empty()) return Error("the negotiation failed: " + failure);
    OnNegotiated(response->GetDataAsText());
  });
}

void HubConnection::Core::OnNegotiated(std::string_view answer) {
  const Hold hold(*this);
  try {
    _negotiation = NegotiationData::Parse(answer);
  } catch (const std::exception& error) {
    return Error(fmt::format("the server's response to the negotiation is invalid: {}", error.what()));
  }
  const auto version = std::ranges::find(ProtocolVersions, _negotiation->ProtocolVersion);
  // The position in the table serves as the version number: "1.4" gives 1, and an unknown version
  // is treated like the newest, 2.
  _protocol = version != ProtocolVersions.end() ? static_cast<int>(version - ProtocolVersions.begin()) : NewestProtocol;
  if (version == ProtocolVersions.end()) {
    HttpLibraryManager::GetLogger()->Warning(
        Division, fmt::format("the server uses an unknown protocol version, {}", _negotiation->ProtocolVersion));
  }
  // Number 0 is the web socket, which is skipped if the server does not offer it.
  _nextTransport = _negotiation->TryWebSockets ? 0 : 1;
  if (SetState(Connecting)) ConnectNextTransport();
}

void HubConnection::Core::ConnectNextTransport() {
  // Messages from a transport that failed before it had started must not be mixed with those of
  // the next one.
  _pendingMessages.clear();
  if (const auto failed = std::exchange(_transport, nullptr)) failed->Abort();
  // The number advances with each attempt, so a series of failures goes through 0, 1 and 2, then
  // gets null and closes the connection.
  const auto transport = MakeTransport(_nextTransport++, *this);
  if (!transport) return Close();
  _transport = transport;
  _connectBeganAt = Clock::SteadySeconds();
  // May fail at once and, through Error, put the next transport into _transport. The local pointer
  // keeps this one alive until the call returns.
  transport->Connect();
}

bool HubConnection::Core::EnterConnected() {
  _isAttemptRunning = false;
  // Both periods start now; otherwise the time spent reconnecting would count as silence and
  // trigger the next reconnect.
  _lastMessageAt = _lastPingAt = Clock::SteadySeconds();
  _lastErrorAt = -std::numeric_limits<double>::infinity();
  HttpLibraryManager::GetLogger()->Information(
      Division, fmt::format("{}: connected over {}, version {}", _owner->Uri.Loggable(), Transport(),
                            ProtocolVersions[static_cast<std::size_t>(_protocol)]));
  return SetState(Connected);
}

void HubConnection::Core::TransportStarted() {
  const Hold hold(*this);
  if (_state != Connecting || !EnterConnected()) return;
  Tell(&HubConnection::OnConnected);
  // Follows OnConnected, so that handlers learn of the connection before its first messages. If
  // that handler has closed the connection, TakeAll stops before the first message.
  TakeAll(std::exchange(_pendingMessages, {}));
}

// Failures

void HubConnection::Core::Error(const std::string& reason) {
  const Hold hold(*this);
  if (_state == Closed) return;
  // While quitting, a failure neither reaches OnError nor leads to another transport.
  if (HttpLibraryManager::IsQuitting) return Close();
  HttpLibraryManager::GetLogger()->Error(Division, reason);
  // Ends the current attempt, so that CheckReconnecting can start another once ReconnectDelay has
  // passed since this error.
  _isAttemptRunning = false;
  _lastErrorAt = Clock::SteadySeconds();
  const int change = _stateChanges;
  Tell(&HubConnection::OnError, reason);
  // If a handler has changed the state, it has already decided how to go on. An established
  // connection survives the error, and ChannelLost or the frame updates take care of it. While
  // Connecting, the next transport gets its turn; in the remaining states, the connection closes.
  if (_stateChanges != change || _state == Connected || _state == Reconnecting) return;
  if (_state == Connecting) return ConnectNextTransport();
  Close();
}

void HubConnection::Core::ChannelLost(const std::string& reason) {
  const Hold hold(*this);
  Error(reason);
  // While Reconnecting, a further loss is just a failed attempt. It must not reset
  // _reconnectBeganAt, or the time limit would start again with each failure.
  if (_state != Connected) return;
  _reconnectBeganAt = Clock::SteadySeconds();
  SetState(Reconnecting);  // the first attempt follows after the delay
}

void HubConnection::Core::Reconnect() {
  const Hold hold(*this);
  // An attempt that is still running is left alone, so repeated calls do no harm.
  if ((_state != Connected && _state != Reconnecting) || _isAttemptRunning) return;
  _isAttemptRunning = true;
  // In Reconnecting the clock is already running since the channel was lost.
  if (_state == Connected) _reconnectBeganAt = Clock::SteadySeconds();
  if (!SetState(Reconnecting)) return;
  HttpLibraryManager::GetLogger()->Warning(Division, "reconnecting");
  // A ping that is still under way belongs to the old channel, and its failure would otherwise
  // count as a failure of this attempt.
  _request.Drop();
  _transport->Reconnect();
  // The transport may have finished or failed within the call, and then this event would come
  // after the one for the outcome.
  if (_state == Reconnecting) Tell(&HubConnection::OnReconnecting);
}

void HubConnection::Core::TransportReconnected() {
  const Hold hold(*this);
  if (_state == Reconnecting && EnterConnected()) Tell(&HubConnection::OnReconnected);
}

void HubConnection::Core::OnFrameUpdate(engine::TimeSpan) {
  const Hold hold(*this);
  const double now = Clock::SteadySeconds();
  // Returns after each of these steps, because the handlers they call may change the state that
  // the following lines test.
  if (_beginsAt && now >= *_beginsAt) return Begin();
  if (_state == Connected) return CheckConnected(now);
  if (_state == Reconnecting) return CheckReconnecting(now);
  if (_state != Connecting) return;
  // The negotiation is present in Connecting, Connected and Reconnecting: it is stored before the
  // first of them begins and dropped only after the state has become Closed.
  const engine::TimeSpan limit = _negotiation->TransportConnectTimeout;
  // A limit of zero means that there is none. The error makes ConnectNextTransport give up on this
  // transport.
  if (limit > engine::TimeSpan() && HasPassed(limit, _connectBeganAt, now)) {
    Error(fmt::format("{} did not connect in time", _transport->Name()));
  }
}

void HubConnection::Core::CheckConnected(double now) {
  const engine::TimeSpan silence = _negotiation->KeepAliveTimeout;
  // Zero switches this check off. With a timeout of 20 s and the last message at 100 s, the first
  // update from 120 s on reconnects.
  if (_transport->SupportsKeepAlive() && silence > engine::TimeSpan() && HasPassed(silence, _lastMessageAt, now)) {
    return Reconnect();
  }
  _transport->Update();
  // The state is tested again because Update may have changed it. A ping waits until the previous
  // one has ended.
  if (_state == Connected && !_request.IsUnderWay() && HasPassed(_owner->PingInterval, _lastPingAt, now)) Ping();
}

void HubConnection::Core::CheckReconnecting(double now) {
  // Counts from the loss of the channel, not from the latest attempt: with a limit of 30 s and a
  // loss at 100 s, the connection closes at 130 s even if an attempt began at 128 s.
  if (HasPassed(_negotiation->DisconnectTimeout, _reconnectBeganAt, now)) {
    HttpLibraryManager::GetLogger()->Warning(Division,
                                             "reconnecting took too long, the server no longer knows the connection");
    return Close();
  }
  _transport->Update();
  // While an attempt is running, Reconnect returns without doing anything, so this takes effect
  // only after a failed one.
  if (_state == Reconnecting && HasPassed(_owner->ReconnectDelay, _lastErrorAt, now)) Reconnect();
}

void HubConnection::Core::Ping() {
  // Counted from the start of the ping, so that a failed one is not repeated before the interval
  // is over.
  _lastPingAt = Clock::SteadySeconds();
  const HttpRequestPtr request = MakeRequest(HubRequestKind::Ping);
  if (_state != Connected) return;
  request->ConnectTimeout = _owner->PingInterval;
  _request.Send(request, [this](HttpRequest& ended, const HttpResponsePtr& response) {
    const std::string failure = DescribeFailure(ended, response);
    // While Connected, Error only logs and reports this; a failed ping alone neither reconnects
    // nor closes.
    if (!failure.empty()) return Error("a ping failed: " + failure);
    const std::string answer = ParseResponse(response->GetDataAsText());
    if (answer != PongText) Error(fmt::format("the server answered \"{}\" to a ping", answer));
  });
}

// Closing

void HubConnection::Core::Close() {
  const Hold hold(*this);
  if (_state == Closed) return;
  HttpLibraryManager::GetLogger()->Information(Division, _owner->Uri.Loggable() + ": closed");
  // Clean up before the first handler runs, because it may reopen the connection.
  const HubConnectionState oldState = std::exchange(_state, Closed);
  ++_stateChanges;
  Disconnect();
  Tell(&HubConnection::OnStateChanged, oldState, Closed);
  // Raised even if a handler of the previous event has reopened the connection, so that this end
  // is still reported.
  Tell(&HubConnection::OnClosed);
}

// Raises no events itself. Both callers set the state to Closed first, so that an error reported
// while the requests and the transport are being stopped is ignored.
void HubConnection::Core::Disconnect() {
  HttpLibraryManager::GetFrameUpdateRegistry().Unsubscribe(this);
  _request.Drop();
  // Comes before the negotiation is dropped, because BuildUri takes the connection token from it.
  if (const auto transport = std::exchange(_transport, nullptr)) transport->Abort();
  _negotiation.reset();
  _beginsAt.reset();
  _isAttemptRunning = false;
  _lastMessageId.reset();
  _pendingMessages.clear();
  for (const auto& hub : Hubs) hub->_sentCalls.clear();
}

// Messages

bool HubConnection::Core::SendJson(const std::string& json) {
  const Hold hold(*this);
  // Nothing is queued: a message sent while Reconnecting is refused, and the caller has to send it
  // again later.
  if (_state != Connected || !_transport->Send(json)) return false;
  const auto logger = HttpLibraryManager::GetLogger();
  if (logger->IsVerbose()) logger->Verbose(Division, fmt::format("sent {} bytes over {}", json.size(), Transport()));
  return true;
}

void HubConnection::Core::OnMessage(ServerMessage message) {
  const Hold hold(*this);
  // Held back until TransportStarted, so that no hub is called before OnConnected.
  if (_state == Connecting) return _pendingMessages.push_back(std::move(message));
  // Any message proves that the server is there, including a KeepAliveMessage, which has no other
  // effect.
  _lastMessageAt = Clock::SteadySeconds();
  std::visit([this](auto& content) { this->LogAndTake(content); }, message);
}

void HubConnection::Core::LogAndTake(auto& message) {
  const auto logger = HttpLibraryManager::GetLogger();
  if (logger->IsVerbose()) logger->Verbose(Division, "received " + Loggable(message));
  Take(message);
}

// Handles the messages until a handler ends this connection.
template <class Messages>
void HubConnection::Core::TakeAll(Messages messages) {
  // The copy also keeps the old transport's memory from being reused, so a new transport cannot
  // have the same address and pass for the old one.
  const auto transport = _transport;
  for (auto& message : messages) {
    if (!_transport || _transport != transport) return;
    std::visit([this](auto& content) { this->LogAndTake(content); }, message);
  }
}

void HubConnection::Core::Take(const DataMessage& message) { Tell(&HubConnection::OnNonHubMessage, message.Data); }

void HubConnection::Core::Take(MultiMessage& message) {
  // Poll and reconnect requests send this id, so it has to be stored before Reconnect or a handler
  // can cause one.
  _lastMessageId = message.MessageId;
  if (message.GroupsToken) _groupsToken = *message.GroupsToken;
  if (message.ShouldReconnect) Reconnect();
  // Reconnecting keeps the transport object, so the contents are still handled, unless a handler
  // has closed the connection.
  TakeAll(std::move(message.Data));
}

void HubConnection::Core::Take(const MethodCallMessage& message) {
  if (const auto hub = _owner->FindHub(message.Hub)) return hub->OnServerCall(message);
  HttpLibraryManager::GetLogger()->Warning(Division,
                                           fmt::format("the server called the unknown hub \"{}\"", message.Hub));
}

// Receives the message types without an overload of their own, which answer calls. The hubs are
// asked in turn until one recognizes the call as its own.
void HubConnection::Core::Take(const auto& answer) {
  if (std::ranges::any_of(Hubs, [&](const auto& hub) { return hub->OnAnswer(answer); })) return;
  HttpLibraryManager::GetLogger()->Warning(Division,
                                           fmt::format("the server answered the unknown call {}", answer.InvocationId));
}

// Requests

HttpRequestPtr HubConnection::Core::MakeRequest(HubRequestKind kind) {
  auto request = std::make_shared<HttpRequest>(BuildUri(kind, ""), HttpMethod::Get, true, true, nullptr);
  request->WaitsForNews = true;
  // Runs handlers, so callers have to check the state before they send the request.
  PrepareRequest(*request, kind);
  return request;
}

// With the path "/hubs" or "/hubs/", a first negotiation leads to
// "/hubs/negotiate?tid=0&_=...&clientProtocol=1.5", followed by the hubs and the owner's own
// parameters. A ping names neither the protocol nor the connection.
net::Uri HubConnection::Core::BuildUri(HubRequestKind kind, std::string_view transport) {
  std::string query;
  const auto add = [&](std::string_view key, std::string_view value) {
    if (!query.empty()) query += '&';
    query += net::Uri::EscapeDataString(key);
    // An empty value leaves just the key, without an equals sign.
    if (!value.empty()) query += "=" + net::Uri::EscapeDataString(value);
  };
  // These two continue an earlier exchange, so they tell the server which message arrived last.
  if (kind == HubRequestKind::Poll || kind == HubRequestKind::Reconnect) {
    if (_lastMessageId) add("messageId", *_lastMessageId);
    if (!_groupsToken.empty()) add("groupsToken", _groupsToken);
  }
  // Makes the URI unique, so that no cache answers it.
  add("tid", std::to_string(_requestCounter++));
  // Keeps the low 32 bits of the ticks, possibly as a negative number, which is enough for a value
  // that only has to vary.
  add("_", std::to_string(static_cast<std::int32_t>((Clock::UtcNow() - DateTime(1970, 1, 1)).Ticks())));
  if (kind != HubRequestKind::Ping) {
    if (!transport.empty()) add("transport", transport);
    add("clientProtocol", ProtocolVersions[_protocol]);
    if (_negotiation && !_negotiation->ConnectionToken.empty()) add("connectionToken", _negotiation->ConnectionToken);
    ValueList names;
    for (const auto& hub : Hubs) names.push_back(ValueMap{{"name", hub->Name}});
    if (!names.empty()) add("connectionData", *HttpJson::Encode(names));
  }
  for (const auto& [key, value] : _owner->AdditionalQueryParams) add(key, value);
  const std::string& path = _owner->Uri.Path();
  return _owner->Uri.WithPath(fmt::format("{}{}{}", path, path.ends_with('/') ? "" : "/", PathSegment(kind)))
      .WithQuery(query);
}

void HubConnection::Core::PrepareRequest(HttpRequest& request, HubRequestKind kind) {
  if (_owner->AuthProvider) Guard(Division, [&] { _owner->AuthProvider->PrepareRequest(request, kind); });
  // Comes after the provider, so that handlers see what it has added to the request and can change
  // it.
  Tell(&HubConnection::OnPrepareRequest, request, kind);
}

// Public interface

HubConnection::HubConnection(net::Uri uri, HubList hubs)
    : Uri(std::move(uri)), _core(std::make_shared<Core>(*this, std::move(hubs))) {}

HubConnection::HubConnection(net::Uri uri, std::initializer_list<std::string> hubNames)
    : HubConnection(std::move(uri), MakeHubs(hubNames)) {}

// Core lives on if a Hold further up the stack still refers to it, and therefore has to forget its
// owner here.
HubConnection::~HubConnection() { _core->Leave(); }

void HubConnection::Open() { _core->Open(); }
void HubConnection::Close() { _core->Close(); }
void HubConnection::Reconnect() { _core->Reconnect(); }

bool HubConnection::Send(const Value& value) {
  std::optional<std::string> text;
  // An encoder can fail by throwing or by returning nothing; both are logged and become false.
  try {
    text = JsonEncoder->Encode(value);
  } catch (...) {
    HttpLibraryManager::GetLogger()->Exception(Division, "a value cannot be encoded", std::current_exception());
    return false;
  }
  if (!text) HttpLibraryManager::GetLogger()->Error(Division, "a value cannot be encoded");
  return text && SendJson(*text);
}

bool HubConnection::SendJson(const std::string& json) { return _core->SendJson(json); }

// Ignores case, so a call to "chathub" finds "ChatHub". Null if there is no such hub.
std::shared_ptr<HubProxy> HubConnection::FindHub(std::string_view name) const {
  const auto hasName = [&](const auto& hub) { return engine::EqualsIgnoringCase(hub->Name, name); };
  const auto found = std::ranges::find_if(Hubs(), hasName);
  return found != Hubs().end() ? *found : nullptr;
}

const HubList& HubConnection::Hubs() const { return _core->Hubs; }
HubConnectionState HubConnection::State() const { return _core->State(); }
const NegotiationData* HubConnection::NegotiationResult() const { return _core->NegotiationResult(); }
std::string HubConnection::Transport() const { return _core->Transport(); }
std::string HubConnection::Protocol() const {
  // Empty without a negotiation, because the number in Core is then just a default or left from an
  // earlier connection.
  return NegotiationResult() ? std::string(ProtocolVersions[static_cast<std::size_t>(_core->Protocol())]) : "";
}
// Disconnect does not reset the counter, so calls after reopening do not repeat earlier ids.
std::uint64_t HubConnection::TakeCallId() { return _core->CallCounter++; }

}  // namespace net
