// A persistent connection to a server with hubs, for calls in both directions and plain messages. It picks the best
// transport that the server and the network support, detects interruptions and reconnects.
//
//   std::shared_ptr<HubProxy> _chat = std::make_shared<HubProxy>("chat");
//   HubConnection _connection{Uri("https://server.test/live"), {_chat}};
//
//   _connection.OnConnected = [this](HubConnection&) { _chat->Call("Join", {"ada"}); };
//   _connection.Open();
//
// Use it on the thread that pumps the library's updates, which also runs the handlers; only Send, SendJson and calls to
// hubs are thread-safe. Handlers may close or destroy their own connection. The destructor disconnects, and no handler
// runs after that, so a class that has the connection as a member may capture `this`.
#pragma once

#include "engine/base/enum_names.h"
#include "net/hub/connection_auth_provider.h"
#include "net/hub/connection_json_encoder.h"
#include "net/hub/hub_proxy.h"
#include "net/hub/negotiation_data.h"
#include "net/io/uri.h"

namespace net {

enum class HubConnectionState {
  Initial,
  Authenticating,
  Negotiating,
  Connecting,
  Connected,
  Reconnecting,  // from the moment the connection was lost
  Closed
};
constexpr auto NamesOf(HubConnectionState) {
  using enum HubConnectionState;
  return std::to_array<engine::EnumName<HubConnectionState>>({{Initial, "Initial"},
                                                              {Authenticating, "Authenticating"},
                                                              {Negotiating, "Negotiating"},
                                                              {Connecting, "Connecting"},
                                                              {Connected, "Connected"},
                                                              {Reconnecting, "Reconnecting"},
                                                              {Closed, "Closed"}});
}

using HubList = std::vector<std::shared_ptr<HubProxy>>;

using HubConnectionHandler = std::function<void(HubConnection&)>;
using HubConnectionErrorHandler = std::function<void(HubConnection&, const std::string& reason)>;
using HubConnectionStateHandler =
    std::function<void(HubConnection&, HubConnectionState oldState, HubConnectionState newState)>;
using HubConnectionDataHandler = std::function<void(HubConnection&, const Value&)>;
using HubPrepareRequestHandler = std::function<void(HubConnection&, HttpRequest&, HubRequestKind)>;

class HubConnection {
 public:
  explicit HubConnection(net::Uri uri, HubList hubs = {});
  HubConnection(net::Uri uri, std::initializer_list<std::string> hubNames);
  ~HubConnection();
  HubConnection(const HubConnection&) = delete;

  void Open();   // may be called again after closing; after a failure it waits for ReconnectDelay first
  void Close();  // pending calls are never answered
  void Reconnect();

  // Sends a message that is not for a hub. False if it was not sent: there is no connection, or the value has no JSON
  // form.
  bool Send(const Value& value);
  bool SendJson(const std::string& json);

  std::shared_ptr<HubProxy> FindHub(std::string_view name) const;  // ignores case; null if there is none
  const HubList& Hubs() const;
  HubConnectionState State() const;
  const NegotiationData* NegotiationResult() const;  // null if there is none
  std::string Transport() const;  // "webSockets", "serverSentEvents" or "longPolling"; empty if there is none
  std::string Protocol() const;   // the negotiated version, such as "1.5"

  Event<HubConnectionHandler> OnConnected;  // not after a reconnection
  Event<HubConnectionHandler> OnClosed;
  Event<HubConnectionErrorHandler> OnError;    // the connection stays open if possible
  Event<HubConnectionHandler> OnReconnecting;  // at each attempt
  Event<HubConnectionHandler> OnReconnected;
  Event<HubConnectionStateHandler> OnStateChanged;  // also when a new attempt leaves the state unchanged
  Event<HubConnectionDataHandler> OnNonHubMessage;
  Event<HubPrepareRequestHandler> OnPrepareRequest;  // to add headers, for example

  // Options for Open.
  ParameterMap AdditionalQueryParams;  // added to every URI
  std::shared_ptr<ConnectionJsonEncoder> JsonEncoder = std::make_shared<DefaultJsonEncoder>();
  std::shared_ptr<ConnectionAuthProvider> AuthProvider;
  engine::TimeSpan PingInterval = engine::TimeSpan::FromMinutes(5);
  engine::TimeSpan ReconnectDelay = engine::TimeSpan::FromSeconds(5);  // after a failure

  const net::Uri Uri;

 private:
  friend HubProxy;
  class Core;
  std::uint64_t TakeCallId();

  const std::shared_ptr<Core> _core;  // outlives this object while calling a handler
};

}  // namespace net
