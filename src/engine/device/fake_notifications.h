// A notification centre that only keeps a list.
#pragma once

#include <vector>

#include "engine/device/notifications.h"

namespace engine {

class FakeNotifications final : public NotificationCentre {
 public:
  explicit FakeNotifications(std::vector<std::string>& calls) : _calls(calls) {}

  int updatesToAuthorize = 2;

  struct Entry {
    Notification notification;
    DateTime due;
  };
  std::vector<Entry> Waiting() const;    // not yet due
  std::vector<Entry> Delivered() const;  // due, and not cleared since

  void RequestAuthorization() override;
  bool IsAuthorizationAnswered() const override;
  void Schedule(const Notification& notification) override;
  void Cancel(const std::string& id) override;
  void CancelAll() override;
  void ClearDelivered() override;

 private:
  std::vector<std::string>& _calls;
  std::vector<Entry> _entries;
  std::int64_t _requestedAt = -1;  // frame
};

}  // namespace engine
