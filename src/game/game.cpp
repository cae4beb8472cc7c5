#include "game/game.h"

#include "app/network_clock.h"
#include "engine/assets/assets.h"
#include "engine/context/contexts.h"
#include "foundation/amount_kind_catalog.h"
#include "foundation/startup_services.h"
#include "game/app_installer.h"
#include "game/outside_panel/outside_panel.h"

namespace game {

using namespace engine;

void Start(const std::string& scene) {
  Layers::SetNames({"default", "character", "fallen", "thrown"});
  Layers::SetTouching(Layers::Find("thrown"), Layers::Find("character"), false);
  app::NetworkClock::Instance();
  foundation::AmountKindCatalog::ShowInTexts();
  Contexts::Get().StartProgram(&InstallApp);
  OutsidePanel::Open();
  Scenes::SetSource(Contexts::WithContainers(Assets::SceneFiles()));
  Scenes::Load(scene.empty() ? "start" : scene, [](bool) { foundation::StartupServices::OnSceneStarted(); });
}

}  // namespace game
