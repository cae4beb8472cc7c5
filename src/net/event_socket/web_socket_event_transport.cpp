#include "net/event_socket/web_socket_event_transport.h"

#include "engine/base/clock.h"
#include "net/http/http_library_manager.h"
#include "net/hub/web_socket.h"

namespace net {
namespace {

constexpr double MaxGoodbye = 5;        // seconds
constexpr std::string_view Pong = "3";  // the answer to the probe has more text

}  // namespace

void WebSocketEventTransport::Open() {
  _socket = std::make_shared<WebSocket>(_connection.BuildUri(Kind()));
  _socket->OnOpen = IfOpen([this](auto&) { _connection.OnTransportOpen(*this); });
  _socket->OnMessage = IfOpen([this](auto&, const std::string& text) {
    if (text == Pong) --_expectedPongs;
    ReceiveText(text);
  });
  _socket->OnBinary = IfOpen([this](auto&, const Bytes& bytes) { ReceiveAttachment(bytes); });
  _socket->OnErrorText =
      IfOpen([this](auto&, const std::string& reason) { _connection.OnTransportError(*this, reason); });
  _socket->OnClosed = IfOpen([this](auto&&...) { _connection.OnTransportClosed(*this); });
  _socket->Open();
}

void WebSocketEventTransport::SendAll(const std::vector<SocketPacket>& packets) {
  for (const SocketPacket& packet : packets) {
    Log("sent", packet);
    const bool isPing = packet.TransportType == TransportPacketType::Ping && packet.Payload.empty();
    _expectedPongs += isPing;
    _hasSentMessages = !isPing && (_hasSentMessages || packet.TransportType == TransportPacketType::Message);
    _socket->Send(packet.Encode());
    for (const Bytes& attachment : packet.Attachments) _socket->Send(FrameAttachment(attachment));
  }
}

// The answer to a ping shows that the messages before it have been handled.
bool WebSocketEventTransport::HasDelivered() {
  if (_hasSentMessages) SendAll({{.TransportType = TransportPacketType::Ping}});
  return _expectedPongs <= 0;
}

// Many servers drop events that the goodbye follows at once.
void WebSocketEventTransport::Close() {
  EventSocketTransport::Close();
  if (!_socket->IsOpen() || HasDelivered()) return _socket->Close();
  const auto self = std::static_pointer_cast<WebSocketEventTransport>(shared_from_this());
  _closedAt = engine::Clock::SteadySeconds();
  HttpLibraryManager::GetFrameUpdateRegistry().Subscribe(self);
  _socket->OnMessage = [self](WebSocket& socket, const std::string& text) {  // keeps this transport until the end
    if (text == Pong && --self->_expectedPongs <= 0) socket.Close();
  };
  _socket->OnClosed = [](WebSocket& socket, auto&&...) { socket.OnMessage.Clear(); };
  _socket->OnErrorText = [](WebSocket& socket, auto&&...) { socket.OnMessage.Clear(); };
}

void WebSocketEventTransport::OnFrameUpdate(engine::TimeSpan) {
  if (engine::Clock::SteadySeconds() - _closedAt > MaxGoodbye) _socket->Close();
}

}  // namespace net
