// The objects on the map. Three kinds keep progress: a level to play, a flag that pays once, and a timed object, such
// as a chest. Until it is done, such an object blocks its cell and keeps the cells around it closed.
//
//   {"name": "chest", "TimedBoardObject": {"idle": "#closed", "ready": "#shining", "done": "#open"}, ...}
//
// Each has one parameter: "level" and "timer" hold a key, "amount" is what the flag pays.
#pragma once

#include "app/saved/progress_model.h"
#include "board/board_change_log.h"
#include "engine/objects/game_object.h"
#include "world/placing/world_entity.h"

namespace board {

// Used directly for furniture.
class BoardObjectBase : public world::WorldEntity {
 public:
  static auto Fields() {
    return engine::FieldList(WorldEntity::Fields(), engine::Field("touchSize", &BoardObjectBase::_touchSize));
  }

  // Whether a tap at this point hits the object, even where it covers other cells.
  bool IsTouchedAt(engine::Vec2 point) const;

  // --- For objects with progress.

  virtual bool HasProgress() const { return false; }
  virtual bool IsDone(app::ProgressModel& /*progress*/) const { return false; }
  // Called when the player sees the object, for the first time or again.
  virtual void OnRevealed(app::ProgressModel& /*progress*/) const {}
  virtual void Report(engine::Vec2Int /*cell*/, app::ProgressModel& /*progress*/, BoardChangeLog& /*log*/) const {}

 protected:
  void OnInitialized() override;  // overrides call it first
  engine::Vec3 ToWorldPosition(engine::Vec2 position) const override;

 private:
  engine::Vec2 _touchSize;  // from its foot up, in units
};

class StatBoardObject final : public BoardObjectBase {
 public:
  static auto Fields() { return BoardObjectBase::Fields(); }
  static constexpr const char* KeyParam = "level";

  std::string GetStatKey() const { return _key->Text.Value().value_or(""); }  // the id of its level

  bool HasProgress() const override { return true; }
  bool IsDone(app::ProgressModel& progress) const override;
  void OnRevealed(app::ProgressModel& progress) const override;
  void Report(engine::Vec2Int cell, app::ProgressModel& progress, BoardChangeLog& log) const override;

 protected:
  void OnInitialized() override;

 private:
  foundation::TextParamDefinition* _key = nullptr;
};

class FlagBoardObject final : public BoardObjectBase {
 public:
  static auto Fields() { return BoardObjectBase::Fields(); }

  int GetAmount() const { return _amount->Value.Value(); }

  bool HasProgress() const override { return true; }
  bool IsDone(app::ProgressModel& progress) const override;
  void Report(engine::Vec2Int cell, app::ProgressModel& progress, BoardChangeLog& log) const override;

 protected:
  void OnInitialized() override;

 private:
  foundation::IntParamDefinition* _amount = nullptr;
};

enum class TimedIndicator : int { Idle = 1, Ready = 2, Done = 3 };

class TimedBoardObject final : public BoardObjectBase {
 public:
  static auto Fields() {
    using engine::Field;
    using T = TimedBoardObject;
    return engine::FieldList(BoardObjectBase::Fields(), Field("idle", &T::_idle), Field("ready", &T::_ready),
                             Field("done", &T::_done));
  }
  static constexpr const char* KeyParam = "timer";

  std::string GetTimedKey() const { return _key->Text.Value().value_or(""); }  // of the map's TimedContent
  static TimedIndicator IndicatorTypeOf(const app::TimedRecord& record);

  // Shows the state of its record from now on. The record must exist.
  void BindRecords(const engine::ObservableMap<std::string, app::TimedRecord>& records);

  bool HasProgress() const override { return true; }
  bool IsDone(app::ProgressModel& progress) const override;
  void Report(engine::Vec2Int cell, app::ProgressModel& progress, BoardChangeLog& log) const override;

 protected:
  void OnInitialized() override;

 private:
  void Follow(const app::TimedRecord& record);
  void ShowIndicator(TimedIndicator type, bool isImmediate);

  engine::Ref<engine::GameObject> _idle, _ready, _done;
  foundation::TextParamDefinition* _key = nullptr;
  engine::Property<TimedIndicator> _indicator{TimedIndicator::Idle};
  engine::Scope _waiting{*this};
};

}  // namespace board
