// What threads of the client library wait for.
#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <mutex>
#include <vector>

#include "engine/base/date_time.h"

namespace net {

// May be taken again by the thread that holds it; can be tried, and tried for a while.
using ReentrantLock = std::recursive_timed_mutex;

// Looks a short while whether a condition holds already. Where threads answer each other over a fast network, to sleep
// and be woken takes longer than the wait itself.
template <class Condition>
bool SpinUntil(const Condition& holds, std::chrono::microseconds limit) {
  const auto end = std::chrono::steady_clock::now() + limit;
  while (!holds()) {
    if (std::chrono::steady_clock::now() >= end) return false;
  }
  return true;
}

// Where a program waits for whatever comes first: another thread that has news, or something to read on a socket.
class NewsWait {
 public:
  NewsWait();
  ~NewsWait();
  NewsWait(const NewsWait&) = delete;

  void Set();        // from any thread: ends the present wait, or the next
  void Interrupt();  // ends the present wait alone, for somebody who changes what it waits for
  void Wait(const std::function<std::vector<int>()>& getSockets, engine::TimeSpan limit);
  bool HasWaiters() const { return _waiters > 0; }

 private:
  const int _alarm;
  std::atomic<bool> _isSet = false;
  std::atomic<int> _waiters = 0;
};

}  // namespace net
