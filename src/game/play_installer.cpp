/*
 * Adds what playing a level needs to the bindings of LevelInstaller, which come first. The result
 * holder and the window model wait until something asks for them. The others are NonLazy and are
 * created with the scene.
 */
#include "game/play_installer.h"

#include "app/saved/progress_service.h"
#include "engine/assets/component_type.h"
#include "flow/area_context.h"
#include "flow/requests/haptic_requests.h"
#include "flow/screen_signals.h"
#include "flow/steps/level_progression.h"
#include "foundation/amounts/amount_defaults.h"
#include "gameplay/level/charge_spawner.h"
#include "gameplay/level/haptic_reactions.h"
#include "gameplay/level/level_result_controller.h"
#include "gameplay/level/level_start.h"
#include "gameplay/level/result_actions.h"

namespace game {

// Lets scene data add this installer by its class name.
REGISTER_COMPONENT(SceneInstallerB);

void SceneInstallerB::Install(engine::Container& container) {
  LevelInstaller::Install(container);
  container.Bind<gameplay::LevelResultHolder>();
  container.Bind<flow::ResultWindowModel>();
  container.Bind<gameplay::LevelStart>().NonLazy();
  container.Bind<gameplay::LevelResultController>().NonLazy();
  container.Bind<gameplay::ResultActions>().NonLazy();
  container.Bind<gameplay::HapticReactions>().NonLazy();
  container.Bind<gameplay::ChargeSpawner>().NonLazy();
}

}  // namespace game
