/*
 * Converts packets between their text, their fields and the binary body of a polling request.
 * Parse cuts the text from the front: the Take helpers shorten the view they are given, so the
 * fields have to be read in the order in which Encode writes them. EncodeBinary wraps that text
 * and the framed attachments as items, and TakePayloadItem takes items off the front of a body
 * until it is empty. Malformed text is tolerated, whereas a malformed body throws FormatError.
 */
#include "net/event_socket/socket_packet.h"

#include <algorithm>
#include <charconv>

#include "engine/base/errors.h"
#include "net/http/http_json.h"

namespace net {
namespace {

constexpr std::uint8_t EndOfLength = 0xFF;

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// The types are numbered from 0 to 6. Text that starts with anything else has type Unknown.
template <class Type>
Type TakeType(std::string_view& text) {
  if (text.empty() || !IsDigit(text.front())) return Type::Unknown;
  const int number = text.front() - '0';
  text.remove_prefix(1);
  // The digits 7 to 9 give a value without an enumerator. It differs from Unknown, and NameAt
  // finds no name for it.
  return static_cast<Type>(number);
}

std::string_view TakeUntil(std::string_view& text, char end) {
  const std::string_view part = text.substr(0, text.find(end));
  // Drops the end character too. If there is none, the part is the whole text and nothing remains.
  text.remove_prefix(std::min(part.size() + 1, text.size()));
  return part;
}

int ToNumber(std::string_view text) {
  int number = 0;
  const char* end = text.data() + text.size();
  const auto [stop, error] = std::from_chars(text.data(), end, number);
  // The text has to be a number as a whole: an empty one, trailing characters or an overflow of
  // int give 0.
  return error == std::errc() && stop == end ? number : 0;
}

// Servers count text in UTF-16 units. Returns more bytes than available if the text is incomplete.
std::size_t BytesOfUnits(ByteView text, std::size_t units) {
  std::size_t bytes = 0;
  while (units > 0 && bytes < text.size()) {
    const std::uint8_t first = text[bytes];
    const bool isPair = first >= 0xF0;
    bytes += isPair ? 4 : first >= 0xE0 ? 3 : first >= 0xC0 ? 2 : 1;
    // A pair may be met with a single unit left, so the subtraction is capped to keep the unsigned
    // count from wrapping.
    units -= std::min<std::size_t>(units, isPair ? 2 : 1);
  }
  // Units that the text could not supply are added: 3 units of a single 4-byte character give 4 +
  // 1 = 5, which is more than the 4 bytes available.
  return bytes + units;
}

void AppendItem(std::uint8_t kind, ByteView data, Bytes& body) {
  body.push_back(kind);
  // The digits are stored as values, not as characters: a size of 300 gives the bytes 3, 0, 0.
  for (const char digit : std::to_string(data.size())) body.push_back(static_cast<std::uint8_t>(digit - '0'));
  body.push_back(EndOfLength);
  body.insert(body.end(), data.begin(), data.end());
}

template <std::size_t Count>
std::string_view NameAt(const std::string_view (&names)[Count], int type) {
  return type >= 0 && type < int{Count} ? names[type] : "";
}

}  // namespace

std::string_view NameOf(SocketPacketType type) {
  // The order has to follow the enumerators, whose values are the indices.
  constexpr std::string_view Names[] = {"connect", "disconnect", "event", "ack", "error", "binary_event", "binary_ack"};
  return NameAt(Names, static_cast<int>(type));
}

std::string_view SocketPacket::Kind() const {
  constexpr std::string_view Names[] = {"open", "close", "ping", "pong", "message", "upgrade", "noop"};
  return SocketType != SocketPacketType::Unknown ? NameOf(SocketType) : NameAt(Names, static_cast<int>(TransportType));
}

std::string SocketPacket::Loggable() const {
  std::string text(Kind());
  if (const std::string event = DecodeEventName(); !event.empty()) text += " \"" + event + '"';
  if (SocketType != SocketPacketType::Unknown) text += " of " + Namespace;
  if (AckId != 0) text += ", " + std::to_string(AckId);
  return text;
}

SocketPacket SocketPacket::Parse(std::string_view text) {
  SocketPacket packet;
  packet.TransportType = TakeType<TransportPacketType>(text);
  // TakeType leaves an unknown character in place. Skipping it lets "x2" still give socket type 2.
  if (packet.TransportType == TransportPacketType::Unknown) text.remove_prefix(std::min<std::size_t>(1, text.size()));
  packet.SocketType = TakeType<SocketPacketType>(text);
  if (packet.SocketType == SocketPacketType::BinaryEvent || packet.SocketType == SocketPacketType::BinaryAck) {
    packet.AttachmentCount = ToNumber(TakeUntil(text, '-'));
  }
  if (text.starts_with('/')) packet.Namespace = TakeUntil(text, ',');
  // The digits are cut from the payload even if they overflow: "4299999999999[]" gives id 0 and
  // payload "[]".
  const auto digits = std::ranges::find_if_not(text, IsDigit) - text.begin();
  packet.AckId = ToNumber(text.substr(0, digits));
  packet.Payload = text.substr(digits);
  return packet;
}

std::string SocketPacket::Encode() const {
  std::string text = std::to_string(static_cast<int>(TransportType));
  if (SocketType != SocketPacketType::Unknown) text += std::to_string(static_cast<int>(SocketType));
  if (!Attachments.empty()) text += std::to_string(Attachments.size()) + "-";
  const std::string rest = (AckId != 0 ? std::to_string(AckId) : "") + Payload;
  // The comma ends the namespace for Parse, so it is needed only if an id or a payload follows.
  if (Namespace != RootNamespace) text += Namespace + (rest.empty() ? "" : ",");
  return text + rest;
}

std::string SocketPacket::DecodeEventName() const {
  if (!IsEvent() || !Payload.starts_with('[')) return {};
  // Without a quote, npos + 1 wraps to 0. Otherwise this is the position after the opening quote.
  const std::size_t begin = Payload.find_first_of("\"'") + 1;
  if (begin == 0) return {};
  std::size_t end = begin;
  while (end < Payload.size() && Payload[end] != Payload[begin - 1]) end += Payload[end] == '\\' ? 2 : 1;
  // Either the closing quote is missing, or a backslash came last and the step of 2 went past the
  // end.
  if (end >= Payload.size()) return {};
  const std::string name = Payload.substr(begin, end - begin);
  // Many servers escape all non-ASCII characters.
  return name.find('\\') == name.npos ? name : HttpJson::Decode('"' + name + '"').ToText();
}

std::optional<PayloadItem> TakePayloadItem(ByteView& body) {
  while (!body.empty()) {
    // Either a type byte, the length in bytes as digits from 0 to 9, and 0xFF; or the length of a text in ASCII digits,
    // and a colon.
    const bool isPlainText = body.front() >= '0';
    const std::uint8_t kind = isPlainText ? 0 : body.front();
    const std::uint8_t zero = isPlainText ? '0' : 0;
    const std::uint8_t end = isPlainText ? ':' : EndOfLength;
    std::size_t position = isPlainText ? 0 : 1;
    std::size_t length = 0;
    for (; position < body.size() && body[position] != end; ++position) {
      const int digit = body[position] - zero;
      if (digit < 0 || digit > 9) throw engine::FormatError("the length of a packet is not a number");
      length = length * 10 + static_cast<std::size_t>(digit);
      // Stops before the length can overflow; it is then already too long for the check below. In
      // the 22 bytes of "18446744073709551617:3", this happens at 184.
      if (length > body.size()) break;
    }
    const std::size_t begin = std::min(position + 1, body.size());
    if (isPlainText) length = BytesOfUnits(body.subspan(begin), length);
    if (position == body.size() || length > body.size() - begin) {
      throw engine::FormatError("a packet is longer than the body that holds it");
    }
    const ByteView data = body.subspan(begin, length);
    body = body.subspan(begin + length);
    if (kind <= 1) return PayloadItem{kind == 0, data};
  }
  return std::nullopt;
}

void SocketPacket::EncodeBinary(Bytes& body) const {
  AppendItem(0, AsBytes(Encode()), body);
  for (const Bytes& attachment : Attachments) AppendItem(1, FrameAttachment(attachment), body);
}

Bytes FrameAttachment(ByteView attachment) {
  // Fills all bytes with the type; the copy then leaves just the first of them.
  Bytes framed(1 + attachment.size(), static_cast<std::uint8_t>(TransportPacketType::Message));
  std::ranges::copy(attachment, framed.begin() + 1);
  return framed;
}

}  // namespace net
