/*
 * Sends and receives packets through the socket that Open creates, so Open has to run before
 * SendAll and ConfirmDelivery. Sent pings add to _expectedPongs, and texts that begin with Pong
 * subtract from it. ConfirmDelivery reads this balance to tell whether an answer is still due.
 */
#include "net/event_socket/web_socket_event_transport.h"

#include "net/hub/web_socket.h"

namespace net {
namespace {

constexpr char Pong = '3';  // how its text begins

}  // namespace

void WebSocketEventTransport::Open() {
  _socket = std::make_shared<WebSocket>(_connection.BuildUri(Kind()));
  _socket->OnOpen = IfOpen([this](auto&) { _connection.OnTransportOpen(*this); });
  // Pongs are counted in a handler of their own, without IfOpen, registered ahead of the one that
  // reads the text. The bool subtracts 1 or 0.
  _socket->OnMessage = [this](auto&, const std::string& text) { _expectedPongs -= text.starts_with(Pong); };
  _socket->OnMessage.Add(IfOpen([this](auto&, const std::string& text) { ReceiveText(text); }));
  _socket->OnBinary = IfOpen([this](auto&, const Bytes& bytes) { ReceiveAttachment(bytes); });
  _socket->OnErrorText =
      IfOpen([this](auto&, const std::string& reason) { _connection.OnTransportError(*this, reason); });
  _socket->OnClosed = IfOpen([this](auto&&...) { _connection.OnTransportClosed(*this); });
  _socket->Open();
}

void WebSocketEventTransport::SendAll(const std::vector<SocketPacket>& packets) {
  for (const SocketPacket& packet : packets) {
    Log("sent", packet);
    _isPingLast = packet.TransportType == TransportPacketType::Ping;
    _expectedPongs += _isPingLast;
    _socket->Send(packet.Encode());
    for (const Bytes& attachment : packet.Attachments) _socket->Send(FrameAttachment(attachment));
  }
}

// The answer to a ping shows that the server has handled the packets before it.
bool WebSocketEventTransport::ConfirmDelivery() {
  // Repeated calls add no pings: after an event, the first call sends one, and later calls wait
  // until a "3" brings the count back to 0.
  if (!_isPingLast) SendAll({{.TransportType = TransportPacketType::Ping}});
  // A socket that is not open brings no more answers, so the wait ends there too.
  return _expectedPongs <= 0 || !_socket->IsOpen();
}

}  // namespace net
