// A connection to a hub on a server, for calls in both directions and streams of items.
//
//   HubClient _client{Uri("https://server.test/hub")};
//
//   _client.On<std::string, int>("say", [this](const std::string& text, int count) { Show(text, count); });
//   _client.OnConnected = [this](HubClient&) {
//     _client.InvokeWithResult<int>("Add", {1, 2})->OnSuccess([this](const int& sum) { Show(sum); });
//   };
//   _client.StartConnect();
//
// Use it only on the thread that pumps the library's updates, which also runs the handlers. They may close or destroy
// their own client. The destructor disconnects, and no handler runs after that, so a class that has the client as a
// member may capture `this`.
#pragma once

#include <functional>
#include <memory>

#include "engine/base/enum_names.h"
#include "net/http/event.h"
#include "net/hub/call_arguments.h"
#include "net/hub/convert_to.h"
#include "net/hub/future.h"
#include "net/hub_client/hub_client_auth_provider.h"
#include "net/hub_client/hub_protocol.h"
#include "net/hub_client/negotiation_response.h"

namespace net {

enum class HubClientState { Initial, Authenticating, Negotiating, Redirected, Connected, Closing, Closed };
constexpr auto NamesOf(HubClientState) {
  using enum HubClientState;
  return std::to_array<engine::EnumName<HubClientState>>({{Initial, "Initial"},
                                                          {Authenticating, "Authenticating"},
                                                          {Negotiating, "Negotiating"},
                                                          {Redirected, "Redirected"},
                                                          {Connected, "Connected"},
                                                          {Closing, "Closing"},
                                                          {Closed, "Closed"}});
}

struct HubClientOptions {
  bool SkipNegotiation = false;                                       // open the web socket directly
  engine::TimeSpan PingInterval = engine::TimeSpan::FromSeconds(15);  // after the last message; zero disables pings
  int MaxRedirects = 100;
};

// The items received from a stream so far.
template <class T>
struct StreamItemContainer {
  void AddItem(T item) {
    LastAdded = item;
    Items.push_back(std::move(item));
  }

  std::int64_t Id = -1;
  std::vector<T> Items;
  T LastAdded{};
  bool IsCanceled = false;
};
template <class T>
using StreamItems = std::shared_ptr<StreamItemContainer<T>>;

template <class T>
using FuturePtr = std::shared_ptr<FutureHandle<T>>;

using HubClientHandler = std::function<void(HubClient&)>;
using HubClientErrorHandler = std::function<void(HubClient&, const std::string& reason)>;
using HubClientRedirectHandler = std::function<void(HubClient&, const Uri& from, const Uri& to)>;
using HubClientMessageHandler = std::function<bool(HubClient&, const Message&)>;
using HubMessageCallback = std::function<void(const Message&)>;
using HubCallHandler = std::function<void(const ValueList& arguments)>;

class HubClient {
 public:
  explicit HubClient(net::Uri uri, HubClientOptions options = {},
                     std::shared_ptr<const HubProtocol> protocol = std::make_shared<HubJsonProtocol>());
  ~HubClient();
  HubClient(const HubClient&) = delete;

  void StartConnect();  // only once
  void StartClose();    // OnClosed follows

  // Call a method of the server. A failed call reports the server's error message. The future stays pending if there is
  // no connection, if it closes before the result arrives, or if the result is not a T, which is logged.
  FuturePtr<bool> Invoke(std::string_view target, CallArguments arguments = {});
  template <class T>
  FuturePtr<T> InvokeWithResult(std::string_view target, CallArguments arguments = {});

  // Calls a method that returns a stream of items: OnItem runs for each, OnSuccess at the end.
  template <class T>
  FuturePtr<StreamItems<T>> Stream(std::string_view target, CallArguments arguments = {});
  template <class T>
  void CancelStream(StreamItemContainer<T>& stream);  // OnSuccess follows once the server has stopped

  // The low-level call behind all of these. The callback receives any items and then the completion; without a
  // callback, the server need not reply. Returns the call's id, or -1 without a connection.
  std::int64_t SendInvocation(std::string_view target, CallArguments arguments, HubMessageCallback callback = {},
                              bool isStreamed = false);

  // Sends a message as it is, such as a ping. False without a connection. Throws if the protocol cannot encode it.
  bool SendMessage(const Message& message);

  // Adds a handler for the server's calls to this method, whose name is case-insensitive. Each argument is converted to
  // its T; calls with a different number of arguments are logged and ignored.
  template <class... T>
  void On(std::string_view method, std::type_identity_t<std::function<void(const T&...)>> handler);
  void On(std::string_view method, HubCallHandler handler);  // accepts any arguments

  Event<HubClientHandler> OnConnected;
  Event<HubClientHandler> OnClosed;      // after a normal close
  Event<HubClientErrorHandler> OnError;  // closed because of an error
  Event<HubClientRedirectHandler> OnRedirected;
  // Before each message is handled. If the last handler returns false, the message and the rest of its frame are
  // dropped.
  Event<HubClientMessageHandler> OnMessage;

  std::shared_ptr<HubClientAuthProvider> AuthenticationProvider = std::make_shared<DefaultHubClientAuthProvider>();

  HubClientOptions& Options();  // may be changed at any time

  HubClientState State() const;
  const net::Uri& Uri() const;                           // after any redirects
  const NegotiationResponse* NegotiationResult() const;  // null if there is none
  int RedirectCount() const;

 private:
  class Core;

  const std::shared_ptr<Core> _core;  // outlives this object while calling a handler
};

template <class T>
FuturePtr<T> HubClient::InvokeWithResult(std::string_view target, CallArguments arguments) {
  const auto future = std::make_shared<Future<T>>();
  SendInvocation(target, std::move(arguments), [future](const Message& message) {
    if (!message.error.empty()) return future->Fail(std::make_exception_ptr(engine::Error(message.error)));
    future->AssignValue(ConvertTo<T>(message.result));
  });
  return future;
}

template <class T>
FuturePtr<StreamItems<T>> HubClient::Stream(std::string_view target, CallArguments arguments) {
  const auto future = std::make_shared<Future<StreamItems<T>>>();
  const auto stream = std::make_shared<StreamItemContainer<T>>();
  future->BeginProcess(stream);
  const auto onMessage = [future, stream](const Message& message) {
    if (message.type == MessageType::Completion) {
      if (message.error.empty()) return future->AssignValue(stream);
      return future->Fail(std::make_exception_ptr(engine::Error(message.error)));
    }
    if (stream->IsCanceled) return;
    stream->AddItem(ConvertTo<T>(message.item));
    future->AssignItem(stream);
  };
  stream->Id = SendInvocation(target, std::move(arguments), onMessage, true);
  return future;
}

template <class T>
void HubClient::CancelStream(StreamItemContainer<T>& stream) {
  stream.IsCanceled = true;
  if (stream.Id >= 0) SendMessage({.type = MessageType::CancelInvocation, .invocationId = std::to_string(stream.Id)});
}

template <class... T>
void HubClient::On(std::string_view method, std::type_identity_t<std::function<void(const T&...)>> handler) {
  On(method, HubCallHandler([handler = std::move(handler)](const ValueList& arguments) {
       if (arguments.size() != sizeof...(T)) throw engine::ArgumentError("the call has the wrong number of arguments");
       [&]<std::size_t... I>(std::index_sequence<I...>) {
         handler(ConvertTo<T>(arguments[I])...);
       }(std::index_sequence_for<T...>());
     }));
}

}  // namespace net
