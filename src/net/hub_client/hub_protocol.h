// What a hub client and its server say to each other, and how it is written. HubJsonProtocol writes it as JSON; another
// protocol goes into the client's constructor.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/data/fields.h"
#include "net/json/value.h"

namespace net {

enum class MessageType {
  Invocation = 1,
  StreamItem,
  Completion,
  StreamInvocation,
  CancelInvocation,
  Ping,
  Close,
};

// Each type uses some of the fields.
struct Message {
  MessageType type{};
  std::string invocationId = {};  // the same in a call and all that answers it
  bool nonblocking = false;       // the caller waits for no answer
  std::string target = {};        // the method
  ValueList arguments = {};
  Value item = {};
  Value result = {};
  std::string error = {};

  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("type", &Message::type), Field("invocationId", &Message::invocationId),
                             Field("nonblocking", &Message::nonblocking), Field("target", &Message::target),
                             Field("arguments", &Message::arguments), Field("item", &Message::item),
                             Field("result", &Message::result), Field("error", &Message::error));
  }
};

class HubProtocol {
 public:
  virtual ~HubProtocol() = default;

  virtual std::string Name() const = 0;  // as the server knows it
  virtual std::string EncodeMessage(const Message& message) const = 0;

  // All messages of one frame. What cannot be read is logged and left out.
  virtual std::vector<Message> ParseText(std::string_view frame) const = 0;
  virtual std::vector<Message> ParseBinary(std::string_view frame) const = 0;
};

class HubJsonProtocol : public HubProtocol {
 public:
  static constexpr char Separator = '\x1e';  // ends each message

  std::string Name() const override { return "json"; }
  std::string EncodeMessage(const Message& message) const override;  // only of the types that a client sends
  std::vector<Message> ParseText(std::string_view frame) const override;
  std::vector<Message> ParseBinary(std::string_view) const override { return {}; }  // does not occur
};

}  // namespace net
