// The client side of a hub, which is a named set of methods on the server: calls them, and handles the server's calls.
//
//   _chat = std::make_shared<HubProxy>("chat");
//   _chat->On("say", [this](HubProxy&, const MethodCallMessage& call) { Show(call.Arguments.at(0).ToText()); });
//   _chat->Call("Add", {1, 2}, [](HubProxy&, const ClientMessage&, const ResultMessage& sum) { ... });
//
// A HubProxy belongs to a HubConnection. Call is thread-safe; handlers run on the thread that pumps the library's
// updates.
#pragma once

#include <functional>
#include <map>

#include "net/http/event.h"
#include "net/hub/call_arguments.h"
#include "net/hub/server_message.h"
#include "net/hub/types.h"

namespace net {

struct ClientMessage;

using HubServerCallHandler = std::function<void(HubProxy&, const std::string& method, const ValueList& arguments)>;
using HubMethodHandler = std::function<void(HubProxy&, const MethodCallMessage&)>;
using HubResultCallback = std::function<void(HubProxy&, const ClientMessage&, const ResultMessage&)>;
using HubFailureCallback = std::function<void(HubProxy&, const ClientMessage&, const FailureMessage&)>;
using HubProgressCallback = std::function<void(HubProxy&, const ClientMessage&, const ProgressMessage&)>;

// A call to a method of the server.
struct ClientMessage {
  std::string Method;
  ValueList Args;
  HubResultCallback ResultCallback;
  HubFailureCallback ResultErrorCallback;
  HubProgressCallback ProgressCallback;
  std::uint64_t CallIdx = 0;
};

class HubProxy {
 public:
  explicit HubProxy(std::string name) : Name(std::move(name)) {}
  virtual ~HubProxy() = default;
  HubProxy(const HubProxy&) = delete;

  // False if the call was not sent. A call that is lost on its way, or whose connection closes, is never answered.
  // Throws if the hub has no connection.
  bool Call(std::string method, CallArguments arguments = {}, HubResultCallback onResult = {},
            HubFailureCallback onFailure = {}, HubProgressCallback onProgress = {});

  // Sets the handler for the server's calls to this method, replacing any previous one.
  void On(std::string method, HubMethodHandler handler) { _methodHandlers[std::move(method)] = std::move(handler); }
  Event<HubServerCallHandler> OnMethodCall;  // for every method, before its own handler

  HubConnection* Connection() const { return _connection; }  // null if there is none

  const std::string Name;
  ValueMap State;  // sent with every call, and updated by the server

 private:
  friend HubConnection;
  void OnServerCall(const MethodCallMessage& message);
  bool OnAnswer(const ProgressMessage& message);  // false unless it answers a call of this hub
  bool OnAnswer(const ResultMessage& message);
  bool OnAnswer(const FailureMessage& message);

  std::string BuildCallText(const ClientMessage& call) const;
  void MergeState(const ValueMap& changes);

  HubConnection* _connection = nullptr;
  std::map<std::uint64_t, ClientMessage> _sentCalls;  // awaiting their result
  std::map<std::string, HubMethodHandler> _methodHandlers;
};

}  // namespace net
