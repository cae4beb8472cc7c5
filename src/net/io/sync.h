// What threads of the client library wait for.
#pragma once

#include <condition_variable>
#include <mutex>

#include "engine/base/date_time.h"

namespace net {

// May be taken again by the thread that holds it; can be tried, and tried for a while.
using ReentrantLock = std::recursive_timed_mutex;

// One thread waits until another sets the event. A wait that ends by the event clears it again, so that every Set
// wakes one wait, whether it comes before or after.
class WaitableEvent {
 public:
  void Set();
  void Wait();
  bool Wait(engine::TimeSpan timeout);  // false when the time ran out first

 private:
  std::mutex _lock;
  std::condition_variable _changed;
  bool _isSet = false;
};

}  // namespace net
