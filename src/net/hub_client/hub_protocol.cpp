#include "net/hub_client/hub_protocol.h"

#include <fmt/format.h>

#include "net/io/settings.h"
#include "net/json/json_mapper.h"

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
          fmt::format("a hub client sends no messages of type {}", static_cast<int>(message.type)));
  }
}

}  // namespace

std::string HubJsonProtocol::EncodeMessage(const Message& message) const {
  return JsonMapper::ToJson(MembersOf(message)) + Separator;
}

std::vector<Message> HubJsonProtocol::ParseText(std::string_view frame) const {
  std::vector<Message> messages;
  for (std::size_t end; (end = frame.find(Separator)) != frame.npos; frame.remove_prefix(end + 1)) {
    try {
      messages.push_back(JsonMapper::ToObject<Message>(frame.substr(0, end)));
    } catch (...) {
      HttpSettings::GetLogger()->Exception(Division, "a message cannot be read", std::current_exception());
    }
  }
  if (!frame.empty()) HttpSettings::GetLogger()->Error(Division, "a message has no end");
  return messages;
}

}  // namespace net
