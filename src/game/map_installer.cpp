/*
 * Binds a map's board, its signals and what depends on them, then connects the movement: parallax
 * layers follow the position of the camera view, and the scene's own camera, if it has one,
 * follows the focus of the board.
 */
#include "game/map_installer.h"

#include "engine/assets/component_type.h"
#include "flow/area_context.h"
#include "foundation/views/parallax_offset.h"
#include "gameplay/level/charge_spawner.h"
#include "screens/map/board_object_signals.h"
#include "ui/gestures/camera_rig.h"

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

  // Needs a CameraRig in the container by now.
  const auto viewPoints =
      container.Get<ui::CameraRig>().View().Select([](const ui::CameraView& v) { return v.position; });
  for (auto* layer : _board->GetObject().FindAllInChildren<foundation::ParallaxOffset>(true)) layer->Bind(viewPoints);
  if (!_camera) return;
  _camera->Bind(signals.Focus);
  // The subscription belongs to the camera that the handler uses, not to this installer.
  signals.Built.Subscribe(*_camera, [camera = _camera] { camera->Refresh(); });
}

}  // namespace game
