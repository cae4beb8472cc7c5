// Tells long-lived objects of the client library, once a frame, how much time has passed: for their time-outs, pings
// and new attempts.
#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "engine/base/date_time.h"

namespace net {

class FrameUpdateSubscriber {
 public:
  virtual ~FrameUpdateSubscriber() = default;
  virtual void OnFrameUpdate(engine::TimeSpan elapsed) = 0;
};

class FrameUpdateRegistry {
 public:
  // From any thread. The registry keeps nobody alive, but who is being called stays alive until the call ends. Who
  // leaves during an update may still be called in it.
  void Subscribe(const std::shared_ptr<FrameUpdateSubscriber>& subscriber);
  void Unsubscribe(const FrameUpdateSubscriber* subscriber);

  void Update();  // the first call only starts the clock

 private:
  // The address finds an entry without taking a share in the subscriber, which might then end here, under the lock.
  struct Entry {
    const FrameUpdateSubscriber* address;
    std::weak_ptr<FrameUpdateSubscriber> subscriber;
  };

  std::mutex _lock;
  std::vector<Entry> _subscribers;
  std::optional<double> _lastUpdate;  // steady seconds
};

}  // namespace net
