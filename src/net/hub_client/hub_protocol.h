// The messages between a hub client and its server, and their encoding. HubJsonProtocol encodes them as JSON; to use
// another protocol, pass it to the client's constructor.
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

// Each type uses only some of the fields.
struct Message {
  std::string ToString() const;  // on one line, without the arguments of calls

  MessageType type{};
  std::string invocationId = {};  // shared by a call and its replies
  bool nonblocking = false;       // the caller expects no reply
  std::string target = {};        // the method
  ValueList arguments = {};
  Value item = {};
  Value result = {};
  std::string error = {};
};

class HubProtocol {
 public:
  virtual ~HubProtocol() = default;

  virtual std::string Name() const = 0;  // sent to the server in the handshake
  virtual std::string EncodeMessage(const Message& message) const = 0;

  // Returns all messages in a frame. Unreadable ones are logged and skipped.
  virtual std::vector<Message> ParseMessages(std::string_view frame) const = 0;
  virtual std::vector<Message> ParseMessages(ByteView frame) const = 0;
};

class HubJsonProtocol : public HubProtocol {
 public:
  static constexpr char Separator = '\x1e';  // ends each message

  // The encoder must produce JSON.
  explicit HubJsonProtocol(std::shared_ptr<const HubEncoder> encoder = std::make_shared<HubJsonEncoder>());

  std::string Name() const override { return _encoder->Name(); }
  std::string EncodeMessage(const Message& message) const override;  // only the types that a client sends
  std::vector<Message> ParseMessages(std::string_view frame) const override;
  std::vector<Message> ParseMessages(ByteView) const override { return {}; }  // unused

 private:
  const std::shared_ptr<const HubEncoder> _encoder;
};

}  // namespace net
