// A player's progress on one map, as it is saved: the open cells, and small records of objects by id. Records are never
// changed but replaced; two versions of one are merged so that no progress is lost.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/date_time.h"
#include "engine/base/vec.h"
#include "engine/data/fields.h"

namespace app {

struct TimeCorrection;

// Once set, it stays set.
struct FlagRecord {
  std::string Id;
  bool IsSet = false;

  static FlagRecord Create(std::string id) { return {std::move(id), false}; }
  static FlagRecord CreateSet(std::string id) { return {std::move(id), true}; }
  static FlagRecord Merge(const FlagRecord& a, const FlagRecord& b) { return {a.Id, a.IsSet || b.IsSet}; }

  static auto Fields() {
    return engine::FieldList(engine::Field("i", &FlagRecord::Id), engine::Field("s", &FlagRecord::IsSet));
  }
  bool operator==(const FlagRecord&) const = default;
};

// How far the player has come in a level.
struct StatRecord {
  enum : int { None = 0, Started = 5, Completed = 10 };

  std::string Id;
  int Status = None;  // above Started counts as completed
  int Value = 0;      // achieved with the status
  bool Option = false;
  engine::DateTime OpenedAt{}, FinishedAt{}, LastAt{};
  bool HasValue = true;  // Value and Option were set, not just left at their defaults

  static StatRecord CreateDefault(std::string id);
  static StatRecord CreateFresh(std::string id);    // opened now
  static StatRecord CreateStarted(std::string id);  // with all times set to now, like the next two
  static StatRecord CreateNow(std::string id, int status, int value, bool option);
  static StatRecord CreateCompleted(std::string id, int value, bool option);
  static StatRecord Merge(const StatRecord& a, const StatRecord& b);
  template <class F>
  void ChangeTimes(F change) {
    for (engine::DateTime* time : {&OpenedAt, &FinishedAt, &LastAt}) *time = change(*time);
  }

  bool IsCompleted() const { return Status > Started; }

  static auto Fields() {
    using engine::Field;
    return engine::FieldList(
        Field("i", &StatRecord::Id), Field("s", &StatRecord::Status), Field("st", &StatRecord::Value),
        Field("ic", &StatRecord::Option), Field("o", &StatRecord::OpenedAt), Field("f", &StatRecord::FinishedAt),
        Field("l", &StatRecord::LastAt), Field("hasValue", &StatRecord::HasValue, engine::NotSaved));
  }
  bool operator==(const StatRecord&) const = default;
};

// The progress of a timed object.
struct TimedRecord {
  enum : int { Created = 0, Running = 1, Completed = 2 };

  std::string Id;
  int Kind = Created;
  engine::DateTime StartedAt{};
  int Seconds = 0;

  static TimedRecord Create(std::string id);
  static TimedRecord Start(std::string id, int seconds);
  static TimedRecord StartElapsed(std::string id, int seconds);  // ends right now
  static TimedRecord Complete(std::string id, int seconds);
  static TimedRecord Merge(const TimedRecord& a, const TimedRecord& b);

  TimedRecord SkipAhead(int seconds) const;  // ends that much sooner
  engine::DateTime GetEndTime() const { return StartedAt.AddSeconds(Seconds); }
  engine::TimeSpan GetRemaining() const;  // never negative
  bool IsDone() const;                    // false at the very end
  bool IsTimerDone() const { return Kind == Running && IsDone(); }

  static auto Fields() {
    return engine::FieldList(engine::Field("i", &TimedRecord::Id), engine::Field("s", &TimedRecord::Kind),
                             engine::Field("st", &TimedRecord::StartedAt), engine::Field("mt", &TimedRecord::Seconds));
  }
  bool operator==(const TimedRecord&) const = default;
};

// The saved progress on one map.
struct ProgressData {
  std::string LevelKey;
  std::string ProfileKey;
  int FormatVersion = 0;  // 1 once the map has been played; the first map always has it
  std::vector<engine::Vec2Int> OpenedCells = StartCells();
  std::vector<StatRecord> Stats;
  std::vector<FlagRecord> Flags;
  std::vector<TimedRecord> Timers;
  std::optional<StatRecord> PendingStat;
  int Stars = 0;  // or another kind that the map pays; the game's own maps pay into the wallet

  bool IsOpen() const { return FormatVersion > 0; }
  bool SetRight(const TimeCorrection& correction);   // returns whether anything has changed
  static std::vector<engine::Vec2Int> StartCells();  // 3 x 3 in the corner

  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("i", &ProgressData::LevelKey), Field("s", &ProgressData::ProfileKey),
                             Field("u", &ProgressData::FormatVersion), Field("oc", &ProgressData::OpenedCells),
                             Field("lv", &ProgressData::Stats), Field("gw", &ProgressData::Flags),
                             Field("ri", &ProgressData::Timers), Field("pp", &ProgressData::PendingStat),
                             Field("p", &ProgressData::Stars));
  }
};

}  // namespace app
