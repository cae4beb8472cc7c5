/*
 * Counts a behaviour's time and winds it down: Unregister releases the character early, Dispose
 * ends everything, once.
 */
#include "world/deeds/world_object_logic.h"

#include <algorithm>

namespace world {

void WorldObjectLogic::Tick(float scaled, float unscaled) {
  _elapsed += scaled;
  _elapsedUnscaled += unscaled;
  OnTick(scaled, unscaled);
}

void WorldObjectLogic::Dispose() {
  if (std::exchange(_isDisposed, true)) return;
  OnDispose();
  Tags.clear();
  End();
  // Comes last, since the dispatcher drops its reference here, which may destroy this object.
  _completed.Publish();
}

void WorldObjectLogic::Register() { _context->Items.Add(this); }

void WorldObjectLogic::Unregister() {
  if (!_context->Items.Remove(this)) return;
  _context->ClearAction();
  if (const auto tag = std::ranges::find(Tags, 0); tag != Tags.end()) Tags.erase(tag);
}

}  // namespace world
