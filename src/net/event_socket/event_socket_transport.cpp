#include "net/event_socket/event_socket_transport.h"

#include <fmt/format.h>

#include "net/io/settings.h"

namespace net {

void EventSocketTransport::Log(std::string_view what, const SocketPacket& packet) {
  const auto logger = HttpSettings::GetLogger();
  if (logger->IsVerbose()) logger->Verbose("EventSocketTransport", fmt::format("{} {}", what, packet.Loggable()));
}

void EventSocketTransport::ReceiveText(std::string_view text) {
  SocketPacket packet = SocketPacket::Parse(text);
  if (packet.AttachmentCount == 0) return Receive(packet);
  _partialPacket = std::move(packet);
}

void EventSocketTransport::ReceiveAttachment(ByteView data) {
  if (!_partialPacket || data.empty()) return;
  _partialPacket->Attachments.emplace_back(data.begin() + 1, data.end());
  if (std::ssize(_partialPacket->Attachments) < _partialPacket->AttachmentCount) return;
  Receive(*std::exchange(_partialPacket, std::nullopt));
}

void EventSocketTransport::Receive(const SocketPacket& packet) {
  Log("received", packet);
  _connection.OnPacket(*this, packet);
}

}  // namespace net
