#include "game/map_installer.h"

#include "engine/assets/component_type.h"
#include "engine/physics/outline.h"
#include "foundation/cells/grid_coords.h"
#include "foundation/views/parallax_offset.h"
#include "gameplay/level/charge_spawner.h"
#include "ui/gestures/camera_rig.h"
#include "ui/screens/board_object_signals.h"

namespace game {

REGISTER_COMPONENT(SceneInstallerD);

// The part of the world that the cells take up which have come to light.
static engine::Rect FindShown(const board::BoardSignals& board) {
  std::vector<engine::Vec2> places;
  for (const auto& tile : board.Tiles) {
    if (tile->CellState.Value() == foundation::CellState::Hidden) continue;
    places.push_back(foundation::GridCoords::ToIsoWorld(tile->CellPosition.Value()).XY());
  }
  return engine::Outline::Around(std::move(places)).Bounds();
}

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
  _camera->Bind(signals.Focus, [&signals] { return FindShown(signals); });
  signals.Built.Subscribe(*_camera, [camera = _camera] { camera->Refresh(); });
}

}  // namespace game
