// Data from the servers of event sockets and hub clients: packets, poll bodies, handshakes and messages.
#include "engine/base/errors.h"
#include "net/event_socket/socket_manager.h"
#include "net/fuzz/fuzz.h"
#include "net/hub_client/hub_protocol.h"
#include "net/hub_client/negotiation_response.h"
#include "net/io/settings.h"

using namespace net;

namespace {

// Parsed data can be written, and reads back unchanged.
void CheckPacket(std::string_view text) {
  SocketPacket packet = SocketPacket::Parse(text);
  Check(packet.DecodeEventName().size() <= packet.Payload.size());
  const bool isBinary =
      packet.SocketType == SocketPacketType::BinaryEvent || packet.SocketType == SocketPacketType::BinaryAck;
  const bool isUnknown = packet.TransportType == TransportPacketType::Unknown ||
                         (packet.SocketType == SocketPacketType::Unknown && packet.AckId != 0);
  // The round trip is checked only for packets of known types whose attachment count fits the
  // type, and whose payload does not start with a slash.
  const bool isMalformed = isUnknown || isBinary != (packet.AttachmentCount > 0) || packet.Payload.starts_with('/');
  // The count comes from the input, and each attachment is allocated below, so a limit keeps
  // memory use small.
  if (isMalformed || packet.AttachmentCount > 100) return;
  // The text only announces how many attachments follow, so each gets three placeholder bytes.
  packet.Attachments.resize(static_cast<std::size_t>(packet.AttachmentCount), Bytes{1, 2, 3});

  Bytes body;
  packet.EncodeBinary(body);
  ByteView rest = body;
  // The packet's text comes first in the body, then one item per attachment. Each call takes an
  // item off the front of rest.
  const SocketPacket again = SocketPacket::Parse(AsText(TakePayloadItem(rest)->Data));
  const auto all = [](const SocketPacket& one) {
    return std::tie(one.TransportType, one.SocketType, one.AttachmentCount, one.AckId, one.Namespace, one.Payload);
  };
  Check(all(again) == all(packet));
  for (const Bytes& attachment : packet.Attachments) {
    const auto item = TakePayloadItem(rest);
    // A binary item has one byte more than its attachment, here 4 instead of 3.
    Check(!item->IsText && item->Data.size() == attachment.size() + 1);
  }
  Check(!TakePayloadItem(rest));
}

void CheckBody(ByteView body) {
  try {
    std::size_t sum = 0;
    // TakePayloadItem shortens body, so the original size must be kept for the check after the
    // loop.
    const std::size_t size = body.size();
    while (const auto item = TakePayloadItem(body)) {
      sum += item->Data.size();
      if (item->IsText) CheckPacket(AsText(item->Data));
    }
    Check(sum <= size);
  } catch (const engine::FormatError&) {
  }
}

}  // namespace

void Fuzz(std::string_view input) {
  HttpSettings::GetLogger()->SetLevel(LogLevel::None);
  CheckPacket(input);
  CheckBody(AsBytes(input));
  HandshakeInfo::Parse(input);
  HubJsonProtocol().ParseMessages(input);
  try {
    NegotiationResponse::Parse(input, Uri("http://a.test/hub?b=1"));
  } catch (const engine::Error&) {
  }
}
