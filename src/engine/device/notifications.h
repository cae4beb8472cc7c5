// Messages that the device shows while the program is away.
#pragma once

#include <string>

#include "engine/base/date_time.h"

namespace engine {

struct Notification {
  std::string id;
  std::string title;
  std::string body;
  std::string category;
  std::string thread;
  TimeSpan after;
};

class NotificationCentre {
 public:
  virtual ~NotificationCentre() = default;

  virtual void RequestAuthorization() = 0;
  virtual bool IsAuthorizationAnswered() const = 0;  // takes a few updates

  virtual void Schedule(const Notification& notification) = 0;
  virtual void Cancel(const std::string& id) = 0;
  virtual void CancelAll() = 0;
  virtual void ClearDelivered() = 0;
};

}  // namespace engine
