// Synchronization primitives of the client library.
#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <mutex>
#include <vector>

#include "engine/base/date_time.h"

namespace net {

// A recursive lock that also supports try_lock and time-outs.
using ReentrantLock = std::recursive_timed_mutex;

// Briefly polls for a condition. When threads answer each other over a fast network, sleeping and waking up takes
// longer than the wait itself.
template <class Condition>
bool SpinUntil(const Condition& holds, std::chrono::microseconds limit) {
  const auto end = std::chrono::steady_clock::now() + limit;
  while (!holds()) {
    if (std::chrono::steady_clock::now() >= end) return false;
  }
  return true;
}

// Waits for a signal from another thread or for a readable socket, whichever comes first.
class NewsWait {
 public:
  NewsWait();
  ~NewsWait();
  NewsWait(const NewsWait&) = delete;

  void Set();        // thread-safe; ends the current wait, or the next one
  void Interrupt();  // ends only the current wait; call it after changing the sockets
  void Wait(const std::function<std::vector<int>()>& getSockets, engine::TimeSpan limit);
  bool HasWaiters() const { return _waiters > 0; }

 private:
  const int _alarm;
  std::atomic<bool> _isSet = false;
  std::atomic<int> _waiters = 0;
};

}  // namespace net
