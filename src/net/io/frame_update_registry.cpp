/*
 * Passes the time since the previous update to each living subscriber, in the order of
 * subscription. The lock guards only the list, not the time of the last update, so Update itself
 * must not run on two threads at once.
 */
#include "net/io/frame_update_registry.h"

#include <algorithm>
#include <utility>

#include "engine/base/clock.h"

namespace net {

void FrameUpdateRegistry::Subscribe(const std::shared_ptr<FrameUpdateSubscriber>& subscriber) {
  const std::lock_guard guard(_lock);
  // A new object can get the address of a destroyed one; a stale entry would make it look
  // subscribed already.
  std::erase_if(_subscribers, [](const Entry& entry) { return entry.subscriber.expired(); });
  if (std::ranges::find(_subscribers, subscriber.get(), &Entry::address) != _subscribers.end()) return;
  _subscribers.push_back({subscriber.get(), subscriber});
}

void FrameUpdateRegistry::Unsubscribe(const FrameUpdateSubscriber* subscriber) {
  const std::lock_guard guard(_lock);
  std::erase_if(_subscribers, [&](const Entry& entry) { return entry.address == subscriber; });
}

void FrameUpdateRegistry::Update() {
  const double now = engine::Clock::SteadySeconds();
  const auto lastUpdate = std::exchange(_lastUpdate, now);
  if (!lastUpdate) return;

  // Calling subscribers from a copy, without the lock, lets them subscribe and unsubscribe in
  // their callbacks.
  std::vector<Entry> snapshot;
  {
    const std::lock_guard guard(_lock);
    snapshot = _subscribers;
  }
  const auto elapsed = engine::TimeSpan::FromSeconds(now - *lastUpdate);
  for (const Entry& entry : snapshot) {
    const auto subscriber = entry.subscriber.lock();
    if (!subscriber) continue;
    try {
      subscriber->OnFrameUpdate(elapsed);
    } catch (const std::exception&) {
      // One failing subscriber must not prevent the others' time-outs; it reports its own failures.
    }
  }
}

}  // namespace net
