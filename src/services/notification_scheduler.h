// Reminds players of the game while they are away, but gently: only by day, and hours apart. The schedule is kept in
// the preferences, so that this holds across runs.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "app/saved/reminders.h"
#include "engine/base/date_time.h"
#include "engine/container/container.h"
#include "engine/data/fields.h"
#include "engine/device/notifications.h"
#include "engine/streams/task.h"

namespace services {

struct NotificationRecord {
  std::string Id;  // on the device
  int Kind = 0;
  engine::DateTime Time;

  static auto Fields() {
    return engine::FieldList(engine::Field("id", &NotificationRecord::Id),
                             engine::Field("kind", &NotificationRecord::Kind),
                             engine::Field("time", &NotificationRecord::Time));
  }
};

// All times are local.
struct NotificationState {
  using Removed = std::function<void(const std::string& id)>;

  engine::DateTime LastTime;  // of the last reminder that has passed
  std::vector<NotificationRecord> Entries;

  bool CanSchedule() const { return Entries.size() < 2; }
  engine::DateTime AdjustTime(engine::DateTime wanted) const;  // the next one by day, and hours apart from any other

  // These call back for each reminder they remove.
  void RemoveExpired(const Removed& removed);
  void RemoveKind(int kind, const Removed& removed);

  static auto Fields() {
    return engine::FieldList(engine::Field("lastTime", &NotificationState::LastTime),
                             engine::Field("entries", &NotificationState::Entries));
  }

 private:
  bool HasNearby(engine::DateTime time) const;
};

class NotificationScheduler final : public engine::Owner, public app::Reminders, public engine::Initializable {
 public:
  explicit NotificationScheduler(engine::NotificationCentre& centre) : _centre(centre) {}
  ~NotificationScheduler() override { End(); }

  // Asks the player for permission and removes the reminders of earlier runs. Until then, new reminders are queued.
  void Initialize() override { Run(StartAsync()); }

  void Schedule(int kind, int delaySeconds) override;
  void Cancel(int kind) override;

 private:
  static NotificationState LoadState();
  static void SaveState(const NotificationState& state);
  engine::Task<> StartAsync();
  void ClearAll();
  void OnApplicationPause(bool isPaused);
  NotificationState::Removed CancelOnDevice();

  engine::NotificationCentre& _centre;
  bool _isStarted = false;
  std::map<int, int> _early;  // delays by kind, of reminders queued until StartAsync is done
};

}  // namespace services
