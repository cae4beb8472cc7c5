/*
 * Translates between Message and the text of a frame, in which a separator ends each message.
 * Outgoing messages become a map of members, which the encoder turns into text; incoming text is
 * split at the separators, decoded and moved member by member into a Message. The protocol holds
 * nothing but its encoder, so no part of a frame is carried over to the next.
 */
#include "net/hub_client/hub_protocol.h"

#include <fmt/format.h>

#include "engine/base/errors.h"
#include "net/io/settings.h"

namespace net {
namespace {

constexpr const char* Division = "HubJsonProtocol";

ValueMap MembersOf(const Message& message) {
  ValueMap members = {{"type", static_cast<int>(message.type)}};
  switch (message.type) {
    case MessageType::Invocation:
    case MessageType::StreamInvocation:
      members["invocationId"] = message.invocationId;
      members["nonblocking"] = message.nonblocking;
      members["target"] = message.target;
      members["arguments"] = message.arguments;
      return members;
    case MessageType::CancelInvocation:
      members["invocationId"] = message.invocationId;
      return members;
    case MessageType::Ping:
      return members;
    default:
      throw engine::NotSupportedError(
          fmt::format("a hub client cannot send messages of type {}", static_cast<int>(message.type)));
  }
}

// Moves the member out of the map, so a name can be taken just once. A missing member gives an
// empty value.
Value Take(ValueMap& members, std::string_view name) {
  Value* const member = members.Find(name);
  return member ? std::move(*member) : Value();
}

Message ToMessage(Value decoded) {
  ValueMap& members = decoded.As<ValueMap>();
  Value arguments = Take(members, "arguments");
  // Numbers without an enumerator are kept too: type 99 becomes a message that the receiver can
  // tell apart by its type.
  return {.type = static_cast<MessageType>(Take(members, "type").ToInt32()),
          .invocationId = Take(members, "invocationId").ToText(),
          .nonblocking = Take(members, "nonblocking").ToBool(),
          .target = Take(members, "target").ToText(),
          .arguments = arguments.IsNone() ? ValueList() : std::move(arguments.As<ValueList>()),
          .item = Take(members, "item"),
          .result = Take(members, "result"),
          .error = Take(members, "error").ToText()};
}

}  // namespace

std::string Message::ToString() const {
  // Leaves out the colon when there is no text: a completion without a result but with the error
  // "no" reads "end of 7, failed: no".
  const auto with = [](const std::string& text) { return text.empty() ? "" : ": " + text; };
  switch (type) {
    case MessageType::Invocation:
      return fmt::format("call {}: {} with {} arguments", invocationId, target, arguments.size());
    case MessageType::StreamInvocation:
      return fmt::format("stream {}: {} with {} arguments", invocationId, target, arguments.size());
    case MessageType::StreamItem:
      return "item of " + invocationId + with(item.ToText());
    case MessageType::Completion:
      return "end of " + invocationId + with(result.ToText()) + (error.empty() ? "" : ", failed: " + error);
    case MessageType::CancelInvocation:
      return "cancel " + invocationId;
    case MessageType::Ping:
      return "ping";
    case MessageType::Close:
      return "close" + with(error);
  }
  // Reached for numbers that have no enumerator, such as 99.
  return fmt::format("message of type {}", static_cast<int>(type));
}

HubJsonProtocol::HubJsonProtocol(std::shared_ptr<const HubEncoder> encoder) : _encoder(std::move(encoder)) {
  if (!_encoder) throw engine::ArgumentAbsentError("the JSON protocol needs an encoder");
  // The name also goes into the handshake, so it must match exactly; "JSON" is refused.
  if (_encoder->Name() != HubJsonEncoder().Name()) {
    throw engine::ArgumentError(fmt::format("the JSON protocol cannot use an encoder for \"{}\"", _encoder->Name()));
  }
}

std::string HubJsonProtocol::EncodeMessage(const Message& message) const {
  // The separator can end the message because JSON escapes control characters inside strings; an
  // encoder that left them raw would split the message.
  return _encoder->Encode(MembersOf(message)) + Separator;
}

std::vector<Message> HubJsonProtocol::ParseMessages(std::string_view frame) const {
  std::vector<Message> messages;
  // In "A\x1eB\x1eC", the first end is 1, which leaves "B\x1eC", and then "C", where the loop
  // stops. The try is inside the loop so that an unreadable message does not cost the ones after
  // it.
  for (std::size_t end; (end = frame.find(Separator)) != frame.npos; frame.remove_prefix(end + 1)) {
    try {
      messages.push_back(ToMessage(_encoder->Decode(frame.substr(0, end))));
    } catch (...) {
      HttpSettings::GetLogger()->Exception(Division, "a message cannot be read", std::current_exception());
    }
  }
  // What remains has no separator; it is logged and dropped, even if it is whole JSON.
  if (!frame.empty()) HttpSettings::GetLogger()->Error(Division, "a message is incomplete");
  return messages;
}

}  // namespace net
