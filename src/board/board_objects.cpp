/*
 * Connects the objects placed on the map with the player's progress. The three kinds share one
 * pattern: IsDone() looks up the object's record, and Report() writes an entry made from it to the
 * BoardChangeLog. Levels and timers find their record by a key, which may be empty, and flags by
 * the object's own id. A timed object also follows its record: BindRecords() sets the first state
 * and subscribes, Follow() works out the state again each second while the timer runs, and
 * ShowIndicator() animates the change.
 */
#include "board/board_objects.h"

#include <fmt/format.h>

#include "engine/assets/component_type.h"
#include "engine/streams/timer.h"
#include "engine/tween/transform_tweens.h"
#include "foundation/cells/grid_coords.h"
#include "world/placing/sorting_order_groups.h"

namespace board {

using namespace engine;
using app::FlagRecord;
using app::ProgressModel;
using app::StatRecord;
using app::TimedRecord;
using foundation::MaxKey;
using foundation::MinKey;
using foundation::ParamWriter;
using foundation::StepKey;

REGISTER_COMPONENT(BoardObjectBase);
REGISTER_COMPONENT(StatBoardObject);
REGISTER_COMPONENT(FlagBoardObject);
REGISTER_COMPONENT(TimedBoardObject);

void BoardObjectBase::OnInitialized() {
  BindOrientation();
  // The groups are looked up once, so the list has none that are added to the object later.
  Position.Subscribe(*this, [groups = GetObject().FindAllInChildren<world::CellOrderGroups>()](Vec2 position) {
    for (auto* group : groups) group->SetBaseOrder(foundation::SortingOrderRules::FromXY(position));
  });
}

Vec3 BoardObjectBase::ToWorldPosition(Vec2 position) const { return foundation::GridCoords::CellToIso(position); }

// The position is the middle of the lower edge. With a touch size of 2 by 3 and the foot at (5,
// 1), x runs from 4 to 6 and y from 1 to 4.
bool BoardObjectBase::IsTouchedAt(Vec2 point) const {
  const Vec2 foot = GetTransform().Position().XY();
  return GetObject().IsActive() && Rect{foot.x - _touchSize.x / 2, foot.y, _touchSize.x, _touchSize.y}.Contains(point);
}

// --- A level

void StatBoardObject::OnInitialized() {
  BoardObjectBase::OnInitialized();
  _key = &AddParamDefinition<foundation::TextParamDefinition>(KeyParam, "", {});
}

bool StatBoardObject::IsDone(ProgressModel& progress) const {
  const std::string key = GetStatKey();
  if (key.empty()) {
    Log::Error("map: {} {} leads to no level", Name(), GetId());
    return false;
  }
  return progress.EnsureStat(key).IsCompleted();
}

void StatBoardObject::OnRevealed(ProgressModel& progress) const {
  const std::string key = GetStatKey();
  // Acts only while the status is None, so revealing the cell again cannot undo progress.
  if (key.empty() || progress.EnsureStat(key).Status != StatRecord::None) return;
  progress.MergeStat(StatRecord::CreateFresh(key));
}

void StatBoardObject::Report(Vec2Int cell, ProgressModel& progress, BoardChangeLog& log) const {
  const std::string key = GetStatKey();
  if (!key.empty()) log.SetStatCell(cell, StatRecord(progress.EnsureStat(key)));
}

// --- A flag

void FlagBoardObject::OnInitialized() {
  // Serves as both the lower limit and the default, so the default is within the range.
  constexpr int MinAmount = 5;
  BoardObjectBase::OnInitialized();
  foundation::ParamSet spec{foundation::EditorKind::IntRange};
  ParamWriter::SetInt(spec, MinKey, MinAmount);
  ParamWriter::SetInt(spec, StepKey, 5);
  ParamWriter::SetInt(spec, MaxKey, 300);
  _amount = &AddParamDefinition<foundation::IntParamDefinition>("amount", std::to_string(MinAmount), std::move(spec));
}

bool FlagBoardObject::IsDone(ProgressModel& progress) const { return progress.EnsureFlag(GetId()).IsSet; }

void FlagBoardObject::Report(Vec2Int cell, ProgressModel& progress, BoardChangeLog& log) const {
  log.SetFlagCell(cell, FlagRecord(progress.EnsureFlag(GetId())), GetAmount());
}

// --- A timed object

void TimedBoardObject::OnInitialized() {
  BoardObjectBase::OnInitialized();
  _key = &AddParamDefinition<foundation::TextParamDefinition>(KeyParam, "", {});
}

bool TimedBoardObject::IsDone(ProgressModel& progress) const {
  const std::string key = GetTimedKey();
  if (key.empty()) {
    Log::Error("map: {} {} has no timer", Name(), GetId());
    return false;
  }
  return progress.EnsureTimed(key).Kind == TimedRecord::Completed;
}

void TimedBoardObject::Report(Vec2Int cell, ProgressModel& progress, BoardChangeLog& log) const {
  const std::string key = GetTimedKey();
  if (!key.empty()) log.SetTimedCell(cell, TimedRecord(progress.EnsureTimed(key)));
}

TimedIndicator TimedBoardObject::IndicatorTypeOf(const TimedRecord& record) {
  switch (record.Kind) {
    case TimedRecord::Created:
      return TimedIndicator::Idle;
    case TimedRecord::Running:
      // The kind stays Running when the time is up, so the clock decides between Idle and Ready;
      // Done comes only once the record itself is Completed.
      return record.IsDone() ? TimedIndicator::Ready : TimedIndicator::Idle;
    case TimedRecord::Completed:
      return TimedIndicator::Done;
    default:
      throw OutOfRangeError(fmt::format("timer \"{}\": there is no kind {}", record.Id, record.Kind));
  }
}

void TimedBoardObject::BindRecords(const ObservableMap<std::string, TimedRecord>& records) {
  const std::string key = GetTimedKey();
  if (key.empty()) return;
  // Set before the subscription below, so the first state appears at once and only later changes
  // are animated.
  _indicator.Set(IndicatorTypeOf(records[key]));
  ShowIndicator(_indicator.Value(), true);
  _indicator.Changes().Subscribe(*this, [this](TimedIndicator type) { ShowIndicator(type, false); });
  Follow(records[key]);
  records.Replaced().Subscribe(*this, [this, key](const std::string& id, const TimedRecord&, const TimedRecord& now) {
    if (id == key) Follow(now);
  });
}

// Polls, since a timer for the end would be wrong after the device has slept or the clock was corrected.
void TimedBoardObject::Follow(const TimedRecord& record) {
  // An earlier poll has its own copy of the old record and would keep setting the indicator from
  // it.
  _waiting.Clear();
  _indicator.Set(IndicatorTypeOf(record));
  if (record.Kind != TimedRecord::Running) return;
  Interval(RealSeconds(1)).Subscribe(_waiting, [this, record] { _indicator.Set(IndicatorTypeOf(record)); });
}

void TimedBoardObject::ShowIndicator(TimedIndicator type, bool isImmediate) {
  constexpr float Time = 0.3f;
  const auto& chosen = type == TimedIndicator::Idle ? _idle : type == TimedIndicator::Ready ? _ready : _done;
  for (const Ref<GameObject>& indicator : {_done, _idle, _ready}) {
    if (!indicator) continue;
    Transform& transform = indicator->GetTransform();
    const bool isShown = indicator == chosen;
    // A hiding tween left running would switch the indicator off at its end, even if it is shown
    // again by then.
    KillTweens(transform);
    if (isImmediate) {
      // Hidden ones also go to scale 0, so that they grow from nothing when their turn comes.
      transform.SetLocalScale(isShown ? Vec2{1, 1} : Vec2{});
      indicator->SetActive(isShown);
    } else if (isShown) {
      indicator->SetActive(true);
      ScaleTo(transform, 1, Time).SetEase(Ease::OutBack).SetDelay(0.1f);
    } else if (indicator->IsActive()) {
      ScaleTo(transform, 0, Time).SetEase(Ease::InBack).OnComplete([indicator] { indicator->SetActive(false); });
    }
  }
}

}  // namespace board
