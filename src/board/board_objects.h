// What stands on the map. Three kinds keep progress: a level to play, a flag that pays once, and something that takes
// its time. Until it is done, such an object blocks its cell and keeps the cells around it from being opened.
//
//   {"name": "chest", "TimedBoardObject": {"idle": "#closed", "ready": "#shining", "done": "#open"}, ...}
//
// Each takes a parameter that links it: "level" and "timer" hold a key, "amount" what the flag pays.
#pragma once

#include "app/saved/progress_model.h"
#include "board/board_change_log.h"
#include "engine/objects/game_object.h"
#include "world/placing/world_entity.h"

namespace board {

// By itself, furniture.
class BoardObjectBase : public world::WorldEntity {
 public:
  static auto Fields() {
    return engine::FieldList(WorldEntity::Fields(), engine::Field("touchSize", &BoardObjectBase::_touchSize));
  }

  // A tap there means this object, though the ground behind it belongs to other cells.
  bool IsTouchedAt(engine::Vec2 point) const;

  // --- For objects with progress.

  virtual bool HasProgress() const { return false; }
  virtual bool IsDone(app::ProgressModel& /*progress*/) const { return false; }
  // The player sees it for the first time, or again.
  virtual void OnRevealed(app::ProgressModel& /*progress*/) const {}
  virtual void Report(engine::Vec2Int /*cell*/, app::ProgressModel& /*progress*/, BoardChangeLog& /*log*/) const {}

 protected:
  void OnInitialized() override;  // those who override it call it first
  engine::Vec3 ToWorldPosition(engine::Vec2 position) const override;

 private:
  engine::Vec2 _touchSize;  // above its foot, in units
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

  // From now on it shows how far its record has come. There must be one.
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
