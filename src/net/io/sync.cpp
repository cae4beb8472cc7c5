#include "net/io/sync.h"

#include <algorithm>
#include <chrono>

namespace net {

void WaitableEvent::Set() {
  const std::lock_guard guard(_lock);
  _isSet = true;
  _changed.notify_one();
}

void WaitableEvent::Wait() {
  std::unique_lock guard(_lock);
  _changed.wait(guard, [this] { return _isSet.load(); });
  _isSet = false;
}

bool WaitableEvent::Wait(engine::TimeSpan timeout) {
  // Longer times would overflow the system's clock.
  const double seconds = std::clamp(timeout.TotalSeconds(), 0.0, 1e8);
  SpinUntil([this] { return _isSet.load(); }, std::chrono::microseconds(100));
  std::unique_lock guard(_lock);
  if (!_changed.wait_for(guard, std::chrono::duration<double>(seconds), [this] { return _isSet.load(); })) return false;
  _isSet = false;
  return true;
}

}  // namespace net
