// Reports the elapsed time once a frame to long-lived objects of the client library, for their time-outs, pings and
// reconnections.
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
  // Thread-safe. The registry holds subscribers weakly, and keeps one alive only while calling it. An update in
  // progress may still call a subscriber that has just unsubscribed.
  void Subscribe(const std::shared_ptr<FrameUpdateSubscriber>& subscriber);
  void Unsubscribe(const FrameUpdateSubscriber* subscriber);

  void Update();  // the first call only starts the clock

 private:
  // Finding an entry by address avoids locking the weak pointer, which could destroy the subscriber under our lock.
  struct Entry {
    const FrameUpdateSubscriber* address;
    std::weak_ptr<FrameUpdateSubscriber> subscriber;
  };

  std::mutex _lock;
  std::vector<Entry> _subscribers;
  std::optional<double> _lastUpdate;  // steady seconds
};

}  // namespace net
