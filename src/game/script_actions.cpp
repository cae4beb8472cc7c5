// What the game's scripts can do besides tapping and pressing keys (engine/input/input_script.h).
#include <fmt/format.h>

#include <algorithm>
#include <sstream>

#include "board/grid_board.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/context/contexts.h"
#include "engine/input/input_script.h"
#include "engine/objects/scenes.h"
#include "engine/ui/canvas.h"
#include "foundation/cells/grid_coords.h"
#include "gameplay/character_context.h"
#include "gameplay/level/charge_spawner.h"
#include "ui/gestures/camera_rig.h"

namespace game {

using namespace engine;

namespace {

// `reach 12` waits until the character is in that column and can be steered.
bool HasReached(const std::string& column) {
  const auto* character = Contexts::Get().OfScene().Find<gameplay::CharacterContext>();
  return character && character->Kind.Value() < gameplay::MotionKind::Leaving &&
         std::abs(character->Position.Value().x - std::stof(column)) < 0.15f;
}
// `jump` presses the space bar for a moment, `jump 0.5` for longer.
bool Jump(const std::string& seconds) {
  static double since = -1;
  const auto post = [](InputEvent::Kind kind) {
    Input::Get().Post({kind, static_cast<std::int64_t>(Key::Space), {}, 1, {}});
  };
  if (since < 0) {
    since = Clock::RealTime();
    post(InputEvent::Kind::KeyDown);
  }
  if (Clock::RealTime() - since < (seconds.empty() ? 0.1 : std::stod(seconds)) - 0.001) return false;
  since = -1;
  post(InputEvent::Kind::KeyUp);
  return true;
}
// `near platform 7.5 4.4` waits until something with that name is at that place: a lift, a beetle, a shot.
bool IsNear(const std::string& arguments) {
  std::istringstream in(arguments);
  std::string name;
  Vec2 place;
  if (!(in >> name >> place.x >> place.y)) throw FormatError("near " + arguments + ": NAME X Y expected");
  return std::ranges::any_of(Scenes::FindAll<Transform>(), [&](const Transform* thing) {
    return thing->Name() == name && (thing->Position().XY() - place).Length() < 0.2f;
  });
}
// `where cart` logs where things with that name are, to write a `near` or to see what became of them.
bool SayWhere(const std::string& name) {
  for (const auto* thing : Scenes::FindAll<Transform>()) {
    const Vec2 place = thing->Position().XY();
    if (thing->Name() == name) Log::Message("{} at {:.2f} {:.2f}", name, place.x, place.y);
  }
  return true;
}
// `boost 0` gives the player one more charge of that kind, and uses one.
bool UseBoost(const std::string& kind) {
  auto& boosts = Contexts::Get().OfScene().Get<gameplay::ChargeSpawner>();
  auto& state = boosts.GetState(static_cast<std::uint8_t>(std::stoi(kind)));
  state.Set(state.Value().EnsureLevel().Refresh());
  if (const auto boost = boosts.Spawn(state.Value().Kind)) boost->Start();
  return true;
}
std::string WhereTheCharacterIs() {
  const auto* character = Contexts::Get().OfScene().Find<gameplay::CharacterContext>();
  if (!character) return "";
  const Vec2 place = character->Position.Value();
  return fmt::format("the character at {:.1f} {:.1f}", place.x, place.y);
}
// `cell 3 1` taps that cell of the map, once nothing moves there.
bool TapCell(const std::string& arguments) {
  Vec2Int cell;
  std::istringstream(arguments) >> cell.x >> cell.y;
  const auto boards = Scenes::FindAll<board::GridBoard>();
  if (boards.empty() || !boards.front()->IsAtRest()) return false;
  const auto& cameras = Contexts::Get().Program().Get<ui::CameraRig>();
  const Vec2 place = cameras.WorldToScreen(foundation::GridCoords::ToIsoWorld(cell).XY());
  static Vec2 last;
  static double since = 0;  // the previous one needs a moment to take effect
  if (std::exchange(last, place) != place) since = Clock::RealTime();
  if (Clock::RealTime() - since < 0.1 || !HitsAt(place).empty()) return false;
  Input::Get().Post({InputEvent::Kind::TouchDown, -1, place, 1, {}});
  Input::Get().Post({InputEvent::Kind::TouchUp, -1, place, 1, {}});
  return true;
}

const bool areKnown = (InputScript::AddAction("reach", &HasReached), InputScript::AddAction("jump", &Jump),
                       InputScript::AddAction("near", &IsNear), InputScript::AddAction("boost", &UseBoost),
                       InputScript::AddAction("where", &SayWhere), InputScript::AddAction("cell", &TapCell),
                       InputScript::AddReport(&WhereTheCharacterIs), true);

}  // namespace

}  // namespace game
