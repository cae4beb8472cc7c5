/*
 * Moves the character, one state at a time: Enter chooses the driven axes and the layer, Tick
 * reads the input and contacts, sets the target velocity and picks the next state with GoTo. A
 * change does not end the method that asks for it, so code after GoTo still runs; where it must
 * not, a return follows. Walking, jumping, falling and digging lead back to IdleState or
 * WalkState, while a beaten character goes from SettleState to HaltedState and stays there.
 */
#include "gameplay/motion_states.h"

#include "engine/base/log.h"
#include "world/placing/cell_block_model.h"

namespace gameplay {

using engine::Vec2;
using world::AxisPair;

namespace {

constexpr AxisPair AlongX{.X = true, .Y = false}, Both{true, true}, Free{};

}  // namespace

void InactiveState::Enter() { Intent().Movement->TargetVelocity.Set({}); }

// Does all its work on entering and goes straight on to IdleState, so it needs no Tick.
void PlaceState::Enter() {
  Body().Status->ResetRequests.Publish();
  GetTransform().SetPosition(_position);
  Intent().Movement->TargetVelocity.Set({});
  Intent().Push->Command.Execute({});  // it was falling while the level was built
  GoTo<IdleState>();
}

// --- On the ground

void IdleState::Enter() { Take(AlongX, Settings().MoveLayer); }

void IdleState::Tick(float seconds) {
  // The order is the priority: a flagged zone comes before falling, flying and jumping, and the
  // first that succeeds ends the tick.
  if (TryUseFlagged() || TryFall(seconds) || TryFly() || TryJump()) return;
  if (auto* const tap = Input().Pending<foundation::TapCommand>()) {
    if (TryUse(*tap)) return;
    Body().Events.Publish(GestureEventA());
    // A tap that used nothing is counted as handled here, or the next tick would find it pending
    // and publish the gesture again.
    tap->Increment();
  }
  ApplyMove(Direction::None, seconds, Settings().WalkSpeed);
  if (Input().GetSideways() != Direction::None) {
    GoTo<WalkState>();
  } else if (Input().GetDirection() == Direction::Down) {
    TryDigDown();
  }
}

void WalkState::Enter() { Take(AlongX, Settings().MoveLayer); }

void WalkState::Tick(float seconds) {
  if (TryUseFlagged() || TryFall(seconds) || TryFly() || TryJump()) return;
  const Direction side = Input().GetSideways();
  ApplyMove(side, seconds, Settings().WalkSpeed);
  if (side != Direction::None) {
    Face(side);
    // Walking against a block is what starts digging sideways; there is no separate command for
    // it.
    TryDigSide(side);
  } else if (Input().GetDirection() != Direction::Down || !TryDigDown()) {
    // Skipped when digging down has begun, since going idle would replace the state just chosen.
    GoTo<IdleState>();
  }
}

void UseObjectState::Enter() { Take(AlongX, Settings().MoveLayer); }

void UseObjectState::Tick(float seconds) {
  // The zone can vanish or be disabled while the character is still on its way.
  if (!_zone || !_zone->Enabled.Value()) {
    GoTo<IdleState>();
    return;
  }
  if (!_zone->Stand) return Use();
  const float x = _zone->Stand->Position().x;
  Body().Facing.Set(x > Intent().Position.Value().x);
  if (MoveToColumn(x, seconds)) return Use();

  _timeLeft -= seconds;
  if (_timeLeft > 0) return;
  constexpr float Rest = 10;  // seconds before it tries an unreachable zone again
  // Without this rest, IdleState could pick the same zone again at once and the character would
  // never get away from it.
  Body().Interaction->Suspend(*_zone, Rest);
  GoTo<IdleState>();
}

void UseObjectState::Use() {
  if (_zone->TurnsVisitor) Body().Facing.Set(_zone->FacesRight);
  // Goes idle before the command runs, so that a motion started by the command is not replaced by
  // IdleState.
  GoTo<IdleState>();
  _zone->Command.Execute();
}

// --- In the air

// A jump that is slower than this is over, even if something holds the character up: it then lands.
static constexpr float Rising = 0.1f;

void JumpState::Enter() {
  Take(AlongX, Settings().MoveLayer);
  // Keeps the sideways speed of the run-up, times the start of the curve. With the default
  // settings a walk at 1.5 gives {1.5, 4.8}.
  const Vec2 velocity{Velocity().x * Settings().JumpCurve.At(0), Settings().JumpSpeed};
  Intent().Movement->TargetVelocity.Set(velocity);
  Intent().Push->Command.Execute(velocity);  // the vertical axis is not driven
  // The first tick could otherwise still read the speed from before the push, find it below Rising
  // and end the jump at once.
  SkipsNextTick = true;
}

void JumpState::Tick(float seconds) {
  _elapsed += seconds;
  Body().Interaction->UseInPassing();
  const Direction side = Input().GetSideways();
  _momentum.Update(side, seconds);
  ApplyMove(side, seconds, Settings().WalkSpeed * Settings().JumpCurve.At(_elapsed), _momentum.IsValid());
  Face(side);
  // What is left of the time for setting a direction goes along into the fall.
  if (Velocity().y <= Rising) GoTo<FallState>(false, _momentum.Remaining());
  // Comes after the change to FallState, so that a character already on the ground stands or walks
  // instead of falling.
  if (Body().Contacts.Grounded.Value()) StandOrWalk();
}

void HopState::Enter() {
  // No axis is driven, so the push alone decides the path and the player cannot steer until the
  // fall begins. With the default settings a hop to the left is pushed by {-2, 4}.
  Take(Free, Settings().MoveLayer);
  Face(_direction);
  const float side = _direction == Direction::Right ? 1 : -1;
  Intent().Push->Command.Execute({side * Settings().HopSideSpeed, Settings().HopSpeed});
  SkipsNextTick = true;
}

void HopState::Tick(float) {
  if (Velocity().y > Rising) return;
  GoTo<FallState>(false, 0.f);
  if (Body().Contacts.Grounded.Value()) StandOrWalk();
}

void FallState::Enter() { Take(AlongX, Settings().MoveLayer); }

void FallState::Tick(float seconds) {
  _elapsed += seconds;
  Body().Interaction->UseInPassing();
  // Records this tick's speed as well, so it must run before the history is asked for its count
  // and maximum below.
  const float height = _velocities.PushAndFallHeight(Velocity()) / Settings().Gravity;
  const Direction side = Input().GetSideways();
  _momentum.Update(side, seconds);
  Face(side);
  TryFly();
  if (_canStillJump && _elapsed < Settings().CoyoteTime) TryJump();
  ApplyMove(side, seconds, Settings().WalkSpeed, _momentum.IsValid());

  // An edge can hold it, too. After a flight nothing does, although it still rises: ever more slowly.
  const bool isHeld =
      Velocity().y > Settings().LandingSpeed && _velocities.Count() > 1 && Velocity().y >= _velocities.MaxY();
  // With the default landing speed of -0.02, speeds of -0.5, -0.3 and -0.01 count as held. Rising
  // at 0.5, 0.3 and 0.1 does not, as 0.1 is below the greatest of them.
  if (Body().Contacts.Grounded.Value() || isHeld) Land(height);
}

void FallState::Land(float height) {
  // The next state is chosen before the landing is announced, so that a listener or the hit can
  // still put another state in its place.
  StandOrWalk();
  Body().Events.Publish(LandingEvent{height});
  Body().Status->Hits.Execute({world::HitKind::Impact, height});
}

void FlyState::Enter() {
  Take(Both, Settings().MoveLayer);
  // Starts from the present speed, so that the smoothing leads on from a jump or fall without a
  // jerk.
  _velocity = Velocity();
}

void FlyState::Tick(float seconds) {
  Body().Interaction->UseInPassing();
  // The press that keeps it in the air must not make it jump when it lands.
  auto* const jump = Input().PendingJump();
  if (jump && !Body().Contacts.Grounded.Value()) jump->Increment();
  const auto control = Body().FlightControl.Value();
  // Consume comes before the check of the direction, so the tick in which the player lets go is
  // still used up.
  if (!control || !control->Consume(seconds) || Input().GetDirection() == Direction::None) {
    GoTo<FallState>(false, 0.f);
    return;
  }

  const auto& flight = control->GetSettings();
  const Vec2 stick = Input().GetOffset();
  if (std::abs(stick.x) > 0.1f) Face(stick.x > 0 ? Direction::Right : Direction::Left);
  // The sideways curve is read by the size of the deflection and the sign is put back: -0.5 gives
  // minus SpeedX.At(0.5). The vertical curve takes the signed value itself.
  const float x = engine::Sign(stick.x) * flight.SpeedX.At(std::abs(stick.x));
  const float y = flight.SpeedY.At(stick.y);
  _velocity.x = engine::SmoothDamp(_velocity.x, x, _change.x, flight.Smoothing, seconds);
  // Only the target is kept from being negative; a character that was sinking slows down smoothly
  // first.
  _velocity.y = engine::SmoothDamp(_velocity.y, flight.NeverSinks ? engine::Max(0.f, y) : y, _change.y,
                                   flight.Smoothing, seconds);
  Intent().Movement->TargetVelocity.Set(_velocity);
}

// --- In the ground

void DigState::Enter() {
  Take(Both, Settings().MoveLayer);
  if (_direction == Direction::Down) {
    constexpr float Near = 0.1f;  // no need to turn round for that
    const float way = static_cast<float>(_model->GetCell().x) - Intent().Position.Value().x;
    if (std::abs(way) > Near) Body().Facing.Set(way > 0);
    Body().DigAxis.Set(0);
  } else {
    Face(_direction);
  }
}

// A phase that ends calls the next one in the same tick, so no frame is lost between them.
void DigState::Tick(float seconds) {
  switch (_phase) {
    case Phase::Approach:
      return Approach(seconds);
    case Phase::Hit:
      return Hit(seconds);
    case Phase::Travel:
      return Travel(seconds);
  }
}

void DigState::Approach(float seconds) {
  // Sideways, the block is struck at once. Downwards, the character must first stand over the
  // column; if it runs out of time, it finishes without having struck.
  if (_direction != Direction::Down || MoveToColumn(static_cast<float>(_model->GetCell().x), seconds)) {
    Strike();
    return Hit(seconds);
  }
  _timeLeft -= seconds;
  if (_timeLeft <= 0) Finish();
}

void DigState::Strike() {
  Body().DigAxis.Set(_direction == Direction::Down ? 2 : 1);
  _phase = Phase::Hit;
  const ActionTiming& timing = *Settings().Digging;
  // A chained dig has no pause, so Hit goes on to Travel in the same tick. With the default timing
  // a first dig waits 0.25 seconds and then takes 1 / 0.85, about 1.18.
  _timeLeft = _isChained ? 0 : timing.Pause;
  _model->Strike.Execute({_direction, _timeLeft, timing.Duration()});
}

void DigState::Hit(float seconds) {
  constexpr float Leaning = 0.05f;
  if (_timeLeft > 0) {
    // Digging can be given up only during the pause, and only if the model agrees; otherwise the
    // strike goes on.
    if (IsGivenUp() && _model->Finish.Execute()) {
      GoTo<IdleState>();
      return;
    }
    ApplyMove(_direction, seconds, Leaning);
    _timeLeft -= seconds;
    return;
  }
  // Lets the body pass into the cell of the block. Exit must undo this, however the state ends.
  if (_block) Intent().IgnoreCollisions(*_block, true);
  _phase = Phase::Travel;
  _timeLeft = Settings().Digging->Duration();
  _start = Intent().Position.Value();
  Travel(seconds);
}

bool DigState::IsGivenUp() const {
  const Direction now = Input().GetDirection();
  // Only letting go or pressing the opposite side counts. A dig to the right goes on while up or
  // down is held, and a dig downwards ends only by letting go.
  return now == Direction::None || (now == Direction::Right && _direction == Direction::Left) ||
         (now == Direction::Left && _direction == Direction::Right);
}

void DigState::Travel(float seconds) {
  constexpr float Grace = 0.2f;  // extra time for a body that is held up
  const float way = (Intent().Position.Value() - _start).Length();
  // Rate cells a second for 1 / Rate seconds make one cell. When the time is up, 0.98 of a cell is
  // enough; a body that got less far has until the grace has passed, so it cannot stay stuck here.
  if (_timeLeft <= 0 && (way >= 0.98f || _timeLeft <= -Grace)) return Finish();
  ApplyMove(_direction, seconds, Settings().Digging->Rate);
  _timeLeft -= seconds;
}

void DigState::Finish() {
  auto& target = Intent().Movement->TargetVelocity;
  if (!Body().Contacts.Below.Value()) {
    // Gives it a slight downward speed and keeps the sideways one, as there is no ground below the
    // cleared cell.
    target.Set({target.Value().x, Settings().FallStartSpeed});
    GoTo<FallState>(false, 0.f);
    return;
  }
  if (TryUseFlagged() || TryJump()) return;
  const Direction side = Input().GetSideways();
  if (side == Direction::None) {
    GoTo<IdleState>();
    return;
  }
  Face(side);
  // Holding a side digs on into the next block, or walks if there is none to dig.
  if (!TryDigSide(side)) GoTo<WalkState>();
}

void DigState::Exit() {
  if (_block) Intent().IgnoreCollisions(*_block, false);
  // Runs on leaving in any phase, so the model is told to finish even if the dig was broken off.
  _model->Finish.Execute();
}

// --- Beaten

void SettleState::Enter() {
  Take(Free, Settings().DownLayer);
  Intent().Movement->TargetVelocity.Set({0, Velocity().y});
  SkipsNextTick = true;
  Body().Events.Publish(SettleEvent());
}

void SettleState::Tick(float seconds) {
  constexpr float MaxSeconds = 3;  // in case the ground never comes to rest, such as a rolling boulder
  _elapsed += seconds;
  const bool isHeld = Body().Contacts.Below.Value() || Body().Contacts.Grounded.Value();  // also by an edge
  // Contact alone is not enough: it must also have nearly stopped, or a body that touches
  // something while still falling would halt too early.
  if ((isHeld && std::abs(Velocity().y) <= 0.05f) || _elapsed > MaxSeconds) GoTo<HaltedState>();
}

void HaltedState::Enter() {
  engine::Log::Warning("the character was beaten");
  Take(Both, Settings().DownLayer);
  Intent().Movement->TargetVelocity.Set({});
  Body().Events.Publish(HaltEvent());
}

// Entering stops both axes; from the first tick on only the sideways one is driven, so the body
// can still sink if the ground under it goes away.
void HaltedState::Tick(float) { Intent().Movement->DrivenAxes.Set(AlongX); }

}  // namespace gameplay
