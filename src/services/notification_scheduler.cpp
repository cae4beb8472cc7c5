/*
 * Plans reminders on the device and remembers them as a NotificationState in the preferences. Each
 * change loads that state, alters it along with the device's list and saves it, so no copy is held
 * between calls. RemoveExpired turns past reminders into LastTime, from which AdjustTime keeps its
 * distance. StartAsync has to finish first: until then, Schedule merely fills _early.
 */
#include "services/notification_scheduler.h"

#include <algorithm>
#include <cmath>

#include "app/texts/localization.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/preferences.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/data/json.h"
#include "engine/device/device.h"
#include "engine/streams/waits.h"

namespace services {

using engine::Clock;
using engine::DateTime;
using engine::Preferences;
using engine::TimeSpan;

namespace {

constexpr const char* PreferenceKey = "reminders";
constexpr int SecondsApart = 3 * 3600;

// From 9:00 to 23:00; reminders due at night are moved to the morning.
DateTime ClampToDayTime(DateTime time) {
  if (time.Hour() < 9) return time.Date() + TimeSpan::FromHours(9);
  // 33 hours after midnight is 9:00 of the next day: 23:30 on the 1st becomes 9:00 on the 2nd,
  // while 22:59 stays.
  if (time.Hour() > 22) return time.Date() + TimeSpan::FromHours(33);
  return time;
}

}  // namespace

// Starts at the later of the wish and three hours after LastTime, then goes on by half hours until
// no entry is near. With entries at 12:00 and 15:00, a wish for 12:00 ends at 18:00. The loop ends
// because the time moves past the last entry at some point.
DateTime NotificationState::AdjustTime(DateTime wanted) const {
  DateTime time = ClampToDayTime(std::max(wanted, LastTime + TimeSpan::FromSeconds(SecondsApart)));
  while (HasNearby(time)) time = ClampToDayTime(time + TimeSpan::FromMinutes(30));
  return time;
}

bool NotificationState::HasNearby(DateTime time) const {
  return std::ranges::any_of(Entries, [&](const NotificationRecord& entry) {
    // Exactly three hours, 10800 seconds, are far enough; 10799 are not.
    return std::abs(std::floor((entry.Time - time).TotalSeconds())) < SecondsApart;
  });
}

void NotificationState::RemoveExpired(const Removed& removed) {
  const DateTime now = Clock::Now();
  std::erase_if(Entries, [&](const NotificationRecord& entry) {
    if (entry.Time >= now) return false;
    LastTime = std::max(LastTime, entry.Time);
    removed(entry.Id);
    return true;
  });
  LastTime = std::min(LastTime, now);  // the clock was ahead
}

void NotificationState::RemoveKind(int kind, const Removed& removed) {
  // First, so that a reminder of this kind whose time has passed goes into LastTime before it is
  // dropped.
  RemoveExpired(removed);
  std::erase_if(Entries, [&](const NotificationRecord& entry) {
    if (entry.Kind == kind) removed(entry.Id);
    return entry.Kind == kind;
  });
}

engine::Task<> NotificationScheduler::StartAsync() {
  co_await engine::RealSeconds(0.1f);  // shows the game before the device's permission dialog
  _centre.RequestAuthorization();
  co_await engine::Until([this] { return _centre.IsAuthorizationAnswered(); });
  ClearAll();
  // Before the loop below, or Schedule would only put the reminders into _early again.
  _isStarted = true;
  engine::Device::Get().isPaused.Changes().Subscribe(*this, [this](bool isPaused) { OnApplicationPause(isPaused); });
  for (const auto& [kind, delaySeconds] : _early) Schedule(kind, delaySeconds);
}

void NotificationScheduler::Schedule(int kind, int delaySeconds) {
  if (kind != EnergyFull) return;  // the other kinds have no texts
  if (!_isStarted) {
    _early[kind] = delaySeconds;
    return;
  }
  NotificationState state = LoadState();
  // The new reminder replaces the old one of its kind, so the old one does not push its time back.
  state.RemoveKind(kind, CancelOnDevice());
  if (state.CanSchedule()) {
    // Added in UTC: local time may shift in between, when daylight saving time starts or ends.
    const DateTime now = Clock::UtcNow();
    const DateTime time = state.AdjustTime((now + TimeSpan::FromSeconds(delaySeconds)).ToLocal());
    const std::string id = engine::ToText(engine::Random::Range(1, 2'147'483'647));
    _centre.Schedule({.id = id,
                      .title = app::Localization::Get("reminder.energy.title"),
                      .body = app::Localization::Get("reminder.energy.body"),
                      .category = "reminder",
                      .thread = "reminders",
                      .after = time.ToUtc() - now});
    state.Entries.push_back({id, kind, time});
  }
  SaveState(state);
}

void NotificationScheduler::Cancel(int kind) {
  _early.erase(kind);
  if (!_isStarted) return;
  NotificationState state = LoadState();
  state.RemoveKind(kind, CancelOnDevice());
  SaveState(state);
}

void NotificationScheduler::ClearAll() {
  NotificationState state = LoadState();
  // Nothing to cancel here, as CancelAll follows. Without this call, clearing the entries would
  // also forget when the last reminder came.
  state.RemoveExpired([](const std::string&) {});
  state.Entries.clear();
  _centre.CancelAll();
  SaveState(state);
}

void NotificationScheduler::OnApplicationPause(bool isPaused) {
  if (isPaused) return;
  _centre.ClearDelivered();
  NotificationState state = LoadState();
  state.RemoveExpired(CancelOnDevice());
  SaveState(state);
}

NotificationState::Removed NotificationScheduler::CancelOnDevice() {
  return [this](const std::string& id) { _centre.Cancel(id); };
}

NotificationState NotificationScheduler::LoadState() {
  const std::string text = Preferences::GetText(PreferenceKey);
  if (text.empty()) return {};
  try {
    return engine::FromJson<NotificationState>(text);
  } catch (...) {
    // A damaged text costs the schedule but does not stop the caller, whose SaveState then
    // replaces it.
    engine::Log::Exception(std::current_exception(), "reading the reminders of earlier runs");
    return {};
  }
}

void NotificationScheduler::SaveState(const NotificationState& state) {
  Preferences::Set(PreferenceKey, engine::ToJson(state));
}

}  // namespace services
