// Uses plain HTTP requests: one waits for packets from the server, another sends ours.
#pragma once

#include "net/event_socket/event_socket_transport.h"
#include "net/http/owned_request.h"

namespace net {

class PollingEventTransport : public EventSocketTransport {
 public:
  using EventSocketTransport::EventSocketTransport;

  EventTransportKind Kind() const override { return EventTransportKind::Polling; }
  void Open() override { Poll(); }  // the first response opens the connection
  void Poll() override;
  bool IsPolling() const override { return _pollRequest.IsUnderWay(); }
  bool IsSending() const override { return _sendRequest.IsUnderWay(); }

 private:
  void SendAll(const std::vector<SocketPacket>& packets) override;
  bool HasFailed(const HttpRequest& request, const HttpResponsePtr& response);
  void ReceiveBody(ByteView body);

  OwnedRequest _pollRequest;  // once it is aborted, servers reject further packets
  OwnedRequest _sendRequest;
  std::optional<Uri> _sendUri;  // of the latest one; the last packets may outlive the connection
};

}  // namespace net
