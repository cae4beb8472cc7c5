// How an event-socket connection reaches its server: by polling or over a web socket. The connection makes a transport,
// opens it and sends through it; what comes and what fails it hears until it closes the transport.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "net/event_socket/event_connection.h"
#include "net/event_socket/socket_packet.h"

namespace net {

class EventSocketTransport : public std::enable_shared_from_this<EventSocketTransport> {
 public:
  explicit EventSocketTransport(EventConnection& connection) : _connection(connection) {}
  virtual ~EventSocketTransport() = default;

  virtual EventTransportKind Kind() const = 0;
  virtual void Open() = 0;
  virtual void SendAll(const std::vector<SocketPacket>& packets) = 0;  // while IsSending only the last, before Close
  virtual void Poll() {}                                               // once a frame
  virtual void Close() { _isClosed = true; }                           // what was sent still leaves

  virtual bool IsSending() const { return false; }
  virtual bool IsPolling() const { return false; }

 protected:
  bool IsClosed() const { return _isClosed; }

  // For the handlers of requests and sockets: none runs after Close, and while one does, it keeps us and the
  // connection alive, whatever it lets go of.
  auto IfOpen(auto handler) {
    return [this, weak = weak_from_this(), handler](auto&&... arguments) {
      const auto self = weak.lock();
      if (!self || _isClosed) return;
      const auto connection = _connection.shared_from_this();
      handler(arguments...);
    };
  }

  static void Log(std::string_view what, const SocketPacket& packet);
  void ReceiveText(std::string_view text);
  void ReceiveAttachment(ByteView data);  // behind the byte of its type

  EventConnection& _connection;  // there until Close

 private:
  void Receive(const SocketPacket& packet);

  bool _isClosed = false;
  std::optional<SocketPacket> _partialPacket;  // waits for its attachments
};

}  // namespace net
