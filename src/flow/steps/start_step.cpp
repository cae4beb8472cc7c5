/*
 * Reports itself ready at once, then raises the signal for the loading scene.
 */
#include "flow/steps/start_step.h"

#include "engine/assets/component_type.h"

namespace flow {

REGISTER_COMPONENT(StartStep);

void StartStep::Start() {
  Model().StepsReady.Set(true);
  Model().RaiseSignal(foundation::SceneId::Loading);
}

}  // namespace flow
