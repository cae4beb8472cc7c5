// Web socket framing (RFC 6455, section 5): each message is sent as one or more frames. Extensions transform whole
// messages, before they are split into frames and after they are reassembled.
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

// Client frames are masked, so that no proxy mistakes their content for something else.
struct OutgoingFrame {
  OutgoingFrame(FrameOpcode opcode, ByteView payload);

  FrameOpcode Opcode() const { return static_cast<FrameOpcode>(HeaderByte & 0x0F); }
  std::vector<OutgoingFrame> Split(std::size_t maxLength) &&;  // into payloads of at most this size
  void WriteTo(Stream& stream);                                // only once, because it masks the payload in place

  std::uint8_t HeaderByte;
  Bytes Payload;
};

struct IncomingFrame {
  // Allocates memory as data arrives, whatever length is announced. Throws if the stream ends inside a frame.
  static IncomingFrame Read(Stream& stream, const std::function<void()>& onProgress = {});

  FrameOpcode Opcode() const { return static_cast<FrameOpcode>(HeaderByte & 0x0F); }
  bool IsFinal() const { return HeaderByte & FinalBit; }
  bool IsControl() const { return HeaderByte & 0x08; }
  void Append(const IncomingFrame& next);  // of the same message

  std::uint8_t HeaderByte = 0;
  bool IsMasked = false;  // a protocol violation; the payload is left masked
  Bytes Payload;
  std::string Text;  // of a complete text message, instead of Payload
};

// A protocol violation by the server, with the code for closing the socket.
class WebSocketProtocolError : public engine::IoError {
 public:
  WebSocketProtocolError(std::uint16_t code, const std::string& message) : IoError(message), _code(code) {}
  std::uint16_t Code() const { return _code; }

 private:
  std::uint16_t _code;
};

[[noreturn]] void ThrowMessageTooLong();

// A status code and a reason, truncated to fit into a close frame.
Bytes BuildClosePayload(std::uint16_t code, std::string_view reason);

// Takes part in the opening handshake and transforms every later message. Each object serves a single socket.
class SocketExtension {
 public:
  virtual ~SocketExtension() = default;

  virtual void AddOffer(HttpRequest& request) = 0;
  virtual bool AcceptReply(const HttpResponse& response) = 0;  // false: not supported by the server

  virtual void EncodePayload(OutgoingFrame& message) = 0;  // on the sending thread
  virtual void DecodePayload(IncomingFrame& message) = 0;  // on the reading thread
};

}  // namespace net
