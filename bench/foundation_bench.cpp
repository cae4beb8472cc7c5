// The cost of a frame's ticks. Budget: a tick allocates nothing, however many subscribers it has.
#include "allocations.h"
#include "engine/objects/stage.h"
#include "engine/streams/subject.h"
#include "foundation/ticks/startup_services.h"

namespace foundation {
namespace {

using namespace engine;

int sum = 0;

void TickSubscribers(benchmark::State& state) {
  Owner owner;
  TickScheduler slot;
  for (auto left = state.range(0); left > 0; --left) slot.SubscribeGuarded(owner, [] { ++sum; });
  Measure(state, [&] { slot.Tick(); });
}
BENCHMARK(TickSubscribers)->Arg(1)->Arg(1000);

// Each value is queued and delivered in the tick.
void TickQueuedValues(benchmark::State& state) {
  Owner owner;
  TickScheduler slot;
  Subject<float> pushes;
  pushes.ObserveOn(slot).Subscribe(owner, [] { ++sum; });
  Measure(state, [&] {
    for (auto left = state.range(0); left > 0; --left) pushes.Publish(1);
    slot.Tick();
  });
}
BENCHMARK(TickQueuedValues)->Arg(1000);

void FrameWithAllSlots(benchmark::State& state) {
  Stage stage;
  Owner owner;
  for (auto* slot : {&StartupServices::FixedTick1(), &StartupServices::UpdateTick1()}) {
    for (auto left = state.range(0); left > 0; --left) slot->SubscribeGuarded(owner, [] { ++sum; });
  }
  Measure(state, [&] { stage.Step(Stage::FixedStep); });
}
BENCHMARK(FrameWithAllSlots)->Arg(0)->Arg(1000);

}  // namespace
}  // namespace foundation
