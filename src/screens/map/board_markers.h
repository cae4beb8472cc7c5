// Small signs above cells of the map: what a cell costs, how a level went, what a flag gives, how long something takes.
// BoardMarkerManager keeps one for each cell that the BoardChangeLog lists.
#pragma once

#include <map>

#include "app/saved/wallet.h"
#include "board/board_change_log.h"
#include "engine/animation/animator.h"
#include "engine/assets/instantiate.h"
#include "engine/tween/tween.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"

namespace ui {

// Each is a canvas in the world with a group to fade it.
class BoardMarker : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("group", &BoardMarker::_group)); }

  virtual void Hide();  // and destroys the marker

 protected:
  void ShowAt(engine::Vec2Int cell, float delay = 0);

 private:
  void Move(float alpha, float scale, engine::Ease ease, engine::Sequence& sequence);

  engine::Ref<engine::CanvasGroup> _group;
  engine::Ref<engine::Tween> _motion;
};

// What a cell costs; like all prices, red while the player has too little.
class AmountPopupMarker final : public BoardMarker {
 public:
  static auto Fields() {
    return engine::FieldList(BoardMarker::Fields(), engine::Field("text", &AmountPopupMarker::_text));
  }
  void Bind(const board::MarkedCellEntry& entry, const app::Wallet& wallet);

 private:
  engine::Ref<engine::Label> _text;
};

// For a level.
class FlagsMarker final : public BoardMarker {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(BoardMarker::Fields(), Field("open", &FlagsMarker::_offObject),
                             Field("done", &FlagsMarker::_onObject), Field("more", &FlagsMarker::_extraObject),
                             Field("pips", &FlagsMarker::_pips));
  }
  void Bind(const board::StatCellEntry& entry);

 private:
  engine::Ref<engine::GameObject> _offObject, _onObject;
  engine::Ref<engine::GameObject> _extraObject;        // there is still something to find
  std::vector<engine::Ref<engine::GameObject>> _pips;  // the stars
};

// For a flag: "3/5" is how much of its kind the player has, and the goal. Once the goal is reached, the marker pulses.
class GoalCounterMarker final : public BoardMarker {
 public:
  static auto Fields() {
    using engine::Field;
    using G = GoalCounterMarker;
    return engine::FieldList(BoardMarker::Fields(), Field("pulse", &G::_pulseTarget),
                             Field("inProgress", &G::_inProgressObject), Field("reached", &G::_reachedObject),
                             Field("text", &G::_text), Field("countColor", &G::_countColor),
                             Field("goalColor", &G::_goalColor));
  }
  void Bind(const board::FlagCellEntry& entry, const app::Wallet::Amount& progress);
  void Hide() override;

 private:
  void ShowCount(int count, int target);

  engine::Ref<engine::Transform> _pulseTarget;
  engine::Ref<engine::GameObject> _inProgressObject, _reachedObject;
  engine::Ref<engine::Label> _text;
  engine::Color _countColor, _goalColor;
  engine::Ref<engine::Tween> _pulse;
  engine::Scope _counting{*this};
};

class TimedMarker final : public BoardMarker {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(BoardMarker::Fields(), Field("waiting", &TimedMarker::_waitingObject),
                             Field("running", &TimedMarker::_runningObject),
                             Field("ready", &TimedMarker::_expiredObject), Field("animator", &TimedMarker::_animator),
                             Field("time", &TimedMarker::_timeText));
  }
  void Bind(const board::TimedCellEntry& entry);

 private:
  void ShowTimer(const board::TimedCellEntry& entry);
  void SetRunning(bool isRunning);

  engine::Ref<engine::GameObject> _waitingObject, _runningObject, _expiredObject;
  engine::Ref<engine::Animator> _animator;  // moves while it runs
  engine::Ref<engine::Label> _timeText;
};

// The markers in its prefab are templates; copies are placed next to them.
class BoardMarkerManager final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using B = BoardMarkerManager;
    return engine::FieldList(Field("price", &B::_amountTemplate), Field("level", &B::_flagsTemplate),
                             Field("flag", &B::_goalTemplate), Field("timed", &B::_timedTemplate));
  }

  void Construct(board::BoardChangeLog& log, app::Wallet& wallet);

 private:
  using Markers = std::map<engine::Vec2Int, engine::Ref<BoardMarker>>;

  template <class Entry, class Marker, class F>
  void Follow(const engine::ObservableList<Entry>& entries, Markers& markers, engine::Ref<Marker> pattern, F bind);
  static void Hide(Markers& markers, engine::Vec2Int cell);

  engine::Ref<AmountPopupMarker> _amountTemplate;
  engine::Ref<FlagsMarker> _flagsTemplate;
  engine::Ref<GoalCounterMarker> _goalTemplate;
  engine::Ref<TimedMarker> _timedTemplate;
  Markers _amounts, _levels, _goals, _timers;  // by their cells
};

}  // namespace ui
