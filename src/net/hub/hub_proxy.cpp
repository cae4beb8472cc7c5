#include "net/hub/hub_proxy.h"

#include <fmt/format.h>

#include "engine/base/errors.h"
#include "net/http/http_json.h"
#include "net/http/http_library_manager.h"
#include "net/hub/hub_connection.h"
#include "net/hub/raise.h"

namespace net {
namespace {

constexpr const char* Division = "HubProxy";

}  // namespace

bool HubProxy::Call(std::string method, CallArguments arguments, HubResultCallback onResult,
                    HubFailureCallback onFailure, HubProgressCallback onProgress) {
  const std::lock_guard guard(HttpLibraryManager::Locker());
  if (!_connection) throw engine::InvalidOperationError(fmt::format("the hub \"{}\" has no connection", Name));
  ClientMessage call{std::move(method),    std::move(arguments),  std::move(onResult),
                     std::move(onFailure), std::move(onProgress), _connection->TakeCallId()};
  std::string text;
  try {
    text = BuildCallText(call);
  } catch (...) {
    HttpLibraryManager::GetLogger()->Exception(Division, fmt::format("{}.{} cannot be called", Name, call.Method),
                                               std::current_exception());
    return false;
  }
  if (!_connection->SendJson(text)) return false;
  if (const auto logger = HttpLibraryManager::GetLogger(); logger->IsVerbose()) {
    logger->Verbose(Division, fmt::format("sent call {}, {}.{} with {} arguments", call.CallIdx, Name, call.Method,
                                          call.Args.size()));
  }
  _sentCalls.emplace(call.CallIdx, std::move(call));
  return true;
}

std::string HubProxy::BuildCallText(const ClientMessage& call) const {
  const auto encode = [this](const Value& value) {
    const std::optional<std::string> text = _connection->JsonEncoder->Encode(value);
    if (!text) throw engine::NotSupportedError("the connection's encoder cannot encode an argument");
    return *text;
  };
  std::string text = fmt::format(R"({{"H":{},"M":{},"A":{},"I":{})", *HttpJson::Encode(Name),
                                 *HttpJson::Encode(call.Method), encode(call.Args), call.CallIdx);
  if (!State.IsEmpty()) text += R"(,"S":)" + encode(State);
  return text + "}";
}

void HubProxy::MergeState(const ValueMap& changes) {
  for (const auto& [key, value] : changes) State[key] = value;
}

void HubProxy::OnServerCall(const MethodCallMessage& message) {
  MergeState(message.State);
  const bool isHandled = OnMethodCall || _methodHandlers.contains(message.Method);
  if (!isHandled) {
    HttpLibraryManager::GetLogger()->Warning(Division, fmt::format("no handler for {}.{} with {} arguments", Name,
                                                                   message.Method, message.Arguments.size()));
  }
  OnMethodCall.ForEach([&](const auto& handler) {
    if (_connection) Raise(Division, handler, *this, message.Method, message.Arguments);
  });
  if (!_connection) return;  // destroyed by a handler
  const auto handler = _methodHandlers.find(message.Method);
  if (handler != _methodHandlers.end()) Raise(Division, handler->second, *this, message);
}

bool HubProxy::OnAnswer(const ProgressMessage& message) {
  const auto found = _sentCalls.find(message.InvocationId);
  if (found == _sentCalls.end()) return false;
  const ClientMessage call = found->second;  // a copy, because the handler may close the connection
  Raise(Division, call.ProgressCallback, *this, call, message);
  return true;
}

bool HubProxy::OnAnswer(const ResultMessage& message) {
  const auto call = _sentCalls.extract(message.InvocationId);
  if (!call) return false;
  MergeState(message.State);
  Raise(Division, call.mapped().ResultCallback, *this, call.mapped(), message);
  return true;
}

bool HubProxy::OnAnswer(const FailureMessage& message) {
  const auto call = _sentCalls.extract(message.InvocationId);
  if (!call) return false;
  MergeState(message.State);
  Raise(Division, call.mapped().ResultErrorCallback, *this, call.mapped(), message);
  return true;
}

}  // namespace net
