// What the server of a hub connection says. Each text that arrives is one of these messages; calls of our methods,
// progress and plain data come several at a time, inside a MultiMessage.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/base/date_time.h"
#include "net/hub/connection_json_encoder.h"
#include "net/json/value.h"

namespace net {

struct KeepAliveMessage {};

// Not for a hub.
struct DataMessage {
  Value Data;
};

// The server calls a method of ours.
struct MethodCallMessage {
  std::string Hub;
  std::string Method;
  ValueList Arguments;
  ValueMap State;  // of the hub, where it has changed; likewise below
};

// The answers to a call of ours. Any number of progress reports comes before the result or the failure.
struct ProgressMessage {
  std::uint64_t InvocationId = 0;  // the ClientMessage::CallIdx of the call; likewise below
  double Progress = 0;
};
struct ResultMessage {
  std::uint64_t InvocationId = 0;
  Value ReturnValue;
  ValueMap State;
};
struct FailureMessage {
  std::uint64_t InvocationId = 0;
  bool IsHubError = false;  // the method refused, as opposed to an accident of the server
  std::string ErrorMessage;
  ValueMap AdditionalData;
  std::string StackTrace;
  ValueMap State;
};

struct MultiMessage {
  using Item = std::variant<DataMessage, MethodCallMessage, ProgressMessage>;

  std::string MessageId;  // tells the server later what we have received
  bool IsInitialization = false;
  std::optional<std::string> GroupsToken;  // where the groups have changed
  bool ShouldReconnect = false;
  std::optional<engine::TimeSpan> PollDelay;
  std::vector<Item> Data;
};

using ServerMessage = std::variant<KeepAliveMessage, DataMessage, MultiMessage, ResultMessage, FailureMessage,
                                   MethodCallMessage, ProgressMessage>;

// For the log: which message it is, without what it says.
std::string Loggable(const KeepAliveMessage&);
std::string Loggable(const DataMessage&);
std::string Loggable(const MultiMessage& message);
std::string Loggable(const MethodCallMessage& message);
std::string Loggable(const ProgressMessage& message);
std::string Loggable(const ResultMessage& message);
std::string Loggable(const FailureMessage& message);

// Nothing for a text that is no message. Of several items, those that cannot be read are left out. Both are logged.
std::optional<ServerMessage> ParseMessage(const ConnectionJsonEncoder& encoder, std::string_view text);

}  // namespace net
