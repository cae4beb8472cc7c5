/*
 * Fills a scene's container with the services its screens share: flow and signals, cameras,
 * windows and shutters. Some bindings wrap objects that the scene already has, others are built by
 * a function when first needed, and the NonLazy ones are created at once.
 */
#include "game/scene_installers.h"

#include "engine/assets/component_type.h"
#include "flow/requests/area_list_view.h"
#include "flow/requests/prompt_queue.h"
#include "flow/requests/selection_holder.h"
#include "flow/screen_signals.h"
#include "flow/shutters/window_factory.h"
#include "foundation/models/rect_model.h"
#include "foundation/models/three_value_model.h"
#include "ui/gestures/camera_rig.h"
#include "world/placing/entity_spawner.h"

namespace game {

using namespace engine;

// Registered so that scene data can name them. SceneInstallerBase is not, since scenes use a class
// derived from it.
REGISTER_COMPONENT(FlowInstaller);
REGISTER_COMPONENT(CameraInstaller);
REGISTER_COMPONENT(UiInstaller);
REGISTER_COMPONENT(ShutterInstaller);

void SceneInstallerBase::Install(Container& container) {
  container.Bind<foundation::RectModel>();
  container.Bind<world::EntitySpawner>();
}

// All but the first are created only on request.
void FlowInstaller::Install(Container& container) {
  // NonLazy starts the flow even if nothing in the scene asks for the model.
  container.Bind<foundation::FlowModel>()
      .From([](foundation::ThreeValueModel& app) -> foundation::FlowModel& { return app.StartFlow(); })
      .NonLazy();
  container.Bind<flow::CutsceneSignals>();
  container.Bind<flow::AreaSetupSignals>();
  container.Bind<flow::AreaScreenSignals>();
  container.Bind<flow::AreaSelection>();
  container.Bind<flow::AreaListCommands>();
  container.Bind<flow::AreaListView>();
  container.Bind<flow::StatusHolder>();
  container.Bind<flow::SelectionHolder>();
  container.Bind<flow::PromptQueue>();
}

void CameraInstaller::Install(Container& container) {
  container.Bind<Camera>().Named("World").From(*_world);
  if (_ui) container.Bind<Camera>().Named("UI").From(*_ui);
  auto& rig = container.Get<ui::CameraRig>();
  rig.WorldCamera.Set(_world);
  // Set even when there is no such camera: the rig outlives the scene and would otherwise keep the
  // camera of an earlier one.
  rig.OverlayCamera.Set(_ui);
  rig.InterfaceRoot.Set(_interface);
}

void UiInstaller::Install(Container& container) {
  container.Bind<ui::WindowModel>();
  // The function may run after Install has returned, so it holds its own copy of the names.
  container.Bind<ui::PreloadedWindows>().OnlyFor<ui::WindowManager>().From(
      [views = _windows]() { return std::make_unique<ui::PreloadedWindows>(views); });
  container.Bind<ui::WindowManager>().From(*_manager);
}

void ShutterInstaller::Install(Container& container) {
  const auto bind = [&](const char* identifier, const std::string& name, int layer) {
    if (name.empty()) return;
    // Both shutters have the same type, so users must ask for them by identifier. The function
    // captures copies, as it runs later.
    container.Bind<flow::AnimatedWindow>()
        .Named(identifier)
        .From([name, layer, isClosed = _startsClosed && layer == 0](flow::WindowFactory& f) -> flow::AnimatedWindow& {
          auto& shutter = f.Create(name, layer);
          if (isClosed) Run(shutter.ShowAsync(true));
          return shutter;
        })
        .NonLazy();
  };
  // Layer 0 is also what makes `_startsClosed` apply to this shutter and not to the other.
  bind("CrossScene", _crossScene, 0);
  bind("InScene", _inScene, 1);
}

}  // namespace game
