// The character does one thing at a time: it stands, walks, jumps, falls, digs... Each of these is a CurveMotion, which
// decides what comes next. The machine switches between them in physics steps, and tells the body which one is running.
//
//   CurveMotionMachine machine({settings, transform, body, intent, input});
//   machine.Place({3, 4});
//   machine.Tick(step);
//
// motion_states.cpp has them all.
#pragma once

#include <memory>

#include "gameplay/character_input_source.h"
#include "gameplay/motion_settings.h"

namespace world {
class CellBlockModel;
}

namespace gameplay {

// What the motions work with.
struct CharacterParts {
  const MotionSettings& Settings;
  engine::Transform& Transform;
  CharacterBody& Body;
  CharacterIntent& Intent;
  CharacterInputSource& Input;
};

class CurveMotion {
 public:
  explicit CurveMotion(const CharacterParts& parts) : _parts(parts) {}
  CurveMotion(const CurveMotion&) = delete;
  virtual ~CurveMotion() = default;

  virtual MotionKind Kind() const = 0;
  virtual void Enter() {}
  virtual void Tick(float /*seconds*/) {}
  virtual void Exit() {}

  std::shared_ptr<CurveMotion> Next;  // takes over in the next step
  bool SkipsNextTick = false;         // its effect does not show before that

 protected:
  const MotionSettings& Settings() const { return _parts.Settings; }
  CharacterBody& Body() const { return _parts.Body; }
  CharacterIntent& Intent() const { return _parts.Intent; }
  CharacterInputSource& Input() const { return _parts.Input; }
  engine::Transform& GetTransform() const { return _parts.Transform; }
  engine::Vec2 Velocity() const { return Intent().Movement->RelativeVelocity.Value(); }

  template <class State, class... A>
  bool GoTo(A&&... arguments) {
    Next = std::make_shared<State>(_parts, std::forward<A>(arguments)...);
    return true;
  }

  // Along a driven axis the motion sets the body's speed; along a free one, physics does.
  void Take(world::AxisPair drivenAxes, int layer);
  void Face(Direction direction);  // left or right

  // Speeds up or slows down, to `speed` at most. Without a direction, the body comes to rest or keeps its momentum.
  void ApplyMove(Direction direction, float seconds, float speed, bool keepsMomentum = false);
  bool MoveToColumn(float x, float seconds);  // true on arrival

  void StandOrWalk();  // as the player wants

  // Each of these may choose the next motion; false if it did not.
  bool TryFall(float seconds);
  bool TryFly();
  bool TryUseFlagged();
  bool TryUse(foundation::ReactiveInitObject& command);
  bool TryJump();
  bool TryDigDown();
  bool TryDigSide(Direction direction);

 private:
  bool TryDig(engine::GameObject& block, world::CellBlockModel& model, Direction direction);

  const CharacterParts& _parts;
};

class CurveMotionMachine final : public engine::Owner {
 public:
  explicit CurveMotionMachine(const CharacterParts& parts);
  ~CurveMotionMachine() { End(); }

  void Place(engine::Vec2 position);  // and starts over there, unhurt
  void Stop();                        // for good
  void Tick(float seconds);

 private:
  using Motion = std::shared_ptr<CurveMotion>;

  void OnActiveChanged(bool isActive);
  void OnBlow();
  void Enter(Motion motion);

  CharacterParts _parts;
  Motion _pending, _current;
  bool _isRunning = false;
};

}  // namespace gameplay
