/*
 * Connects the screen of a level scene with the flow: the step is as ready as its screen, and
 * areas published while the scene is open go straight to the screen. The area that was pending on
 * entry is shown one frame after construction.
 */
#include "flow/steps/level_steps.h"

#include "engine/assets/component_type.h"
#include "engine/streams/waits.h"
#include "flow/area_context.h"
#include "flow/screen_signals.h"

namespace flow {

using namespace engine;

REGISTER_COMPONENT(ReadinessLinkStep);
REGISTER_COMPONENT(SignalRelayStep);

void LevelStep::Construct(AreaScreenSignals& screen, AreaContext& areas) {
  _screen = &screen;
  _areas = &areas;
  Model().StepsReady.Follow(UntilReset(), screen.IsReady);
  screen.ShowArea.Follow(UntilReset(), areas.AreaStream);
  Run(ShowPendingAsync());
}

Task<> LevelStep::ShowPendingAsync() {
  co_await Frames(1);  // by then, everything in the scene is constructed
  _screen->ShowArea.Execute(_areas->PendingArea);
}

void SignalRelayStep::Start() {
  // Code is read when Restart arrives, so a change made after Start still counts.
  Screen().Restart.Subscribe(*this, [this] { Model().RaiseSignal(Areas().Code); });
}

}  // namespace flow
