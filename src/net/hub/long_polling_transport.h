// Asks the server again and again. It leaves each request open until it has something to say, so that messages come
// at once all the same.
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
  std::shared_ptr<std::atomic<double>> _sentAt;  // of the latest request; a worker sets it
  engine::TimeSpan _pollDelay;                   // before the next poll, where the server wishes it
};

}  // namespace net
