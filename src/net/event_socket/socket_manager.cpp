/*
 * Forwards the public calls to a shared EventConnection and decodes the server's handshake. The
 * manager keeps no connection state of its own, so its destructor just tells the connection to
 * leave, and whoever still holds the connection can finish a call in progress.
 */
#include "net/event_socket/socket_manager.h"

#include "net/event_socket/event_connection.h"

namespace net {

std::optional<HandshakeInfo> HandshakeInfo::Parse(std::string_view text) {
  const Value decoded = HttpJson::Decode(text);
  const ValueMap* map = decoded.If<ValueMap>();
  // The type of the pointer passed in selects the type expected. A missing key, a value of another
  // type and a text that is not a map all give null.
  const auto at = [&]<class T>(std::string_view key, const T*& content) {
    const Value* value = map ? map->Find(key) : nullptr;
    content = value ? value->If<T>() : nullptr;
    return content != nullptr;
  };
  const std::string* sessionId;
  const ValueList* upgrades;
  const double* interval;
  const double* timeout;
  // The checks run from left to right, so both numbers are known to exist before they are
  // dereferenced. An interval of 0 fails, and so does NaN, which `<= 0` would let through.
  if (!at("sid", sessionId) || !at("upgrades", upgrades) || !at("pingInterval", interval) ||
      !at("pingTimeout", timeout) || !(*interval > 0) || !(*timeout > 0)) {
    return std::nullopt;
  }
  HandshakeInfo info{.SessionId = *sessionId,
                     .UpgradeTransports = {},
                     .PingInterval = engine::TimeSpan::FromMilliseconds(*interval),
                     .PingTimeout = engine::TimeSpan::FromMilliseconds(*timeout)};
  for (const Value& upgrade : *upgrades) info.UpgradeTransports.push_back(upgrade.ToText());
  return info;
}

SocketManager::SocketManager(const Uri& serverUri, SocketOptions options)
    : ServerUri(serverUri), _connection(std::make_shared<EventConnection>(*this, serverUri, std::move(options))) {}
SocketManager::~SocketManager() { _connection->Leave(); }

void SocketManager::Open() { _connection->Open(); }
void SocketManager::Close() { _connection->Close(); }
std::shared_ptr<EventSocket> SocketManager::GetSocket(std::string_view name) { return _connection->GetSocket(name); }
SocketOptions& SocketManager::Options() { return _connection->Options; }
SocketManagerState SocketManager::State() const { return _connection->State(); }
const HandshakeInfo* SocketManager::Handshake() const { return _connection->Handshake(); }
std::optional<EventTransportKind> SocketManager::Transport() const { return _connection->Transport(); }
int SocketManager::ReconnectAttempt() const { return _connection->ReconnectAttempt(); }

}  // namespace net
