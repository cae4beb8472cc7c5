// Uses plain HTTP requests: one waits for packets from the server, another sends ours.
#pragma once

#include <deque>

#include "net/event_socket/event_socket_transport.h"
#include "net/http/owned_request.h"

namespace net {

class PollingEventTransport : public EventSocketTransport {
 public:
  using EventSocketTransport::EventSocketTransport;

  EventTransportKind Kind() const override { return EventTransportKind::Polling; }
  void Open() override { Poll(); }  // the first response opens the connection
  void SendAll(const std::vector<SocketPacket>& packets) override;
  void Poll() override;
  void Close() override;

  bool IsSending() const override { return _isSending; }
  bool IsPolling() const override { return _pollRequest.IsUnderWay(); }

 private:
  void Post(const HttpRequestPtr& request);
  bool HasFailed(const HttpRequest& request, const HttpResponsePtr& response);
  void ReceiveBody(ByteView body);

  OwnedRequest _pollRequest;
  bool _isSending = false;
  std::deque<HttpRequestPtr> _lastWords;  // queued behind the request being sent
};

}  // namespace net
