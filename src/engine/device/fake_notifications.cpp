/*
 * Keeps scheduled notifications in one list and splits it by comparing each due time with the
 * clock. Nothing is moved on delivery: an entry passes from waiting to delivered as time goes by,
 * so the same query can give another result later. Requests are also recorded as text in the
 * caller's list.
 */
#include "engine/device/fake_notifications.h"

#include <fmt/format.h>

#include <algorithm>
#include <functional>
#include <iterator>

#include "engine/base/clock.h"

namespace engine {
namespace {

bool IsDue(const FakeNotifications::Entry& entry) { return entry.due <= Clock::UtcNow(); }

template <class Test>
std::vector<FakeNotifications::Entry> Those(const std::vector<FakeNotifications::Entry>& all, Test test) {
  std::vector<FakeNotifications::Entry> some;
  std::ranges::copy_if(all, std::back_inserter(some), test);
  return some;
}

}  // namespace

std::vector<FakeNotifications::Entry> FakeNotifications::Waiting() const { return Those(_entries, std::not_fn(IsDue)); }
std::vector<FakeNotifications::Entry> FakeNotifications::Delivered() const { return Those(_entries, IsDue); }

void FakeNotifications::RequestAuthorization() {
  _calls.push_back("notifications: ask the player");
  _requestedAt = Clock::FrameCount();
}

bool FakeNotifications::IsAuthorizationAnswered() const {
  // Asked in frame 10 with updatesToAuthorize at 2, this turns true in frame 12; before any
  // request, -1 keeps it false.
  return _requestedAt >= 0 && Clock::FrameCount() >= _requestedAt + updatesToAuthorize;
}

void FakeNotifications::Schedule(const Notification& notification) {
  _calls.push_back(fmt::format("notifications: schedule {}", notification.id));
  _entries.push_back({notification, Clock::UtcNow() + notification.after});
}

void FakeNotifications::Cancel(const std::string& id) {
  _calls.push_back(fmt::format("notifications: cancel {}", id));
  // Removes every waiting entry with this id, as Schedule allows duplicates; delivered ones stay
  // until ClearDelivered.
  std::erase_if(_entries, [&](const Entry& entry) { return entry.notification.id == id && !IsDue(entry); });
}

void FakeNotifications::CancelAll() {
  _calls.push_back("notifications: cancel all");
  std::erase_if(_entries, std::not_fn(IsDue));
}

void FakeNotifications::ClearDelivered() {
  _calls.push_back("notifications: clear delivered");
  std::erase_if(_entries, IsDue);
}

}  // namespace engine
