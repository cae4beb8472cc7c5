// Sends one poll after another. The server holds each until it has a message, so messages still arrive immediately.
#pragma once

#include <atomic>

#include "net/hub/connection_transport.h"

namespace net {

class LongPollingTransport : public PostSendTransport {
 public:
  explicit LongPollingTransport(ConnectionTransportHost& host);

  void Update() override;
  bool SupportsKeepAlive() const override { return false; }

 protected:
  void Open(HubRequestKind kind) override;

 private:
  void TakeAnswer(const std::string& text);

  // Steady seconds.
  double _lastAnswerAt = 0;
  std::shared_ptr<std::atomic<double>> _sentAt;  // of the latest request; set by a worker
  engine::TimeSpan _pollDelay;                   // before the next poll, if the server requests it
};

}  // namespace net
