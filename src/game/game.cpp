#include "game/game.h"

#include "app/saved/built_in_area_catalog.h"
#include "app/time/network_clock.h"
#include "engine/assets/assets.h"
#include "engine/base/errors.h"
#include "engine/context/contexts.h"
#include "flow/area_context.h"
#include "foundation/amounts/amount_kind_catalog.h"
#include "foundation/ticks/startup_services.h"
#include "game/app_installer.h"
#include "game/outside_panel/outside_panel.h"

namespace game {

using namespace engine;

namespace {

void StartProgram() {
  Layers::SetNames({"default", "character", "fallen", "thrown"});
  Layers::SetTouching(Layers::Find("thrown"), Layers::Find("character"), false);
  app::NetworkClock::Instance();
  foundation::AmountKindCatalog::ShowInTexts();
  Contexts::Get().StartProgram(&AppInstaller::Install);
  OutsidePanel::Open();
  Scenes::SetSource(Contexts::WithContainers(Assets::SceneFiles()));
}

void LoadScene(const std::string& scene) {
  Scenes::Load(scene, [](bool) { foundation::StartupServices::OnSceneStarted(); });
}

Task<> ShowLevelAsync(flow::AreaContext& areas, std::string name) {
  for (const char* const folder : {"areas/Production", "areas/Tutorial"}) {
    auto* const found = Assets::Find<app::BuiltInAreaCatalog>(folder);
    if (!found) continue;
    areas.Loader = found;
    for (const app::AreaRecord& level : co_await areas.Loader->ListAreas()) {
      if (level.Name != name) continue;
      areas.PendingArea = co_await areas.Loader->LoadArea(level.Id, true);
      LoadScene("level");
      co_return;
    }
  }
}

}  // namespace

void Start(const std::string& scene) {
  StartProgram();
  LoadScene(scene.empty() ? "start" : scene);
}

void StartLevel(const std::string& name) {
  StartProgram();
  auto& areas = Contexts::Get().OfScene().Get<flow::AreaContext>();
  Run(ShowLevelAsync(areas, name));  // the game's own levels are there at once
  if (!areas.PendingArea) throw KeyMissingError("there is no level \"" + name + "\"");
}

}  // namespace game
