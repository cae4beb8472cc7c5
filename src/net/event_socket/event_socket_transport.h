// Connects an event-socket connection to its server, by polling or over a web socket. The connection creates a
// transport, opens it and sends through it. The transport reports packets and failures until it is closed.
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
  virtual void SendAll(const std::vector<SocketPacket>& packets) = 0;  // while IsSending, only right before Close
  virtual void Poll() {}                                               // called once a frame
  virtual void Close() { _isClosed = true; }                           // packets already sent still go out

  // Continues the connection of another. Servers may send a packet over one and its attachments over the next.
  void TakeOver(EventSocketTransport& previous) { _partialPacket.swap(previous._partialPacket); }

  virtual bool IsSending() const { return false; }
  virtual bool IsPolling() const { return false; }
  virtual bool HasDelivered() { return true; }  // whether the server has handled all packets sent so far

 protected:
  bool IsClosed() const { return _isClosed; }

  // Wraps the handlers of requests and sockets: none runs after Close, and a running one keeps this transport and the
  // connection alive, whatever it releases.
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
  void ReceiveAttachment(ByteView data);  // including its leading type byte

  EventConnection& _connection;  // valid until Close

 private:
  void Receive(const SocketPacket& packet);

  bool _isClosed = false;
  std::optional<SocketPacket> _partialPacket;  // awaiting its attachments
};

}  // namespace net
