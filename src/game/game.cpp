/*
 * Starts the program in a named scene or directly in a named level. Either way StartProgram comes
 * first, because it sets up the contexts that hold the AreaContext. The level to show is then put
 * into that context, and only afterwards is the scene loaded, so that it finds its level there. An
 * unknown scene or level ends in a KeyMissingError.
 */
#include "game/game.h"

#include "app/saved/built_in_area_catalog.h"
#include "app/time/network_clock.h"
#include "engine/assets/assets.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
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
  // Find needs the names set above. Thrown things and the character do not collide with each
  // other.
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

constexpr const char *Maps = "levels/Production", *FirstLevels = "levels/Tutorial";

// An empty name loads the first level of the folder.
Task<bool> LoadLevelAsync(flow::AreaContext& areas, const char* folder, std::string name) {
  auto* const found = Assets::Find<app::BuiltInAreaCatalog>(folder);
  if (!found) co_return false;
  // Set before the search, so it stays changed even if no level matches; a later call for another
  // folder replaces it.
  areas.Loader = found;
  for (const app::AreaRecord& level : co_await found->ListAreas()) {
    if (!name.empty() && level.Name != name) continue;
    areas.PendingArea = co_await found->LoadArea(level.Id, true);
    co_return true;
  }
  co_return false;
}

// Prepares what a scene shows when the program starts in it.
Task<> PrepareAsync(flow::AreaContext& areas, std::string scene) {
  if (scene == "tutorial") {
    areas.Code = foundation::SceneId::Tutorial;
    co_await LoadLevelAsync(areas, FirstLevels, "");
  } else if (auto* const maps = Assets::Find<app::BuiltInAreaCatalog>(Maps); maps && scene == "map") {
    // Needs the catalog as an asset; without it the map scene is loaded with nothing prepared.
    co_await areas.LoadStartAreaAsync(*maps);
  } else if (scene == "map_editor") {
    // Uses the loader that the context already has, so one must be set by then.
    co_await areas.LoadStartAreaAsync(*areas.Loader);
  }
}

// The name is passed by value because a suspended coroutine can outlive the caller's string.
Task<> ShowSceneAsync(flow::AreaContext& areas, std::string scene) {
  try {
    co_await PrepareAsync(areas, scene);  // completes at once for the game's own files
  } catch (const Error&) {
    // An engine error in the preparation is only logged, and the scene is still loaded afterwards.
    Log::Exception(std::current_exception(), "preparing the scene " + scene);
  }
  LoadScene(scene);
}

Task<> ShowLevelAsync(flow::AreaContext& areas, std::string name) {
  // The second folder is searched only if the first has no such level, so a name found in both
  // means the one in levels/Production.
  if (co_await LoadLevelAsync(areas, Maps, name) || co_await LoadLevelAsync(areas, FirstLevels, name)) {
    LoadScene("level");
  }
}

}  // namespace

void Start(const std::string& scene) {
  StartProgram();
  // Checked here and not in the coroutine, so the exception goes straight to the caller. An empty
  // name is allowed and leads to the start scene.
  if (!scene.empty() && !Assets::SceneFiles().exists(scene)) {
    throw KeyMissingError("there is no scene \"" + scene + "\"");
  }
  Run(ShowSceneAsync(Contexts::Get().OfScene().Get<flow::AreaContext>(), scene.empty() ? "start" : scene));
}

void StartLevel(const std::string& name) {
  StartProgram();
  auto& areas = Contexts::Get().OfScene().Get<flow::AreaContext>();
  Run(ShowLevelAsync(areas, name));  // completes at once for the game's own levels
  // ShowLevelAsync reports nothing itself, so the pending area tells whether a level was found. A
  // coroutine still waiting at this point would look like a missing level.
  if (!areas.PendingArea) throw KeyMissingError("there is no level \"" + name + "\"");
}

}  // namespace game
