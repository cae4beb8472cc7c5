/*
 * Ties a step to its flow model: a reset request ends whatever UntilReset owns.
 */
#include "flow/steps/flow_step.h"

namespace flow {

void FlowStep::Construct(foundation::FlowModel& model, ui::WindowModel& windows) {
  _model = &model;
  model.ResetRequests.Subscribe(*this, [this] { _untilReset.Clear(); });
  // Only true passes the filter, so windows that turn unready later don't take this readiness
  // back.
  model.ExternalReady.Follow(*this, windows.IsReady.Where([](bool isReady) { return isReady; }));
}

}  // namespace flow
