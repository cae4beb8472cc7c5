/*
 * Holds what the motions share and the machine that runs them. A motion calls the Try helpers from
 * its tick; one that succeeds stores the following motion in Next, and the machine enters it at
 * the start of the next tick. Events from outside, such as blows, go into a pending motion
 * instead, which takes precedence over Next. Placing, stopping and losing control switch at once,
 * without waiting for a tick.
 */
#include "gameplay/curve_motion.h"

#include "gameplay/motion_states.h"
#include "world/placing/cell_block_model.h"

namespace gameplay {

using engine::GameObject;
using engine::Vec2;
using foundation::ZerrelExtensions;
using world::CellBlockModel;
using world::StateZone;

// --- Common to all motions

void CurveMotion::Take(world::AxisPair drivenAxes, int layer) {
  Body().Layer.Set(layer);
  Intent().Movement->IsKinematic.Set(false);
  Intent().Movement->DrivenAxes.Set(drivenAxes);
}

void CurveMotion::Face(Direction direction) {
  if (direction == Direction::Left || direction == Direction::Right) Body().Facing.Set(direction == Direction::Right);
}

// Sideways speed changes by at most 20 units per second each second: with steps of 0.02 seconds
// that is 0.4 per step, so a speed of 3 is reached from rest in eight steps. Down takes full speed
// at once and stops sideways movement; up leaves the target as it was.
void CurveMotion::ApplyMove(Direction direction, float seconds, float speed, bool keepsMomentum) {
  constexpr float Acceleration = 20;
  auto& target = Intent().Movement->TargetVelocity;
  if (direction == Direction::Down) return target.Set({0, -speed});
  if (direction == Direction::Up) return;

  // With a direction, it builds on the last target, so an obstacle that slows the body does not
  // lower it. Without one, it starts from the real speed.
  const float present = direction == Direction::None ? Velocity().x : target.Value().x;
  const float x = engine::Clamp(present, -speed, speed);
  const float wanted = direction == Direction::Left    ? -speed
                       : direction == Direction::Right ? speed
                       : keepsMomentum                 ? x
                                                       : 0;
  target.Set({engine::MoveTowards(x, wanted, Acceleration * seconds), 0});
}

bool CurveMotion::MoveToColumn(float x, float seconds) {
  const float distance = x - Intent().Position.Value().x;
  const float speed = Settings().WalkSpeed;
  // Arrival means being closer than one step of walking: at speed 3 and steps of 0.02 seconds,
  // closer than 0.06.
  const bool arrives = std::abs(distance) < speed * seconds;
  Intent().Movement->TargetVelocity.Set({arrives ? distance : engine::Sign(distance) * speed, Velocity().y});
  return arrives;
}

bool CurveMotion::TryFall(float seconds) {
  const float least = Settings().FallStartSpeed;
  // Speed alone is not enough: the body must also really have moved down. With a limit of -1 and
  // steps of 0.02 seconds, its displacement must be -0.02 or lower, so a body held up by something
  // the probe misses does not start to fall.
  if (Body().Contacts.Grounded.Value() || Velocity().y > least || Intent().Displacement.y > least * seconds) {
    return false;
  }
  return GoTo<FallState>(true, 0.f);
}

bool CurveMotion::TryFly() {
  return Body().FlightEnabled.Value() && Input().GetDirection() == Direction::Up && GoTo<FlyState>();
}

void CurveMotion::StandOrWalk() {
  if (Input().GetSideways() == Direction::None) {
    GoTo<IdleState>();
  } else {
    GoTo<WalkState>();
  }
}

// Automatic zones need no command from the player, so none is used up here.
bool CurveMotion::TryUseFlagged() {
  const auto zone =
      Body().Interaction->FindFirst([](const StateZone& z) { return z.IsAutomatic && z.Enabled.Value(); });
  return zone && GoTo<UseObjectState>(zone);
}

bool CurveMotion::TryUse(foundation::ReactiveInitObject& command) {
  const auto zone = Body().Interaction->FindFirst([](const StateZone& z) { return z.IsActive(); });
  if (!zone) return false;
  // Marked as carried out only once a zone is found; otherwise the command stays available for
  // something else.
  command.Increment();
  return GoTo<UseObjectState>(zone);
}

bool CurveMotion::TryJump() {
  auto* const command = Input().PendingJump();
  if (!command) return false;
  // Without this, the same jump could be found again in a later step and start another one.
  command->Increment();
  return GoTo<JumpState>();
}

bool CurveMotion::TryDigDown() {
  // Where it stands across two blocks, the one under its middle is dug.
  const auto below = Body().Contacts.Below.Value();
  const auto block = below ? ZerrelExtensions::ForwardGameObject<CellBlockModel>(*below) : nullptr;
  return block && TryDig(*below, *block, Direction::Down);
}

bool CurveMotion::TryDigSide(Direction direction) {
  const auto& contacts = Body().Contacts;
  const auto side = (direction == Direction::Right ? contacts.Right : contacts.Left).Value();
  const auto below = contacts.Below.Value();
  // Only from firm ground.
  if (!side || !below || side == below || !ZerrelExtensions::ForwardGameObject<CellBlockModel>(*below)) return false;
  const auto block = ZerrelExtensions::ForwardGameObject<CellBlockModel>(*side);
  return block && TryDig(*side, *block, direction);
}

// A block that cannot be struck now yields only a bump event, and the present motion goes on. The
// last argument tells the new state whether it continues earlier digging.
bool CurveMotion::TryDig(GameObject& block, CellBlockModel& model, Direction direction) {
  if (!model.Strike.CanExecute().Value()) {
    Body().Events.Publish(BumpEvent{direction});
    return false;
  }
  return GoTo<DigState>(block.Get<engine::Collider>(),
                        std::static_pointer_cast<CellBlockModel>(model.shared_from_this()), direction,
                        Kind() == MotionKind::Dig);
}

// --- CurveMotionMachine

CurveMotionMachine::CurveMotionMachine(const CharacterParts& parts) : _parts(parts) {
  parts.Body.Status->IsDepleted.Where([](bool isDepleted) { return isDepleted; }).Subscribe(*this, [this] {
    // Only noted here; the switch happens in the next tick, so that motions change in step with
    // physics.
    _pending = std::make_shared<SettleState>(_parts);
  });
  parts.Body.Status->ReactionFired.Subscribe(*this, [this] { OnBlow(); });
  parts.Input.Activity().Subscribe(*this, [this](bool isActive) { OnActiveChanged(isActive); });
}

void CurveMotionMachine::Place(Vec2 position) {
  _isRunning = true;
  // Must come before entering: freeing the input can report activity and so make another motion
  // pending, which Enter then discards in favour of placing.
  _parts.Input.Free();
  Enter(std::make_shared<PlaceState>(_parts, position));
}

void CurveMotionMachine::Stop() {
  // Ends the subscriptions first, so that no later event can set the machine running again.
  End();
  _isRunning = false;
  Enter(std::make_shared<StoppedState>(_parts));
}

void CurveMotionMachine::OnActiveChanged(bool isActive) {
  _isRunning = isActive;
  if (!isActive) {
    // Entered directly, because ticks do nothing while the machine is not running.
    Enter(std::make_shared<InactiveState>(_parts));
  } else if (_parts.Body.Status->IsDepleted.Value()) {  // beaten while something else controlled it, or shortly before
    _pending = std::make_shared<SettleState>(_parts);
  } else {
    _pending = std::make_shared<IdleState>(_parts);
  }
}

// A blow that the character survives makes it turn round and hop away, unless it is digging or flying.
void CurveMotionMachine::OnBlow() {
  const MotionKind kind = _parts.Body.State.Value();
  // Depends on the order of MotionKind: moving a kind into or out of this range changes which
  // motions a blow can interrupt.
  const bool isOnFoot = kind >= MotionKind::Idle && kind <= MotionKind::Fall;
  // A blow that depletes the character must not replace the pending settling with a hop.
  if (!_isRunning || !isOnFoot || _parts.Body.Status->IsDepleted.Value()) return;
  _pending = std::make_shared<HopState>(_parts, _parts.Body.Facing.Value() ? Direction::Left : Direction::Right);
}

void CurveMotionMachine::Enter(Motion motion) {
  if (_current) _current->Exit();
  // Cleared before the new motion is entered, so that a request made while entering survives.
  _pending = nullptr;
  _current = std::move(motion);
  const Motion entered = _current;  // entering it may already start another one
  entered->Enter();
  // If entering started another motion, that one has already reported its kind, and the outer one
  // must not overwrite it.
  if (entered == _current) _parts.Body.State.Set(entered->Kind());
}

void CurveMotionMachine::Tick(float seconds) {
  if (!_isRunning) return;
  // A new motion normally ticks in the same step in which it is entered.
  if (auto next = _pending ? _pending : _current ? _current->Next : nullptr) Enter(std::move(next));
  const Motion motion = _current;
  // The flag is reset as it is read, so just one tick is left out. The local pointer keeps the
  // motion alive even if its tick causes a switch.
  if (motion && !std::exchange(motion->SkipsNextTick, false)) motion->Tick(seconds);
}

}  // namespace gameplay
