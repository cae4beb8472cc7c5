// The global state of the program: its phase, the active scene, and the flow of that scene.
#pragma once

#include <memory>

#include "foundation/models/flow_model.h"

namespace foundation {

enum class AppPhase { Starting, Running };

class ThreeValueModel {
 public:
  // The flow of the last scene that had one, even while the next scene loads. Each scene's installer creates it:
  //
  //   container.Bind<FlowModel>().From([](ThreeValueModel& app) -> FlowModel& { return app.StartFlow(); }).NonLazy();
  engine::Property<std::shared_ptr<FlowModel>> Reference;
  engine::Property<AppPhase> Phase{AppPhase::Starting};
  engine::Property<SceneId> ActiveScene{SceneId::Loading};

  FlowModel& StartFlow() {
    const auto flow = std::make_shared<FlowModel>();
    Reference.Set(flow);
    return *flow;
  }
};

}  // namespace foundation
