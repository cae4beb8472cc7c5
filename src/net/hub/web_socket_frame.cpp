/*
 * Converts messages to masked client frames and parses the frames of the server. A message to send
 * is built, optionally divided by Split, and written once; a received one is read frame by frame
 * and joined with Append. Announced lengths and joined sizes are checked against MaxMessage before
 * memory is allocated for them.
 */
#include "net/hub/web_socket_frame.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/crypto/crypto.h"
#include "net/io/http_extensions.h"

namespace net {
namespace {

constexpr std::uint8_t MaskedBit = 0x80;
constexpr std::uint8_t LengthIn2Bytes = 126;
constexpr std::uint8_t LengthIn8Bytes = 127;
constexpr std::size_t FirstBlock = 64 * 1024;
constexpr std::size_t MaxReason = 123;  // with the code, the 125 bytes of a control frame

// For 126 in 2 bytes the shifts are 8 and 0, giving 00 7E.
void AppendBigEndian(Bytes& bytes, std::uint64_t value, int count) {
  for (int shift = 8 * (count - 1); shift >= 0; shift -= 8) bytes.push_back(static_cast<std::uint8_t>(value >> shift));
}

// Applying the same key twice restores the payload.
void Mask(ByteSpan payload, ByteView key) {
  for (std::size_t i = 0; i < payload.size(); ++i) payload[i] ^= key[i % 4];
}

// The buffer limits count to 8. Bytes 01 00 give 1 << 8 | 0 = 256.
std::uint64_t ReadBigEndian(Stream& stream, std::size_t count) {
  std::uint8_t bytes[8];
  HttpExtensions::ReadBuffer(stream, ByteSpan(bytes).first(count));
  std::uint64_t value = 0;
  for (std::size_t i = 0; i < count; ++i) value = value << 8 | bytes[i];
  return value;
}

}  // namespace

OutgoingFrame::OutgoingFrame(FrameOpcode opcode, ByteView payload)
    : HeaderByte(static_cast<std::uint8_t>(FinalBit | static_cast<std::uint8_t>(opcode))),
      Payload(payload.begin(), payload.end()) {}

std::vector<OutgoingFrame> OutgoingFrame::Split(std::size_t maxLength) && {
  std::vector<OutgoingFrame> frames;
  if (Payload.size() <= maxLength) {
    frames.push_back(std::move(*this));
    return frames;
  }
  // A view into Payload, which must stay unchanged during the loop. maxLength must be at least 1,
  // or the pieces would be empty and the loop endless; WebSocket::OnUpgraded raises a
  // FragmentLimit of 0 to 1.
  ByteView rest = Payload;
  do {
    const ByteView piece = rest.first(std::min(maxLength, rest.size()));
    rest = rest.subspan(piece.size());
    OutgoingFrame& frame = frames.emplace_back(FrameOpcode::Continuation, piece);
    // Only the first frame carries the type of the message.
    if (frames.size() == 1) frame.HeaderByte = HeaderByte;
    // The constructor sets the final bit on every piece, so all but the last must lose it.
    if (!rest.empty()) frame.HeaderByte &= static_cast<std::uint8_t>(~FinalBit);
  } while (!rest.empty());
  return frames;
}

void OutgoingFrame::WriteTo(Stream& stream) {
  Bytes head = {HeaderByte};
  if (Payload.size() < LengthIn2Bytes) {
    head.push_back(static_cast<std::uint8_t>(MaskedBit | Payload.size()));
  } else if (Payload.size() <= UINT16_MAX) {
    head.push_back(MaskedBit | LengthIn2Bytes);
    AppendBigEndian(head, Payload.size(), 2);
  } else {
    head.push_back(MaskedBit | LengthIn8Bytes);
    AppendBigEndian(head, Payload.size(), 8);
  }
  const Bytes key = engine::StrongRandom(4);
  head.insert(head.end(), key.begin(), key.end());
  stream.Write(head);
  Mask(Payload, key);
  stream.Write(Payload);
}

IncomingFrame IncomingFrame::Read(Stream& stream, const std::function<void()>& onProgress) {
  IncomingFrame frame;
  frame.HeaderByte = static_cast<std::uint8_t>(ReadBigEndian(stream, 1));
  const auto second = static_cast<std::uint8_t>(ReadBigEndian(stream, 1));
  frame.IsMasked = second & MaskedBit;
  const int marker = second & ~MaskedBit;
  const std::uint64_t length = marker == LengthIn2Bytes   ? ReadBigEndian(stream, 2)
                               : marker == LengthIn8Bytes ? ReadBigEndian(stream, 8)
                                                          : static_cast<std::uint64_t>(marker);
  // Comes before any allocation, and also keeps 2 * received below from overflowing.
  if (length > MaxMessage) ThrowMessageTooLong();
  if (frame.IsMasked) ReadBigEndian(stream, 4);  // the key, which is unused: masked payloads are rejected

  Bytes& payload = frame.Payload;
  for (std::size_t received = 0; received < length;) {
    // Grows only when full. For 300,000 bytes the sizes are 65,536, 131,072, 262,144 and finally
    // 300,000, so the payload has no unused tail when the loop ends.
    if (received == payload.size()) payload.resize(std::min<std::size_t>(length, std::max(FirstBlock, 2 * received)));
    const auto count = stream.ReadSome(ByteSpan(payload).subspan(received));
    if (count <= 0) throw HttpErrors::ServerClosedStream();
    received += static_cast<std::size_t>(count);
    if (onProgress) onProgress();
  }
  return frame;
}

// Keeps the first frame's HeaderByte, which has the type of the message.
void IncomingFrame::Append(const IncomingFrame& next) {
  if (Payload.size() + next.Payload.size() > MaxMessage) ThrowMessageTooLong();
  Payload.insert(Payload.end(), next.Payload.begin(), next.Payload.end());
}

void ThrowMessageTooLong() {
  throw WebSocketProtocolError(1009, fmt::format("the message is longer than {} bytes", MaxMessage));
}

Bytes BuildClosePayload(std::uint16_t code, std::string_view reason) {
  // The loop below steps back while the first byte left out is a UTF-8 continuation byte. If a
  // three-byte character starts at index 122, the length drops from 123 to 122 and the whole
  // character is omitted.
  std::size_t length = std::min(reason.size(), MaxReason);
  // Do not split a character.
  while (length < reason.size() && length > 0 && (reason[length] & 0xC0) == 0x80) --length;
  Bytes payload(2 + length);
  payload[0] = static_cast<std::uint8_t>(code >> 8);
  payload[1] = static_cast<std::uint8_t>(code);
  std::ranges::copy(AsBytes(reason.substr(0, length)), payload.begin() + 2);
  return payload;
}

}  // namespace net
