// Receives messages as the events of a single long response.
#pragma once

#include "net/hub/connection_transport.h"
#include "net/hub/types.h"

namespace net {

class ServerSentEventsTransport : public PostSendTransport {
 public:
  explicit ServerSentEventsTransport(ConnectionTransportHost& host);

 protected:
  void Open(HubRequestKind kind) override;
  void Stop() override;

 private:
  void OnEvent(const std::string& data);

  std::shared_ptr<ServerSentEventSource> _eventSource;
};

}  // namespace net
