// How messages travel over a web socket: as frames, one or several for a message (RFC 6455, section 5). Extensions
// change whole messages before they are cut into frames, and after they were put together again.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/errors.h"
#include "net/hub/types.h"
#include "net/io/stream.h"

namespace net {

enum class FrameOpcode : std::uint8_t { Continuation = 0, Text = 1, Binary = 2, Close = 8, Ping = 9, Pong = 10 };

// The first byte of a frame.
constexpr std::uint8_t FinalBit = 0x80;
constexpr std::uint8_t CompressedBit = 0x40;
constexpr std::uint8_t ExtensionBits = 0x70;

// Frames of clients are masked, so that no proxy on the way takes them for something else.
struct OutgoingFrame {
  OutgoingFrame(FrameOpcode opcode, ByteView payload);

  FrameOpcode Opcode() const { return static_cast<FrameOpcode>(HeaderByte & 0x0F); }
  std::vector<OutgoingFrame> Split(std::size_t most) &&;  // into payloads that are no longer
  void WriteTo(Stream& stream);                           // once: it masks the payload in place

  std::uint8_t HeaderByte;
  Bytes Payload;
};

struct IncomingFrame {
  // Memory grows with what arrives, not with what is announced. Throws when the stream ends inside a frame.
  static IncomingFrame Read(Stream& stream, const std::function<void()>& onProgress = {});

  FrameOpcode Opcode() const { return static_cast<FrameOpcode>(HeaderByte & 0x0F); }
  bool IsFinal() const { return HeaderByte & FinalBit; }
  bool IsControl() const { return HeaderByte & 0x08; }
  void Append(const IncomingFrame& next);  // of the same message

  std::uint8_t HeaderByte = 0;
  bool IsMasked = false;  // which is against the rules; the payload then stays as it came
  Bytes Payload;
  std::string Text;  // of a whole text message, in place of the payload
};

// What the server does against the rules of the protocol, with the code to close the socket with.
class WebSocketProtocolError : public engine::IoError {
 public:
  WebSocketProtocolError(std::uint16_t code, const std::string& message) : IoError(message), _code(code) {}
  std::uint16_t Code() const { return _code; }

 private:
  std::uint16_t _code;
};

[[noreturn]] void ThrowMessageTooLong();

// A status code and a reason, which is cut to the length that a close frame can have.
Bytes BuildClosePayload(std::uint16_t code, std::string_view reason);

// Takes part in the opening handshake and in every message after it. One object serves one socket.
class SocketExtension {
 public:
  virtual ~SocketExtension() = default;

  virtual void AddOffer(HttpRequest& request) = 0;
  virtual bool AcceptReply(const HttpResponse& response) = 0;  // false: the server does not take part

  virtual void EncodePayload(OutgoingFrame& message) = 0;  // on the thread that sends
  virtual void DecodePayload(IncomingFrame& message) = 0;  // on the thread that reads
};

}  // namespace net
