#include "game/play_installer.h"

#include <fmt/format.h>

#include <algorithm>
#include <sstream>

#include "app/saved/progress_service.h"
#include "engine/assets/component_type.h"
#include "engine/input/input_script.h"
#include "engine/objects/scenes.h"
#include "flow/area_context.h"
#include "flow/requests/haptic_requests.h"
#include "flow/steps/level_progression.h"
#include "flow/screen_signals.h"
#include "foundation/amounts/amount_defaults.h"
#include "gameplay/level/charge_spawner.h"
#include "gameplay/level/haptic_reactions.h"
#include "gameplay/level/level_result_controller.h"
#include "gameplay/level/level_start.h"
#include "gameplay/level/result_actions.h"

namespace game {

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

// For scripts: `reach 12` waits until the character has come to that column.
static bool HasReached(const std::string& column) {
  const auto* character = engine::Contexts::Get().OfScene().Find<gameplay::CharacterContext>();
  return character && std::abs(character->Position.Value().x - std::stof(column)) < 0.15f;
}
// `near platform 7.5 4.4` waits until something of that name has come to that place: a lift, a beetle, a shot.
static bool IsNear(const std::string& arguments) {
  std::istringstream in(arguments);
  std::string name;
  engine::Vec2 place;
  if (!(in >> name >> place.x >> place.y)) throw engine::FormatError("near " + arguments + ": NAME X Y expected");
  return std::ranges::any_of(engine::Scenes::FindAll<engine::Transform>(), [&](const engine::Transform* thing) {
    return thing->Name() == name && (thing->Position().XY() - place).Length() < 0.2f;
  });
}
// `boost 0` gives the player one more charge of that kind, and uses one.
static bool UseBoost(const std::string& kind) {
  auto& boosts = engine::Contexts::Get().OfScene().Get<gameplay::ChargeSpawner>();
  auto& state = boosts.GetState(static_cast<std::uint8_t>(std::stoi(kind)));
  state.Set(state.Value().EnsureLevel().Refresh());
  if (const auto boost = boosts.Spawn(state.Value().Kind)) boost->Start();
  return true;
}
static std::string WhereTheCharacterIs() {
  const auto* character = engine::Contexts::Get().OfScene().Find<gameplay::CharacterContext>();
  if (!character) return "";
  const engine::Vec2 place = character->Position.Value();
  return fmt::format("the character at {:.1f} {:.1f}", place.x, place.y);
}
static const bool areActionsKnown =
    (engine::InputScript::AddAction("reach", &HasReached), engine::InputScript::AddAction("near", &IsNear),
     engine::InputScript::AddAction("boost", &UseBoost), engine::InputScript::AddReport(&WhereTheCharacterIs), true);

}  // namespace game
