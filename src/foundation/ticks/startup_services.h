// The seven points of a frame at which components do their work, and the global state of the program. They exist as
// soon as there is a Stage, before any object; docs/frame-and-ticks.md says which one to use.
//
//   StartupServices::FixedTick1().SubscribeGuarded(*this, [this] { _velocity.Set(Measure()); });
//   StartupServices::FixedTick3().SubscribeGuarded(*this, [this] { Drive(); });     // after all of slots 1 and 2
#pragma once

#include <array>

#include "engine/objects/system.h"
#include "foundation/models/three_value_model.h"
#include "foundation/ticks/tick_scheduler.h"

namespace foundation {

class StartupServices final : public engine::System {
 public:
  StartupServices();

  // In each fixed step, before physics moves the bodies.
  static TickScheduler& FixedTick1() { return Slot(0); }
  static TickScheduler& FixedTick2() { return Slot(1); }
  static TickScheduler& FixedTick3() { return Slot(2); }
  // Once a frame, after the components' own updates.
  static TickScheduler& UpdateTick1() { return Slot(3); }
  static TickScheduler& UpdateTick2() { return Slot(4); }
  static TickScheduler& UpdateTick3() { return Slot(5); }
  // Once a frame, after tweens and late updates.
  static TickScheduler& LateUpdateTick() { return Slot(6); }

  static ThreeValueModel& AppState();

  // Called when the first scene has loaded.
  static void OnSceneStarted();

 private:
  static TickScheduler& Slot(int index);

  ThreeValueModel _appState;
  std::array<TickScheduler, 7> _slots;
  engine::Owner _owner;
};

}  // namespace foundation
