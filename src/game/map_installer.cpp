#include "game/map_installer.h"

#include <sstream>

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/input/input_script.h"
#include "engine/objects/scenes.h"
#include "engine/ui/canvas.h"
#include "foundation/cells/grid_coords.h"
#include "foundation/views/parallax_offset.h"
#include "gameplay/level/charge_spawner.h"
#include "ui/gestures/camera_rig.h"
#include "ui/screens/board_object_signals.h"

namespace game {

REGISTER_COMPONENT(SceneInstallerD);

void SceneInstallerD::Install(engine::Container& container) {
  SceneInstallerBase::Install(container);
  board::BoardSignals& signals = _board->Signals();
  container.Bind<board::GridBoard>().From(*_board);
  container.Bind<board::BoardSignals>().From(signals);
  container.Bind<board::BoardChangeLog>();
  container.Bind<ui::BoardObjectSignals>();
  container.Bind<gameplay::ChargeSpawner>().NonLazy();  // boosts recharge here, too

  const auto viewPoints =
      container.Get<ui::CameraRig>().View().Select([](const ui::CameraView& v) { return v.position; });
  for (auto* layer : _board->GetObject().FindAllInChildren<foundation::ParallaxOffset>(true)) layer->Bind(viewPoints);
  if (!_camera) return;
  _camera->Bind(signals.Focus);
  signals.Built.Subscribe(*_camera, [camera = _camera] { camera->Refresh(); });
}

// For scripts: `cell 3 1` taps that cell of the map, once nothing moves there.
static bool TapCell(const std::string& arguments) {
  engine::Vec2Int cell;
  std::istringstream(arguments) >> cell.x >> cell.y;
  const auto boards = engine::Scenes::FindAll<board::GridBoard>();
  if (boards.empty() || !boards.front()->IsAtRest()) return false;
  const auto& cameras = engine::Contexts::Get().Program().Get<ui::CameraRig>();
  const engine::Vec2 place = cameras.WorldToScreen(foundation::GridCoords::ToIsoWorld(cell).XY());
  static engine::Vec2 last;
  static double since = 0;  // the one before needs a moment to do what it does
  if (std::exchange(last, place) != place) since = engine::Clock::RealTime();
  if (engine::Clock::RealTime() - since < 0.1 || !engine::HitsAt(place).empty()) return false;
  engine::Input::Get().Post({engine::InputEvent::Kind::TouchDown, -1, place, 1, {}});
  engine::Input::Get().Post({engine::InputEvent::Kind::TouchUp, -1, place, 1, {}});
  return true;
}
static const bool isCellKnown = (engine::InputScript::AddAction("cell", &TapCell), true);

}  // namespace game
