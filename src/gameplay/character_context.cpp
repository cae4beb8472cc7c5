/*
 * Turns the current motion kind into the playing flag and the visibility of the controls, and ends
 * a level by adding a disabled item, which takes the controls away until the items are cleared.
 */
#include "gameplay/character_context.h"

namespace gameplay {
namespace {

// Kinds during which the player can act.
bool IsRegularKind(MotionKind kind) {
  return kind < MotionKind::Place && kind != MotionKind::Leaving && kind != MotionKind::Arriving;
}

}  // namespace

CharacterContext::CharacterContext(foundation::ReactiveStateModel& controls) : Input(controls, Items) {
  Kind.Where([](MotionKind kind) { return kind == MotionKind::Stopped; }).Subscribe(*this, [this] {
    Playing.Set(false);
  });
  const auto canAct = engine::CombineLatest(Kind, Input.ControlsAllowed()).Select([](MotionKind kind, bool isAllowed) {
    return isAllowed && IsRegularKind(kind);
  });
  controls.Visible.Follow(*this, canAct);
}

void CharacterContext::ClearAction() {
  if (const auto body = Body.Value()) body->AnimationSet.Set(MotionKind::Inactive);
}

void CharacterContext::FinishLevel() {
  // Set before the item is added, because permission to control is worked out anew only when the
  // item count changes.
  _end.Enabled = false;
  if (!Items.Contains(&_end)) Items.Add(&_end);
  SignalCommand.Execute();
}

}  // namespace gameplay
