/*
 * Connects a client to a hub and passes messages both ways. Connecting is a chain of steps:
 * authentication if the provider wants it, negotiation, possibly a redirect that starts the chain
 * again, and then the web socket. A step starts the next one itself or leaves that to a callback,
 * and an exception in it closes the client. The state changes only in SetState, which also
 * releases everything on closing. Once the socket exists, frame updates drive it, and what arrives
 * goes to the subscriptions or to the callbacks stored under their invocation ids.
 */
#include "net/hub_client/hub_client.h"

#include <fmt/format.h>

#include <charconv>
#include <map>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/unicode.h"
#include "net/http/http_library_manager.h"
#include "net/http/http_request.h"
#include "net/http/http_response.h"
#include "net/http/owned_request.h"
#include "net/hub/raise.h"
#include "net/hub_client/hub_client_web_socket_transport.h"
#include "net/io/frame_update_registry.h"

namespace net {
namespace {

using engine::Clock;
using enum HubClientState;

constexpr const char* Division = "HubClient";

// Accepts only text that is a number to its last character: "12" gives 12, while "", "12a" and a
// number beyond 64 bits give nothing.
std::optional<std::int64_t> ParseId(const std::string& text) {
  std::int64_t id = 0;
  const char* end = text.data() + text.size();
  const auto [stop, error] = std::from_chars(text.data(), end, id);
  return error == std::errc() && stop == end ? std::optional(id) : std::nullopt;
}

}  // namespace

// The implementation of HubClient. Any handler may close or destroy the client, so code that has called one must check
// the state before continuing. A destroyed client counts as closed.
class HubClient::Core : public FrameUpdateSubscriber, public std::enable_shared_from_this<Core> {
 public:
  Core(HubClient& owner, net::Uri uri, HubClientOptions options, std::shared_ptr<const HubProtocol> protocol)
      : _owner(&owner), _uri(std::move(uri)), _options(options), _protocol(std::move(protocol)) {}
  void Leave();  // called by the owner's destructor

  void StartConnect();
  void StartClose();
  bool SendMessage(const Message& message);
  void OnFrameUpdate(engine::TimeSpan elapsed) override;

 private:
  friend HubClient;
  struct CallSubscription {
    std::string method;
    HubCallHandler handler;
  };

  void Tell(auto HubClient::* event, auto&&... arguments) {
    if (_owner) Raise(Division, _owner->*event, *_owner, arguments...);
  }
  void SetState(HubClientState state, const std::string& reason = {});
  void Attempt(const std::function<void()>& step);

  void Authenticate();
  void StartNegotiation();
  void OnNegotiated(const HttpRequest& request, const HttpResponsePtr& response);
  void Redirect(const net::Uri& target);
  void ConnectTransport();

  static void Log(std::string_view what, const Message& message);
  void OnMessages(const std::vector<Message>& messages);
  bool IsWanted(const Message& message);
  void OnCall(const Message& call);
  void OnAnswer(const Message& answer);

  HubClient* _owner;  // null once destroyed
  // Compared by order as well: _state >= Closing means closing or closed, so the enumerators must
  // keep their sequence.
  HubClientState _state = Initial;
  net::Uri _uri;
  HubClientOptions _options;
  const std::shared_ptr<const HubProtocol> _protocol;

  OwnedRequest _request;  // the negotiation
  std::optional<NegotiationResponse> _negotiation;
  int _redirectCount = 0;
  std::shared_ptr<HubClientWebSocketTransport> _transport;
  double _lastSentAt = 0;  // steady seconds

  std::int64_t _lastInvocationId = 0;
  std::map<std::int64_t, HubMessageCallback> _invocations;  // awaiting completion
  std::vector<CallSubscription> _subscriptions;
};

// Clears the owner first, so that the closing releases everything but Tell raises no event.
void HubClient::Core::Leave() {
  _owner = nullptr;
  SetState(Closed);
}

void HubClient::Core::SetState(HubClientState state, const std::string& reason) {
  if (state == _state) return;
  HttpLibraryManager::GetLogger()->Information(
      Division,
      fmt::format("{}, was {}{}{}", engine::ToText(state), engine::ToText(_state), reason.empty() ? "" : ": ", reason));
  _state = state;
  if (state == Connected) {
    _lastSentAt = Clock::SteadySeconds();
    Tell(&HubClient::OnConnected);
  } else if (state == Closed) {
    // Releases first and tells last, because the handler may destroy the client. Clearing the
    // invocations calls none of them.
    HttpLibraryManager::GetFrameUpdateRegistry().Unsubscribe(this);
    _request.Drop();
    _transport = nullptr;
    _invocations.clear();
    // An empty reason means a normal end: a Close message without error text leads to OnClosed,
    // one with "full" to OnError.
    reason.empty() ? Tell(&HubClient::OnClosed) : Tell(&HubClient::OnError, reason);
  }
}

// Runs one step of connecting, and closes the client if the step throws.
void HubClient::Core::Attempt(const std::function<void()>& step) {
  // Keeps the Core alive until the step has ended, even if a handler destroys the owner in it, as
  // the catch block still needs it.
  const auto self = shared_from_this();
  try {
    step();
  } catch (const std::exception& error) {
    // If the client is already closed, SetState ignores this, so an error after the end is not
    // reported.
    SetState(Closed, error.what());
  }
}

// Connecting

void HubClient::Core::StartConnect() {
  // Redirected is accepted too, because Redirect calls this to run the whole chain for the new
  // address.
  if (_state != Initial && _state != Redirected) {
    return HttpLibraryManager::GetLogger()->Warning(
        Division, fmt::format("a client can connect only once, this one is {}", engine::ToText(_state)));
  }
  Attempt([this] { Authenticate(); });
}

void HubClient::Core::Authenticate() {
  const auto provider = _owner->AuthenticationProvider;
  if (!provider || !provider->IsPreAuthRequired()) return StartNegotiation();
  SetState(Authenticating);
  // Only the provider's first reply counts. If the client was asked to close in the meantime, it closes then.
  const auto ifWaiting = [this, isAnswered = std::make_shared<bool>(false)](auto handler) {
    // Both handlers share one isAnswered through the copied pointer. They hold the Core weakly, so
    // a provider that keeps them does not keep a dropped client alive, and they touch members only
    // after the lock.
    return [this, weak = weak_from_this(), isAnswered, handler](const auto&... reason) {
      const auto self = weak.lock();
      if (self && _owner && !std::exchange(*isAnswered, true)) handler(reason...);
    };
  };
  // The reply may come long after the Attempt in StartConnect has returned, so the next step gets
  // its own.
  provider->StartAuthentication(ifWaiting([this] { Attempt([this] { StartNegotiation(); }); }),
                                ifWaiting([this](const std::string& reason) { SetState(Closed, reason); }));
}

void HubClient::Core::StartNegotiation() {
  if (_state == Closing) return SetState(Closed);
  if (_options.SkipNegotiation) return ConnectTransport();
  SetState(Negotiating);
  // Both "/hub" and "/hub/" become "/hub/negotiate".
  const std::string& path = _uri.Path();
  const auto request = std::make_shared<HttpRequest>(
      _uri.WithPath(fmt::format("{}{}negotiate", path, path.ends_with('/') ? "" : "/")), HttpMethod::Post);
  request->WaitsForNews = true;
  if (const auto provider = _owner->AuthenticationProvider) provider->PrepareRequest(*_owner, *request);
  // The provider may have closed or destroyed the client just now, and then nothing must be sent.
  if (_state != Negotiating) return;
  _request.Send(request, [this](HttpRequest& ended, const HttpResponsePtr& response) {
    Attempt([&] { OnNegotiated(ended, response); });
  });
}

void HubClient::Core::OnNegotiated(const HttpRequest& request, const HttpResponsePtr& response) {
  const std::string failure = DescribeFailure(request, response);
  if (!failure.empty()) throw engine::IoError("the negotiation failed: " + failure);
  NegotiationResponse negotiation = NegotiationResponse::Parse(response->GetDataAsText(), _uri);
  // An answer without a token inherits the previous one, so a token that came with a redirect is
  // also used at the next address.
  if (negotiation.AccessToken.empty() && _negotiation) negotiation.AccessToken = _negotiation->AccessToken;
  _negotiation = std::move(negotiation);
  _negotiation->Url ? Redirect(*_negotiation->Url) : ConnectTransport();
}

void HubClient::Core::Redirect(const net::Uri& target) {
  SetState(Redirected);
  // Counts before comparing, so the limit itself is already too much: with MaxRedirects at 1 the
  // first redirect fails, with 100 the client follows 99.
  if (++_redirectCount >= _options.MaxRedirects) {
    throw engine::IoError(fmt::format("the server redirected the client {} times", _redirectCount));
  }
  // The address is replaced before the event, so Uri() gives handlers the new one. It is copied,
  // as target lies inside _negotiation, which the next answer overwrites.
  const net::Uri from = std::exchange(_uri, target);
  Tell(&HubClient::OnRedirected, from, _uri);
  if (_state == Redirected) StartConnect();
}

void HubClient::Core::ConnectTransport() {
  if (_negotiation && !_negotiation->Supports("WebSockets")) {
    throw engine::NotSupportedError("the server does not offer web sockets");
  }
  const bool hasId = _negotiation && !_negotiation->ConnectionId.empty();
  net::Uri address = hasId ? AddParameter(_uri, "id", _negotiation->ConnectionId) : _uri;
  const auto provider = _owner->AuthenticationProvider;
  if (provider) address = provider->PrepareUri(*_owner, address);
  const auto transport = std::make_shared<HubClientWebSocketTransport>(address, _protocol);
  // The owner is tested again because PrepareUri may have destroyed it.
  if (provider && _owner) provider->PrepareRequest(*_owner, transport->UpgradeRequest());
  // If the provider ended the client, the transport is dropped here, before it is started or
  // subscribed.
  if (_state >= Closing) return;

  // The Core owns the transport, so handlers that held the Core strongly would form a cycle and
  // keep both alive.
  const auto ifAlive = [this](auto handler) {
    return [weak = weak_from_this(), handler](const auto&... arguments) {
      if (const auto self = weak.lock()) handler(arguments...);
    };
  };
  transport->OnConnected = ifAlive([this] {
    // A connection that succeeds while the client is closing must not turn it back to Connected.
    if (_state != Closing) SetState(Connected);
  });
  transport->OnMessages = ifAlive([this](const std::vector<Message>& messages) { OnMessages(messages); });
  transport->OnClosed = ifAlive([this](const std::string& reason) { SetState(Closed, reason); });
  _transport = transport;
  HttpLibraryManager::GetFrameUpdateRegistry().Subscribe(shared_from_this());
  transport->StartConnect();
}

void HubClient::Core::StartClose() {
  if (_state >= Closing) return;
  const auto self = shared_from_this();
  // Remembered because the last line must know whether a provider still owes a reply, which
  // Closing no longer shows.
  const HubClientState oldState = _state;
  SetState(Closing);
  if (const auto transport = _transport) return transport->StartClose();
  // During authentication, the provider's reply finishes closing.
  if (oldState != Authenticating) SetState(Closed);
}

// Messages

// Omits results and items, which may be private. Message::ToString already omits arguments.
void HubClient::Core::Log(std::string_view what, const Message& message) {
  const auto logger = HttpLibraryManager::GetLogger();
  if (!logger->IsVerbose()) return;
  Message head = message;
  head.item = head.result = Value();
  logger->Verbose(Division, fmt::format("{} {}", what, head.ToString()));
}

bool HubClient::Core::SendMessage(const Message& message) {
  if (_state != Connected) return false;
  Log("sent", message);
  _lastSentAt = Clock::SteadySeconds();
  return _transport->Send(message);
}

void HubClient::Core::OnFrameUpdate(engine::TimeSpan) {
  // Works on a copy, as a handler may close the client during the update and reset _transport. The
  // state is therefore read only afterwards.
  if (const auto transport = _transport) transport->Update();
  const double interval = _options.PingInterval.TotalSeconds();
  // With an interval of 15 seconds and the last message sent at 100, nothing goes out at 114.9 and
  // a ping does at 115.
  if (_state != Connected || interval <= 0 || Clock::SteadySeconds() - _lastSentAt < interval) return;
  SendMessage({.type = MessageType::Ping});
}

void HubClient::Core::OnMessages(const std::vector<Message>& messages) {
  for (const Message& message : messages) {
    Log("received", message);
    // Returns instead of continuing, so a rejected message takes the rest of the batch with it.
    // The state is tested after the hooks, since they may close the client. Closing alone does not
    // stop the loop.
    if (!IsWanted(message) || _state == Closed) return;
    if (message.type == MessageType::Invocation) OnCall(message);
    if (message.type == MessageType::StreamItem || message.type == MessageType::Completion) OnAnswer(message);
    if (message.type == MessageType::Close) SetState(Closed, message.error);
  }
}

bool HubClient::Core::IsWanted(const Message& message) {
  bool isWanted = true;
  if (!_owner) return isWanted;
  _owner->OnMessage.ForEach([&](const auto& handler) {
    isWanted = true;  // even if the handler throws
    Guard(Division, [&] { isWanted = handler(*_owner, message); });
  });
  return isWanted;
}

void HubClient::Core::OnCall(const Message& call) {
  // The count is taken before the first handler runs, so a handler added during a call gets only
  // later ones. The loop ends early if a handler destroys the client.
  for (std::size_t i = 0, count = _subscriptions.size(); i < count && _owner; ++i) {
    if (!engine::EqualsIgnoringCase(_subscriptions[i].method, call.target)) continue;
    Raise(Division, _subscriptions[i].handler, call.arguments);
  }
}

void HubClient::Core::OnAnswer(const Message& answer) {
  const auto id = ParseId(answer.invocationId);
  // Unreadable and unknown ids are ignored, as are answers to calls sent without a callback, which
  // were not stored.
  const auto found = id ? _invocations.find(*id) : _invocations.end();
  if (found == _invocations.end()) return;
  // Copied because the entry may vanish before the callback is done: a completion erases it, and
  // closing clears them all.
  const HubMessageCallback callback = found->second;
  if (answer.type == MessageType::Completion) _invocations.erase(found);
  Raise(Division, callback, answer);
}

// Public interface

HubClient::HubClient(net::Uri uri, HubClientOptions options, std::shared_ptr<const HubProtocol> protocol)
    : _core(std::make_shared<Core>(*this, std::move(uri), options, std::move(protocol))) {
  if (!_core->_protocol) throw engine::ArgumentAbsentError("a hub client needs a protocol");
}

HubClient::~HubClient() { _core->Leave(); }

void HubClient::StartConnect() { _core->StartConnect(); }
void HubClient::StartClose() { _core->StartClose(); }

std::int64_t HubClient::SendInvocation(std::string_view target, CallArguments arguments, HubMessageCallback callback,
                                       bool isStreamed) {
  if (_core->_state != Connected) return -1;
  const std::int64_t id = ++_core->_lastInvocationId;
  _core->SendMessage({.type = isStreamed ? MessageType::StreamInvocation : MessageType::Invocation,
                      .invocationId = std::to_string(id),
                      .nonblocking = !callback,
                      .target = std::string(target),
                      .arguments = std::move(arguments)});
  // Stored only after sending, so if the message cannot be encoded and SendMessage throws, no
  // entry stays behind.
  if (callback) _core->_invocations.emplace(id, std::move(callback));
  return id;
}

bool HubClient::SendMessage(const Message& message) { return _core->SendMessage(message); }

FuturePtr<bool> HubClient::Invoke(std::string_view target, CallArguments arguments) {
  const auto future = std::make_shared<Future<bool>>();
  SendInvocation(target, std::move(arguments), [future](const Message& message) {
    if (!message.error.empty()) return future->Fail(std::make_exception_ptr(engine::Error(message.error)));
    future->AssignValue(true);
  });
  return future;
}

// Does not look for an earlier entry, so a method can have several handlers, called in the order
// they were added.
void HubClient::On(std::string_view method, HubCallHandler handler) {
  _core->_subscriptions.push_back({std::string(method), std::move(handler)});
}

HubClientOptions& HubClient::Options() { return _core->_options; }
HubClientState HubClient::State() const { return _core->_state; }
const net::Uri& HubClient::Uri() const { return _core->_uri; }
// Points into the Core, so the content changes when a redirect brings another answer.
const NegotiationResponse* HubClient::NegotiationResult() const {
  return _core->_negotiation ? &*_core->_negotiation : nullptr;
}
int HubClient::RedirectCount() const { return _core->_redirectCount; }

}  // namespace net
