// What travels over an event-socket connection: signs of life and, inside messages, the events of the sockets. A packet
// is a text; bytes among an event's arguments follow it as attachments.
//
//   451-/chat,17["picture",{"_placeholder":true,"num":0}]
//   │││ │     │ └ payload
//   │││ │     └ id of the acknowledgement that the sender waits for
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
  // Takes every text: what is malformed has the type Unknown, a number that is none counts as 0.
  static SocketPacket Parse(std::string_view text);
  std::string Encode() const;
  void EncodeBinary(Bytes& body) const;  // behind what is there: the text and the attachments, see PayloadItem

  bool IsEvent() const { return SocketType == SocketPacketType::Event || SocketType == SocketPacketType::BinaryEvent; }
  std::string DecodeEventName() const;  // empty for all but events
  std::string_view Kind() const;        // "event", "ping"; empty where the type is unknown
  std::string Loggable() const;         // without the arguments, which may be private

  TransportPacketType TransportType = TransportPacketType::Message;
  SocketPacketType SocketType = SocketPacketType::Unknown;  // of messages alone
  int AttachmentCount = 0;
  int AckId = 0;  // 0 for none
  std::string Namespace = std::string(RootNamespace);
  std::string Payload = {};
  std::vector<Bytes> Attachments = {};
};

// The body of a polling request is a row of packets and attachments. Each attachment stands behind the byte of its
// packet type, as in a web socket's binary messages.
struct PayloadItem {
  bool IsText = true;
  ByteView Data;
};
std::optional<PayloadItem> TakePayloadItem(ByteView& body);  // none at the end; throws FormatError
Bytes FrameAttachment(ByteView attachment);

}  // namespace net
