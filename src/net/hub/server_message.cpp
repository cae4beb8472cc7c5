#include "net/hub/server_message.h"

#include <fmt/format.h>

#include "engine/base/errors.h"
#include "net/io/settings.h"

namespace net {
namespace {

constexpr std::string_view KeepAliveText = "{}";

void LogUnreadable(std::string_view what) {
  HttpSettings::GetLogger()->Exception("ServerMessage", fmt::format("{} from the server cannot be read", what),
                                       std::current_exception());
}

Value Take(ValueMap& data, std::string_view key) {
  Value* value = data.Find(key);
  return value ? std::move(*value) : Value();
}

Value Require(ValueMap& data, std::string_view key) {
  Value value = Take(data, key);
  if (value.IsNone()) throw engine::KeyMissingError(fmt::format("the message has no \"{}\"", key));
  return value;
}

ValueMap TakeMap(ValueMap& data, std::string_view key) {
  Value value = Take(data, key);
  ValueMap* map = value.If<ValueMap>();
  return map ? std::move(*map) : ValueMap();
}

// Servers send 1 or true.
bool TakeFlag(ValueMap& data, std::string_view key) { return Take(data, key).ToInt32() == 1; }

std::uint64_t TakeId(ValueMap& data) { return static_cast<std::uint64_t>(Require(data, "I").ToInt64()); }

MethodCallMessage ParseMethodCall(ValueMap& data) {
  return {.Hub = Require(data, "H").ToText(),
          .Method = Require(data, "M").ToText(),
          .Arguments = std::move(Require(data, "A").As<ValueList>()),
          .State = TakeMap(data, "S")};
}

ProgressMessage ParseProgress(ValueMap& data) {
  Value report = Require(data, "P");
  ValueMap& parts = report.As<ValueMap>();
  return {.InvocationId = TakeId(parts), .Progress = Require(parts, "D").ToDouble()};
}

MultiMessage::Item ParseItem(Value item) {
  ValueMap* map = item.If<ValueMap>();
  if (map && map->Has("H")) return ParseMethodCall(*map);
  if (map && map->Has("I")) return ParseProgress(*map);
  return DataMessage{std::move(item)};
}

MultiMessage ParseMultiMessage(ValueMap& data) {
  MultiMessage message;
  message.MessageId = Require(data, "C").ToText();
  message.IsInitialization = TakeFlag(data, "S");
  message.ShouldReconnect = TakeFlag(data, "T");
  if (const Value token = Take(data, "G"); !token.IsNone()) message.GroupsToken = token.ToText();
  if (const Value delay = Take(data, "L"); !delay.IsNone()) {
    message.PollDelay = engine::TimeSpan::FromMilliseconds(delay.ToDouble());
  }
  Value items = Require(data, "M");
  if (!items.If<ValueList>()) return message;
  for (Value& item : items.As<ValueList>()) {
    try {
      message.Data.push_back(ParseItem(std::move(item)));
    } catch (...) {
      // The other items still count, because the server does not resend messages already received.
      LogUnreadable("one item in a message");
    }
  }
  return message;
}

FailureMessage ParseFailure(ValueMap& data) {
  return {.InvocationId = TakeId(data),
          .IsHubError = TakeFlag(data, "H"),
          .ErrorMessage = Take(data, "E").ToText(),
          .AdditionalData = TakeMap(data, "D"),
          .StackTrace = Take(data, "T").ToText(),
          .State = TakeMap(data, "S")};
}

ResultMessage ParseResult(ValueMap& data) {
  return {.InvocationId = TakeId(data), .ReturnValue = Take(data, "R"), .State = TakeMap(data, "S")};
}

}  // namespace

std::string Loggable(const KeepAliveMessage&) { return "a keep-alive message"; }
std::string Loggable(const DataMessage&) { return "data"; }
std::string Loggable(const MultiMessage& message) {
  return fmt::format("{} messages, up to {}", message.Data.size(), message.MessageId);
}
std::string Loggable(const MethodCallMessage& message) {
  return fmt::format("a call of {}.{} with {} arguments", message.Hub, message.Method, message.Arguments.size());
}
std::string Loggable(const ProgressMessage& message) {
  return fmt::format("progress of call {}", message.InvocationId);
}
std::string Loggable(const ResultMessage& message) {
  return fmt::format("the result of call {}", message.InvocationId);
}
std::string Loggable(const FailureMessage& message) {
  return fmt::format("the failure of call {}: {}", message.InvocationId, message.ErrorMessage);
}

std::optional<ServerMessage> ParseMessage(const ConnectionJsonEncoder& encoder, std::string_view text) {
  if (text == KeepAliveText) return KeepAliveMessage();
  try {
    std::optional<ValueMap> data = encoder.Decode(text);
    if (!data) throw engine::FormatError("it is not a JSON object");
    if (data->Has("C")) return ParseMultiMessage(*data);
    if (data->Has("E")) return ParseFailure(*data);
    return ParseResult(*data);
  } catch (...) {
    LogUnreadable("a message");
    return std::nullopt;
  }
}

}  // namespace net
