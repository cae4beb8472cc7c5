/*
 * Opens the web socket, sends the handshake request once it is open and takes the first frame as
 * the reply. After a good reply, Receive passes frames to the protocol and raises OnMessages;
 * until then, Update watches the time. Errors, a refused or late handshake and the socket's close
 * meet in End. A shared_ptr must own the object before StartConnect, as the socket's handlers
 * reach it through weak_from_this.
 */
#include "net/hub_client/hub_client_web_socket_transport.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/clock.h"
#include "net/http/http_json.h"
#include "net/hub/raise.h"
#include "net/hub/web_socket.h"

namespace net {
namespace {

constexpr const char* Division = "HubClientWebSocketTransport";
constexpr double MaxHandshake = 15;  // seconds

// The handshake is JSON in every protocol.
std::string HandshakeRequest(const HubProtocol& protocol) {
  return fmt::format(R"({{"protocol":"{}","version":1}}{})", protocol.Name(), HubJsonProtocol::Separator);
}

// Empty means that the server agreed: {} gives "", and {"error":"x"} gives "x".
std::string FailureIn(std::string_view handshakeResponse) {
  const Value decoded = HttpJson::Decode(handshakeResponse);
  const ValueMap* map = decoded.If<ValueMap>();
  if (!map) return fmt::format("the server's response to the handshake is invalid: {}", handshakeResponse);
  const Value* error = map->Find("error");
  return error ? error->ToText() : "";
}

}  // namespace

HubClientWebSocketTransport::HubClientWebSocketTransport(const Uri& address,
                                                         std::shared_ptr<const HubProtocol> protocol)
    : _protocol(std::move(protocol)), _socket(std::make_shared<WebSocket>(address)) {}

HttpRequest& HubClientWebSocketTransport::UpgradeRequest() const { return *_socket->UpgradeRequest; }

void HubClientWebSocketTransport::StartConnect() {
  // The transport owns the socket, which holds these handlers, so capturing a shared pointer would
  // keep both alive. Locking the weak one drops late events and keeps the transport alive while a
  // handler runs.
  const auto ifAlive = [this](auto handler) {
    return [weak = weak_from_this(), handler](WebSocket&, const auto&... arguments) {
      if (const auto self = weak.lock()) handler(arguments...);
    };
  };
  _socket->OnOpen = ifAlive([this] {
    // The time limit starts here, so a slow connection does not use it up.
    _openedAt = engine::Clock::SteadySeconds();
    _socket->Send(AsBytes(HandshakeRequest(*_protocol)));
  });
  _socket->OnMessage = ifAlive([this](const std::string& text) { Receive(text, false); });
  _socket->OnBinary = ifAlive([this](const Bytes& bytes) { Receive(AsText(bytes), true); });
  _socket->OnErrorText = ifAlive([this](const std::string& reason) { End(reason); });
  _socket->OnClosed = ifAlive([this](std::uint16_t, const std::string&) { End(""); });
  _socket->AutoPing = true;  // to detect a server that has vanished
  _socket->PingIntervalMs = 15'000;
  _socket->Open();
}

void HubClientWebSocketTransport::StartClose() { _socket->Close(); }

bool HubClientWebSocketTransport::Send(const Message& message) {
  return _socket->Send(AsBytes(_protocol->EncodeMessage(message)));
}

void HubClientWebSocketTransport::Update() {
  const bool isTooLate = _openedAt && engine::Clock::SteadySeconds() - *_openedAt >= MaxHandshake;
  if (isTooLate && !_isConnected) End("the server did not complete the handshake in time");
}

void HubClientWebSocketTransport::Receive(std::string_view frame, bool isBinary) {
  if (!_isConnected) {
    // Without a separator, find returns npos, which min turns into the frame's size: the whole
    // frame is the reply.
    const std::size_t end = std::min(frame.find(HubJsonProtocol::Separator), frame.size());
    const std::string failure = FailureIn(frame.substr(0, end));
    if (!failure.empty()) return End(failure);
    _isConnected = true;
    Raise(Division, OnConnected);
    // For "{}\x1e", end is 2 and the size is 3, so nothing follows.
    if (end + 1 >= frame.size()) return;
    frame.remove_prefix(end + 1);  // messages may follow in the same frame
  }
  Raise(Division, OnMessages, isBinary ? _protocol->ParseMessages(AsBytes(frame)) : _protocol->ParseMessages(frame));
}

void HubClientWebSocketTransport::End(const std::string& reason) {
  // The handler is taken out before it is called, so a second End, such as a close after an error,
  // cannot call it again.
  Raise(Division, std::exchange(OnClosed, nullptr), reason);
}

}  // namespace net
