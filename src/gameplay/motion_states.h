// Everything the character does by itself; see curve_motion.h.
#pragma once

#include "gameplay/air_momentum.h"
#include "gameplay/curve_motion.h"
#include "world/bodies/velocity_history.h"

namespace gameplay {

// Fixes the kind of a state at compile time. Two states may share one: UseObjectState reports Walk
// just as WalkState does, so the kind alone cannot tell them apart.
template <MotionKind kind>
class MotionOf : public CurveMotion {
 public:
  using CurveMotion::CurveMotion;
  MotionKind Kind() const final { return kind; }
};

// Adds no Enter or Tick of its own, so only what CurveMotion does by itself applies.
class StoppedState final : public MotionOf<MotionKind::Stopped> {
 public:
  using MotionOf::MotionOf;
};

// Something else controls it.
class InactiveState final : public MotionOf<MotionKind::Inactive> {
 public:
  using MotionOf::MotionOf;
  void Enter() override;
};

// Puts the character at its starting position, at rest, and hands over to IdleState.
class PlaceState final : public MotionOf<MotionKind::Place> {
 public:
  PlaceState(const CharacterParts& parts, engine::Vec2 position) : MotionOf(parts), _position(position) {}
  void Enter() override;

 private:
  engine::Vec2 _position;
};

class IdleState final : public MotionOf<MotionKind::Idle> {
 public:
  using MotionOf::MotionOf;
  void Enter() override;
  void Tick(float seconds) override;
};

class WalkState final : public MotionOf<MotionKind::Walk> {
 public:
  using MotionOf::MotionOf;
  void Enter() override;
  void Tick(float seconds) override;
};

// Walks to the place from which a zone is used, and uses the zone.
class UseObjectState final : public MotionOf<MotionKind::Walk> {
 public:
  UseObjectState(const CharacterParts& parts, engine::Ref<world::StateZone> zone) : MotionOf(parts), _zone(zone) {}
  void Enter() override;
  void Tick(float seconds) override;

 private:
  void Use();

  // Checked in every tick, since the zone can be gone before the character reaches it.
  engine::Ref<world::StateZone> _zone;
  // Seconds left to reach the stand; after that the zone is suspended for a while.
  float _timeLeft = 0.7f;
};

class JumpState final : public MotionOf<MotionKind::Jump> {
 public:
  // The direction held at take-off is where the momentum starts, so the input must be read when
  // the state is made.
  explicit JumpState(const CharacterParts& parts)
      : MotionOf(parts), _momentum(Input().GetSideways(), Settings().JumpHoldLimit, Settings().JumpTurnWindow) {}
  void Enter() override;
  void Tick(float seconds) override;

 private:
  AirMomentum _momentum;
  // Seconds since the jump, the position on the jump curve. No method resets it, so each jump
  // needs a new state object.
  float _elapsed = 0;
};

// Leaves the ground without the player's input.
class HopState final : public MotionOf<MotionKind::Hop> {
 public:
  HopState(const CharacterParts& parts, Direction direction) : MotionOf(parts), _direction(direction) {}
  void Enter() override;
  void Tick(float seconds) override;

 private:
  Direction _direction;  // left or right
};

class FallState final : public MotionOf<MotionKind::Fall> {
 public:
  // Shortly after walking off an edge, it can still jump.
  FallState(const CharacterParts& parts, bool canStillJump, float holdLimit)
      : MotionOf(parts),
        _canStillJump(canStillJump),
        _momentum(Input().GetSideways(), holdLimit, Settings().JumpTurnWindow) {}
  void Enter() override;
  void Tick(float seconds) override;

 private:
  void Land(float height);

  // The jump, hop, flight and dig states pass false here, since their falls do not begin by
  // walking off an edge.
  bool _canStillJump;
  AirMomentum _momentum;
  // Gives both the height of the fall and the sign that something holds the character up. It
  // starts empty, so the first tick cannot count as held.
  world::VelocityHistory _velocities{3};
  float _elapsed = 0;
};

// Strikes a block, then moves into its cell.
class DigState final : public MotionOf<MotionKind::Dig> {
 public:
  // The model is shared, which keeps it alive until Exit has finished it, while the collider is
  // only referred to and may go earlier. A chained dig follows another and skips the pause.
  DigState(const CharacterParts& parts, engine::Collider& block, std::shared_ptr<world::CellBlockModel> model,
           Direction direction, bool isChained)
      : MotionOf(parts), _block(block), _model(std::move(model)), _direction(direction), _isChained(isChained) {}
  void Enter() override;
  void Tick(float seconds) override;
  void Exit() override;

 private:
  // The phases run only forwards, from Approach through Hit to Travel; the next block needs a new
  // state.
  enum class Phase { Approach, Hit, Travel };

  void Approach(float seconds);
  void Strike();
  void Hit(float seconds);
  void Travel(float seconds);
  void Finish();
  bool IsGivenUp() const;

  engine::Ref<engine::Collider> _block;
  std::shared_ptr<world::CellBlockModel> _model;
  Direction _direction;
  bool _isChained;
  Phase _phase = Phase::Approach;
  // The first value is for Approach. Strike then sets the pause and Hit the travel time, which may
  // run below zero during the grace.
  float _timeLeft = 0.5f;  // of the phase
  // Set when the pause ends, not on entering, because leaning on the block or walking to the
  // column may have moved the body.
  engine::Vec2 _start;     // of the way through the block
};

class FlyState final : public MotionOf<MotionKind::Fly> {
 public:
  using MotionOf::MotionOf;
  void Enter() override;
  void Tick(float seconds) override;

 private:
  // The second vector is the running state of SmoothDamp, one part for each axis. It must last
  // from tick to tick, or the smoothing would start afresh each time.
  engine::Vec2 _velocity, _change;
};

// Beaten, it falls to the ground...
class SettleState final : public MotionOf<MotionKind::Settle> {
 public:
  using MotionOf::MotionOf;
  void Enter() override;
  void Tick(float seconds) override;

 private:
  // Limits the wait for the ground to come to rest, so that HaltedState is reached in any case.
  float _elapsed = 0;
};

// ...and lies there.
class HaltedState final : public MotionOf<MotionKind::Halted> {
 public:
  using MotionOf::MotionOf;
  void Enter() override;
  void Tick(float seconds) override;
};

}  // namespace gameplay
