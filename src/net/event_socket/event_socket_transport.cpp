#include "net/event_socket/event_socket_transport.h"

namespace net {

void EventSocketTransport::ReceiveText(std::string_view text) {
  SocketPacket packet = SocketPacket::Parse(text);
  if (packet.AttachmentCount == 0) return _connection.OnPacket(*this, packet);
  _partialPacket = std::move(packet);
}

void EventSocketTransport::ReceiveAttachment(ByteView data) {
  if (!_partialPacket || data.empty()) return;
  _partialPacket->Attachments.emplace_back(data.begin() + 1, data.end());
  if (std::ssize(_partialPacket->Attachments) < _partialPacket->AttachmentCount) return;
  _connection.OnPacket(*this, *std::exchange(_partialPacket, std::nullopt));
}

}  // namespace net
