// Messages from the server of a hub connection. Each text received is one of these; method calls, progress and plain
// data arrive in batches, as a MultiMessage.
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

// Data that is not addressed to a hub.
struct DataMessage {
  Value Data;
};

// The server calls one of our methods.
struct MethodCallMessage {
  std::string Hub;
  std::string Method;
  ValueList Arguments;
  ValueMap State;  // changes to the hub's state; likewise below
};

// Replies to our calls. Any number of progress reports may precede the result or failure.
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
  bool IsHubError = false;  // reported by the method itself, rather than a server failure
  std::string ErrorMessage;
  ValueMap AdditionalData;
  std::string StackTrace;
  ValueMap State;
};

struct MultiMessage {
  using Item = std::variant<DataMessage, MethodCallMessage, ProgressMessage>;

  std::string MessageId;  // sent back later, to tell the server what we have received
  bool IsInitialization = false;
  std::optional<std::string> GroupsToken;  // if the groups have changed
  bool ShouldReconnect = false;
  std::optional<engine::TimeSpan> PollDelay;
  std::vector<Item> Data;
};

using ServerMessage = std::variant<KeepAliveMessage, DataMessage, MultiMessage, ResultMessage, FailureMessage,
                                   MethodCallMessage, ProgressMessage>;

// For the log: the kind of message, without its content.
std::string Loggable(const KeepAliveMessage&);
std::string Loggable(const DataMessage&);
std::string Loggable(const MultiMessage& message);
std::string Loggable(const MethodCallMessage& message);
std::string Loggable(const ProgressMessage& message);
std::string Loggable(const ResultMessage& message);
std::string Loggable(const FailureMessage& message);

// Returns nothing for invalid text, and skips items that cannot be read. Both are logged.
std::optional<ServerMessage> ParseMessage(const ConnectionJsonEncoder& encoder, std::string_view text);

}  // namespace net
