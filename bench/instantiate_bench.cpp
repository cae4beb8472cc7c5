// The cost of copying a prefab of 20 objects with 40 components, and the memory still in use once the copies are gone.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include "engine/assets/component_type.h"
#include "engine/assets/instantiate.h"
#include "engine/objects/stage.h"

namespace engine {
namespace {

// Copies a tree of linked parts over and over to show what a copy costs in time and memory. Part
// has a reference, a number, a string and a list, so a copy has several kinds of field to handle.
// MakePattern builds the tree once per run; CopyAndDestroy then frees its copies in each round,
// while CopyOnly keeps them and divides the growth by their number.
class Part : public Component {
 public:
  static auto Fields() {
    return FieldList(Field("next", &Part::next), Field("weight", &Part::weight), Field("name", &Part::name),
                     Field("path", &Part::path));
  }
  Ref<Part> next;
  float weight = 1;
  std::string name = "a part with a name of some length";
  std::vector<Vec2> path{{0, 0}, {1, 0}};
};
REGISTER_COMPONENT(Part);

GameObject& MakePattern() {
  GameObject& root = GameObject::Create("machine");
  root.SetActive(false);
  Part* last = &root.Add<Part>();
  for (int i = 1; i < 20; ++i) {
    Part& part = GameObject::Create("part", &last->GetTransform()).Add<Part>();
    last->next = part;
    // Parts 4, 8, 12 and 16 stay leaves, so the tree is not a plain chain. Parts 4 and 5 both hang
    // under part 3, whose next first names 4 and then 5.
    if (i % 4) last = &part;
  }
  return root;
}

double UsedBytes() { return static_cast<double>(mallinfo2().uordblks); }

void CopyAndDestroy(benchmark::State& state) {
  Stage stage;
  const GameObject& pattern = MakePattern();
  const auto batch = state.range(0);
  const auto round = [&] {
    std::vector<GameObject*> copies;
    for (int i = 0; i < batch; ++i) {
      copies.push_back(&Instantiate(pattern));
      copies.back()->SetActive(true);
    }
    for (auto* copy : copies) copy->Destroy();
    // Frees the copies, so it has to come before memory is read again.
    stage.Step();
  };
  round();  // lets lists grow to their final size
  const double before = UsedBytes();
  for (auto _ : state) round();
  state.counters["bytesLeft"] = UsedBytes() - before;
  state.counters["copies"] = benchmark::Counter(static_cast<double>(state.iterations() * batch));
  state.counters["perSecond"] =
      benchmark::Counter(static_cast<double>(state.iterations() * batch), benchmark::Counter::kIsRate);
}
BENCHMARK(CopyAndDestroy)->Arg(1)->Arg(100)->Arg(10000)->Unit(benchmark::kMillisecond);

void CopyOnly(benchmark::State& state) {
  Stage stage;
  const GameObject& pattern = MakePattern();
  const double before = UsedBytes();
  for (auto _ : state) Instantiate(pattern);
  state.counters["bytesEach"] = (UsedBytes() - before) / static_cast<double>(state.iterations());
}
// The count is fixed because the copies stay in the stage and memory grows with each one.
BENCHMARK(CopyOnly)->Iterations(10000)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace engine
