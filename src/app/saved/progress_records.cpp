/*
 * Creates stat and timer records and merges two versions of one into a new record. Status, kind
 * and length take the larger value in a merge, so the enum values must stay in order of progress.
 * A timer stores only its start and length; its end, the remaining time and whether it is done are
 * worked out from the current time at each call.
 */
#include "app/saved/progress_records.h"

#include <algorithm>

#include "app/time/network_clock.h"
#include "engine/base/date_util.h"
#include "foundation/ticks/time_shortcut.h"

namespace app {

using engine::DateTime;
using engine::DateTimeUtil;
using foundation::TimeShortcut;

StatRecord StatRecord::CreateDefault(std::string id) {
  StatRecord record{std::move(id)};
  // Without a value, this record cannot win in Merge: merged into one with Value 3, it leaves the
  // 3 and not its own 0.
  record.HasValue = false;
  return record;
}

StatRecord StatRecord::CreateFresh(std::string id) {
  return {std::move(id), Started, 0, false, TimeShortcut::Now(), {}, {}, false};
}

StatRecord StatRecord::CreateStarted(std::string id) {
  const DateTime now = TimeShortcut::Now();
  return {std::move(id), Started, 0, false, now, now, now, false};
}

StatRecord StatRecord::CreateNow(std::string id, int status, int value, bool option) {
  const DateTime now = TimeShortcut::Now();
  return {std::move(id), status, value, option, now, now, now, true};
}

StatRecord StatRecord::CreateCompleted(std::string id, int value, bool option) {
  return CreateNow(std::move(id), Completed, value, option);
}

StatRecord StatRecord::Merge(const StatRecord& a, const StatRecord& b) {
  // The value is the newest, not the highest: a stored 7 and a new 3 give 3, or 7 if the new
  // record has no value.
  const StatRecord& source = b.HasValue ? b : a;
  return {a.Id,
          std::max(a.Status, b.Status),
          source.Value,
          source.Option,
          DateTimeUtil::EarliestSet(a.OpenedAt, b.OpenedAt),
          DateTimeUtil::EarliestSet(a.FinishedAt, b.FinishedAt),
          std::max(a.LastAt, b.LastAt),
          false};
}

TimedRecord TimedRecord::Create(std::string id) { return {std::move(id), Created, TimeShortcut::Now(), 0}; }

TimedRecord TimedRecord::Start(std::string id, int seconds) {
  return {std::move(id), Running, TimeShortcut::Now(), seconds};
}

TimedRecord TimedRecord::StartElapsed(std::string id, int seconds) {
  // The start moves back by the full length: at 12:00 with 90 seconds it is 11:58:30, so the end
  // is 12:00.
  return Start(std::move(id), seconds).SkipAhead(seconds);
}

TimedRecord TimedRecord::Complete(std::string id, int seconds) {
  return {std::move(id), Completed, TimeShortcut::Now(), seconds};
}

// If both are running, the earlier start counts; otherwise, the later one.
TimedRecord TimedRecord::Merge(const TimedRecord& a, const TimedRecord& b) {
  // A record that is only created holds its creation time. Created at 9:00 and running since 10:00
  // must give 10:00, or the timer would end an hour early.
  const bool areRunning = a.Kind == Running && b.Kind == Running;
  return {a.Id, std::max(a.Kind, b.Kind),
          areRunning ? std::min(a.StartedAt, b.StartedAt) : std::max(a.StartedAt, b.StartedAt),
          std::max(a.Seconds, b.Seconds)};
}

TimedRecord TimedRecord::SkipAhead(int seconds) const {
  return {Id, Kind, StartedAt.AddSeconds(-static_cast<double>(seconds)), Seconds};
}

engine::TimeSpan TimedRecord::GetRemaining() const {
  return std::max(GetEndTime() - TimeShortcut::Now(), engine::TimeSpan());
}

// Strictly later, so at the exact end nothing remains but the timer is not done yet.
bool TimedRecord::IsDone() const { return GetEndTime() < TimeShortcut::Now(); }

bool ProgressData::SetRight(const TimeCorrection& correction) {
  bool hasChanged = false;
  const auto change = [&](DateTime time) {
    hasChanged |= correction.Apply(time) != time;
    return correction.Apply(time);
  };
  for (TimedRecord& timer : Timers) timer.StartedAt = change(timer.StartedAt);
  // ChangeTimes takes a copy of change, but the copy still refers to the same hasChanged.
  for (StatRecord& level : Stats) level.ChangeTimes(change);
  return hasChanged;
}

std::vector<engine::Vec2Int> ProgressData::StartCells() {
  std::vector<engine::Vec2Int> cells;
  for (int x = 0; x < 3; ++x) {
    for (int y = 0; y < 3; ++y) cells.push_back({x, y});
  }
  return cells;
}

}  // namespace app
