// Connects an event-socket connection to its server, by polling or over a web socket. The connection creates a
// transport, opens it and sends through it. The transport reports packets and failures until it is closed.
//
// Many servers drop the last events of a socket if its disconnect packet follows at once, and some end the connection
// if the socket then returns at once. So a disconnect packet waits until the server has handled everything before it,
// and what follows waits likewise.
#pragma once

#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "net/event_socket/event_connection.h"
#include "net/event_socket/socket_packet.h"
#include "net/io/frame_update_registry.h"

namespace net {

class EventSocketTransport : public FrameUpdateSubscriber, public std::enable_shared_from_this<EventSocketTransport> {
 public:
  explicit EventSocketTransport(EventConnection& connection) : _connection(connection) {}

  virtual EventTransportKind Kind() const = 0;
  virtual void Open() = 0;
  virtual void Poll() {}  // called once a frame
  virtual bool IsPolling() const { return false; }
  virtual bool IsSending() const { return false; }

  void Queue(SocketPacket packet) { _queue.push_back(std::move(packet)); }
  void SendQueued();  // as many as can be sent now
  std::vector<SocketPacket> TakeQueue() { return std::exchange(_queue, {}); }

  // Continues the connection of another. Servers may send a packet over one and its attachments over the next.
  void TakeOver(EventSocketTransport& previous);

  // The queued packets are still sent. Then the transport is destroyed, which ends the connection.
  void Close();

 protected:
  virtual void SendAll(const std::vector<SocketPacket>& packets) = 0;
  virtual bool ConfirmDelivery() { return true; }  // whether the server has handled all packets; asks if necessary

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

  bool IsClosed() const { return _isClosed; }
  static void Log(std::string_view what, const SocketPacket& packet);
  void ReceiveText(std::string_view text);
  void ReceiveAttachment(ByteView data);  // including its leading type byte

  EventConnection& _connection;  // valid until Close

 private:
  void OnFrameUpdate(engine::TimeSpan elapsed) override;  // only after Close
  std::vector<SocketPacket> TakeBatch();
  void Receive(const SocketPacket& packet);

  std::vector<SocketPacket> _queue;
  bool _hasSaidGoodbye = false;                // for a socket, in the last packets sent
  std::optional<SocketPacket> _partialPacket;  // awaiting its attachments

  bool _isClosed = false;
  double _closedAt = 0;                         // steady seconds
  std::shared_ptr<EventSocketTransport> _self;  // set while the last packets are being sent
};

}  // namespace net
