// What everybody may know about the running program: the flow of its present scene, and which scene that is.
#pragma once

#include <memory>

#include "foundation/models/flow_model.h"

namespace foundation {

enum class AppPhase { Starting, Running };

class ThreeValueModel {
 public:
  // Holds the model of the last scene that had one, also while the next scene loads. Whoever builds a scene makes it:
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
