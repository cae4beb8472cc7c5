// The cost of streams and tasks, in units of a call through std::function (the first benchmark). Budget: delivering a
// property's change to one subscriber costs at most 5 of them; publishing and a steady frame allocate nothing.
#include <functional>

#include "allocations.h"
#include "engine/base/clock.h"
#include "engine/streams/loop.h"
#include "engine/streams/property.h"
#include "engine/streams/subject.h"
#include "engine/streams/timer.h"
#include "engine/streams/waits.h"

namespace engine {
namespace {

void Frame() {
  Clock::BeginFrame(0.016);
  Loop::RunWorkerResults();
  Loop::Updated().Publish();
  Loop::RunTimers();
  Loop::LateUpdated().Publish();
  Loop::RunEndOfFrame();
}

int sum = 0;

void CallFunction(benchmark::State& state) {
  std::function<void(int)> function = [&state](int n) { sum += n + static_cast<int>(state.max_iterations); };
  int n = 0;
  Measure(state, [&] {
    benchmark::DoNotOptimize(function);
    function(++n);
  });
}
BENCHMARK(CallFunction);

void SetProperty(benchmark::State& state) {
  Owner owner;
  Property<int> property;
  for (auto left = state.range(0); left > 0; --left) property.Subscribe(owner, [](int n) { sum += n; });
  int n = 0;
  Measure(state, [&] { property.Set(++n); });
}
BENCHMARK(SetProperty)->Arg(1)->Arg(10);

void PublishThroughSelectAndWhere(benchmark::State& state) {
  Owner owner;
  Subject<int> subject;
  subject.Select([](int n) { return n + 1; }).Where([](int n) { return n != 0; }).Subscribe(owner, [](int n) {
    sum += n;
  });
  int n = 0;
  Measure(state, [&] { subject.Publish(++n); });
}
BENCHMARK(PublishThroughSelectAndWhere);

void SubscribeAndEnd(benchmark::State& state) {
  Owner owner;
  const Subject<int> subject;
  Measure(state, [&] {
    subject.Subscribe(owner, [](int n) { sum += n; });
    owner.Clear();
  });
}
BENCHMARK(SubscribeAndEnd);

Task<int> Nothing(Owner&) { co_return 1; }

void AwaitATask(benchmark::State& state) {
  Owner owner;
  const auto work = [](Owner& owner) -> Task<> { sum += co_await Nothing(owner); };
  Measure(state, [&] { Run(work(owner)); });
}
BENCHMARK(AwaitATask);

// 100 tasks that await every frame, 100 timers that fire every tenth frame, and 100 throttled streams with new values.
void SteadyFrame(benchmark::State& state) {
  Clock::Freeze();
  Owner owner;
  Subject<int> news;
  const auto walk = [](Owner&) -> Task<> {
    for (;;) {
      co_await Frames(1);
      ++sum;
    }
  };
  for (int i = 0; i < 100; ++i) {
    Run(walk(owner));
    Interval(0.16f).Subscribe(owner, [](int n) { sum += n; });
    news.Throttle(0.1f).Subscribe(owner, [](int n) { sum += n; });
  }
  Frame();
  Measure(state, [&] {
    news.Publish(1);
    Frame();
  });
}
BENCHMARK(SteadyFrame);

}  // namespace
}  // namespace engine
