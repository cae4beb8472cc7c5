// The packets of an event-socket connection: pings, handshakes and messages, which contain the events of the sockets. A
// packet is text; binary arguments of an event follow it as attachments.
//
//   451-/chat,17["picture",{"_placeholder":true,"num":0}]
//   │││ │     │ └ payload
//   │││ │     └ id of the acknowledgement that the sender expects
//   │││ └ namespace of the socket, unless it is the root
//   ││└ number of attachments
//   │└ SocketPacketType
//   └ TransportPacketType
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "net/io/bytes.h"

namespace net {

enum class TransportPacketType { Unknown = -1, Open, Close, Ping, Pong, Message, Upgrade, Noop };
enum class SocketPacketType { Unknown = -1, Connect, Disconnect, Event, Ack, Error, BinaryEvent, BinaryAck };

constexpr std::string_view RootNamespace = "/";

std::string_view NameOf(SocketPacketType type);

struct SocketPacket {
  // Accepts any text: if malformed, the type is Unknown, and invalid numbers count as 0.
  static SocketPacket Parse(std::string_view text);
  std::string Encode() const;
  void EncodeBinary(Bytes& body) const;  // appends the text and the attachments, see PayloadItem

  bool IsEvent() const { return SocketType == SocketPacketType::Event || SocketType == SocketPacketType::BinaryEvent; }
  std::string DecodeEventName() const;  // empty unless this is an event
  std::string_view Kind() const;        // "event", "ping"; empty if the type is unknown
  std::string Loggable() const;         // without the arguments, which may be private

  TransportPacketType TransportType = TransportPacketType::Message;
  SocketPacketType SocketType = SocketPacketType::Unknown;  // only for messages
  int AttachmentCount = 0;
  int AckId = 0;  // 0 for none
  std::string Namespace = std::string(RootNamespace);
  std::string Payload = {};
  std::vector<Bytes> Attachments = {};
};

// The body of a polling request is a sequence of packets and attachments. Each attachment is preceded by its packet
// type byte, as in a web socket's binary messages.
struct PayloadItem {
  bool IsText = true;
  ByteView Data;
};
std::optional<PayloadItem> TakePayloadItem(ByteView& body);  // nullopt at the end; throws FormatError
Bytes FrameAttachment(ByteView attachment);

}  // namespace net
