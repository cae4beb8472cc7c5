/*
 * Ties the loop's phases to seven schedulers: slots 0 to 2 tick in the fixed step, 3 to 5 in the
 * update and 6 in the late update. The static accessors reach the slots and the program's state
 * through GetSystem.
 */
#include "foundation/ticks/startup_services.h"

#include "engine/base/clock.h"
#include "engine/objects/scenes.h"
#include "engine/streams/loop.h"
#include "engine/streams/subject.h"

namespace foundation {

using namespace engine;

StartupServices::StartupServices() {
  // The callbacks keep this and an index into _slots; _owner, which holds their subscriptions, is
  // declared last and so destroyed before the slots.
  const auto tick = [this](int slot) { return [this, slot] { _slots[slot].Tick(); }; };
  // An exception ends a chain for this step only: its remaining slots miss one tick.
  Loop::FixedUpdated().Do(tick(0)).Do(tick(1)).Do(tick(2)).Retry().Subscribe(_owner, [] {});
  Loop::Updated().Do(tick(3)).Do(tick(4)).Do(tick(5)).Retry().Subscribe(_owner, [] {});
  Loop::LateUpdated().Do(tick(6)).Retry().Subscribe(_owner, [] {});
}

TickScheduler& StartupServices::Slot(int index) { return GetSystem<StartupServices>()._slots[index]; }
ThreeValueModel& StartupServices::AppState() { return GetSystem<StartupServices>()._appState; }

void StartupServices::OnSceneStarted() {
  Clock::SetTargetFrameRate(60);
  AppState().Phase.Set(AppPhase::Running);
  SceneId scene;
  // AnyCase lets a scene named "MAP" match SceneId::Map.
  TryParse(Scenes::Active().Name(), scene, AnyCase);
  AppState().ActiveScene.Set(scene);
}

REGISTER_SYSTEM(StartupServices, Services);

}  // namespace foundation
