// Measures loading and saving for a player who has opened everything, and compares pooled objects with newly created
// ones.
#include <benchmark/benchmark.h>

#include "app/pools/pool_runner.h"
#include "app/saved/encrypted_json_store.h"
#include "app/saved/progress_records.h"
#include "engine/assets/instantiate.h"
#include "engine/base/files.h"
#include "engine/graphics/sprite_renderer.h"
#include "engine/objects/scenes.h"
#include "engine/objects/stage.h"

namespace {

// Builds a large save and times writing and reading it, then times a frame's worth of effects
// taken from a pool against the same number copied and destroyed. Both file benchmarks go through
// the Save overload that takes a Saved, so a load reads what that overload wrote. Both object
// benchmarks start from MakePrefab and count items, so their rates can be compared.
app::ProgressData MakePlayer() {
  app::ProgressData player;
  player.OpenedCells.clear();
  for (int x = 0; x < 50; ++x) {
    for (int y = 0; y < 50; ++y) player.OpenedCells.push_back({x, y});
  }
  for (int i = 0; i < 34; ++i) {
    // Adding 10 keeps the ending at two digits: i from 0 to 33 gives endings 10 to 43, so the ids
    // all have 36 characters.
    const std::string id = "6f9619ff-8b86-d011-b42d-00c04fc964" + std::to_string(10 + i);
    player.Stats.push_back(app::StatRecord::CreateCompleted(id, i, true));
    player.Flags.push_back(app::FlagRecord::CreateSet(id));
    player.Timers.push_back(app::TimedRecord::Start(id, i));
  }
  return player;
}

// Members are built in this order and destroyed in reverse, so the folder exists before the store
// and outlasts it.
struct Saved {
  engine::TemporaryFolder folder;
  app::EncryptedJsonStore<app::ProgressData> store{"player.sav", "a pass phrase of some length"};
  app::ProgressData player = MakePlayer();
};

void Save(const Saved& saved) {
  engine::SavedState::Contents files;
  saved.store.Save(saved.player, files);
  engine::Files::WriteTogether(files);
}

void Save(benchmark::State& state) {
  const Saved saved;
  for (auto _ : state) Save(saved);
}
// Save is overloaded; the benchmark takes the one whose parameter is a State. Wall time counts
// here, because waiting for the disk uses no processor time.
BENCHMARK(Save)->Unit(benchmark::kMillisecond)->UseRealTime();

void Load(benchmark::State& state) {
  Saved saved;
  // Load needs a file to read, so one is written before the timing starts.
  Save(saved);
  for (auto _ : state) benchmark::DoNotOptimize(saved.store.Load());
}
BENCHMARK(Load)->Unit(benchmark::kMillisecond)->UseRealTime();

// Objects needed in a busy frame.
constexpr int Needed = 50;

// A small effect with two pictures.
app::PooledObject& MakePrefab() {
  const engine::HoldWaking hold;
  auto& effect = engine::GameObject::Create("effect").Add<app::PooledObject>();
  for (int i = 0; i < 2; ++i) {
    engine::GameObject::Create("picture", &effect.GetTransform()).Add<engine::SpriteRenderer>();
  }
  effect.GetObject().SetActive(false);
  engine::Scenes::SetAside(effect.GetObject());
  return effect;
}

void UsePooled(benchmark::State& state) {
  engine::Stage stage;
  app::PoolSettings settings;
  settings.Entries = {{MakePrefab(), Needed}};
  const auto pool = settings.GetRunner().GetPool<app::PooledObject>();
  std::vector<app::PooledObject*> used;
  for (auto _ : state) {
    for (int i = 0; i < Needed; ++i) used.push_back(&pool.Spawn());
    for (auto* const object : used) object->Despawn();
    used.clear();
  }
  state.SetItemsProcessed(state.iterations() * Needed);
}
BENCHMARK(UsePooled);

void UseNew(benchmark::State& state) {
  engine::Stage stage;
  const auto& prefab = MakePrefab();
  std::vector<app::PooledObject*> used;
  for (auto _ : state) {
    for (int i = 0; i < Needed; ++i) {
      used.push_back(&engine::Instantiate(prefab));
      used.back()->GetObject().SetActive(true);
    }
    for (auto* const object : used) object->GetObject().Destroy();
    used.clear();
    // Part of the price of a new object, so it is timed too. Without it, destroyed objects would
    // pile up from round to round.
    stage.Step(0.001f, false);  // frees them
  }
  state.SetItemsProcessed(state.iterations() * Needed);
}
BENCHMARK(UseNew);

}  // namespace
