// What a hub client and its server say to each other, and how it is written. HubJsonProtocol writes it as JSON texts;
// another protocol goes into the client's constructor.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "net/hub_client/hub_encoder.h"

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
  std::string ToString() const;  // on one line, without a call's arguments

  MessageType type{};
  std::string invocationId = {};  // the same in a call and all that answers it
  bool nonblocking = false;       // the caller waits for no answer
  std::string target = {};        // the method
  ValueList arguments = {};
  Value item = {};
  Value result = {};
  std::string error = {};
};

class HubProtocol {
 public:
  virtual ~HubProtocol() = default;

  virtual std::string Name() const = 0;  // as the server knows it
  virtual std::string EncodeMessage(const Message& message) const = 0;

  // All messages of one frame. What cannot be read is logged and left out.
  virtual std::vector<Message> ParseMessages(std::string_view frame) const = 0;
  virtual std::vector<Message> ParseMessages(ByteView frame) const = 0;
};

class HubJsonProtocol : public HubProtocol {
 public:
  static constexpr char Separator = '\x1e';  // ends each message

  // The encoder must write JSON, too.
  explicit HubJsonProtocol(std::shared_ptr<const HubEncoder> encoder = std::make_shared<HubJsonEncoder>());

  std::string Name() const override { return _encoder->Name(); }
  std::string EncodeMessage(const Message& message) const override;  // only of the types that a client sends
  std::vector<Message> ParseMessages(std::string_view frame) const override;
  std::vector<Message> ParseMessages(ByteView) const override { return {}; }  // does not occur

 private:
  const std::shared_ptr<const HubEncoder> _encoder;
};

}  // namespace net
