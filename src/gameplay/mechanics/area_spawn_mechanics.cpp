/*
 * Hands the dispatcher an action for the character when it uses an area: a gesture, a walk or a
 * thought. The base class declares the shared parameters and calls DeclareSpawnParams, where each
 * subclass keeps pointers to its own parameter values. These are read only in Spawn, so an action
 * uses the values of that moment. The flag "holds" reaches Spawn as keepDisabled.
 */
#include "gameplay/mechanics/area_spawn_mechanics.h"

#include "engine/assets/component_type.h"
#include "foundation/cells/grid_coords.h"
#include "gameplay/mechanics/press_area_object.h"
#include "world/mechanics/param_ranges.h"

namespace gameplay {

using world::UpdateDispatcher;

REGISTER_COMPONENT(KindSpawnMechanic);
REGISTER_COMPONENT(OffsetSpawnMechanic);
REGISTER_COMPONENT(TimedEffectMechanic);

namespace {

// Keeps None out of the values that editors offer, since a place that does nothing has no use.
template <class E>
bool IsSomething(E value) {
  return value != E::None;
}

}  // namespace

void AreaSpawnMechanic::OnInitialized() {
  DeclareArea("area", OwnCell, Zone());
  _spawnFlag = &DeclareFlag("holds");
  DeclarePriority();
  // Must come before BindZone: from then on a use can call Spawn, which reads the pointers set
  // here.
  DeclareSpawnParams();
  BindZone();
}

void KindSpawnMechanic::DeclareSpawnParams() { _kind = &DeclareKind("gesture", Gesture::Shrug, &IsSomething<Gesture>); }

void KindSpawnMechanic::Spawn(UpdateDispatcher& dispatcher, bool keepDisabled) {
  dispatcher.Run(world::TimerParams{.State = _kind->Value(), .Duration = 2, .KeepDisabled = keepDisabled});
}

void OffsetSpawnMechanic::DeclareSpawnParams() {
  _offset = &DeclarePoint("target", {1, 0});
  _amount = &AddParamDefinition<foundation::FloatParamDefinition>("speed", "1", world::FloatRange(0.1f, 1)).Value;
  _kind = &DeclareKind("walk", LedWalk::Walk, &IsSomething<LedWalk>);
}

void OffsetSpawnMechanic::Spawn(UpdateDispatcher& dispatcher, bool keepDisabled) {
  constexpr float Slowest = 0.1f;  // with less it would never arrive
  // The level may have shrunk, and outside it the character would fall forever.
  const engine::Vec2 target = WorldPosition().Value().XY() + _offset->Value();
  dispatcher.Run(world::MoveParams{.Target = foundation::GridCoords::ClampPosition(target, _level->Size.Value()),
                                   .Speed = std::max(_amount->Value(), Slowest),
                                   .Value = _kind->Value(),
                                   .KeepDisabled = keepDisabled});
}

void TimedEffectMechanic::DeclareSpawnParams() {
  _duration = &AddParamDefinition<foundation::FloatParamDefinition>("duration", "0", world::FloatRange(0, 3)).Value;
  _kind = &DeclareKind("thought", Thought::Question, &IsSomething<Thought>);
}

void TimedEffectMechanic::Spawn(UpdateDispatcher& dispatcher, bool keepDisabled) {
  const float duration = _duration->Value();
  dispatcher.Run(
      world::CallbackParams{.KeepDisabled = keepDisabled,
                            .RegisterWithOwner = duration > 0,
                            .OnStart =
                                [character = _character, thought = _kind->Value()](world::WorldObjectLogic&) {
                                  // The body is looked up when the action starts, not when it is
                                  // created. Without one, no thought appears, but the action still
                                  // runs to its end.
                                  if (const auto body = character->Body.Value()) body->Hints.ShowFor(thought);
                                },
                            .OnEnd =
                                [duration](world::WorldObjectLogic& logic) {
                                  // With a duration of 1.5, a call after 1 second leaves the
                                  // action running. With 0, the first call already ends it.
                                  if (logic.ElapsedTime() >= duration) logic.Dispose();
                                }});
}

}  // namespace gameplay
