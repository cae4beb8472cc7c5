/*
 * Tests how pooled objects are handed out, taken back, created ahead of need and given up when
 * their runner ends. Each test fills a PoolSettings with prefabs made by the fixture, and the
 * first GetRunner(), often called through Count(), creates the runner and its pools. The stage
 * then plays frames, in which the runner fills the pools and destroyed objects really disappear.
 * Time is frozen, and creating a Spark advances it by a chosen cost, so the limits on filling can
 * be tested exactly.
 */
#include "app/pools/pool_runner.h"

#include <gmock/gmock.h>

#include "engine/assets/assets.h"
#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/objects/stage.h"
#include "engine/streams/subject.h"

namespace app {
namespace {

using engine::Clock;
using engine::GameObject;
using engine::TimeSpan;

class Spark : public PooledObject {
 public:
  // Makes the creation of a Spark take time on the frozen clock, so that it counts towards the
  // runner's budget.
  void Awake() override { Clock::Advance(TimeSpan::FromMilliseconds(costMs)); }
  void OnSpawned() override { ++uses; }

  int uses = 0;
  // Static, because the cost must be known before the pool creates an object. The fixture resets
  // it for each test.
  static inline double costMs = 0;
};
class Label : public PooledObject {};

struct Pools : testing::Test {
  Pools() {
    Clock::Freeze();
    Spark::costMs = 0;
  }
  ~Pools() override { Clock::Unfreeze(); }

  // The order matters: the object is inactive while T is added, and becomes active again only
  // after it has been set aside from the scene.
  template <class T>
  static T& Prefab() {
    GameObject& object = GameObject::Create("prefab");
    object.SetActive(false);
    engine::Scenes::SetAside(object);
    T& item = object.Add<T>();
    object.SetActive(true);
    return item;
  }
  // Counts the children of the runner, idle or in use. Objects spawned under another parent are
  // not included. The first call creates the runner.
  int Count() const { return settings.GetRunner().GetTransform().ChildCount(); }

  engine::Stage stage;
  // Mutable because GetRunner() may create the runner and so is not const, while Count() is.
  mutable PoolSettings settings;
};

TEST_F(Pools, ReuseTheLastObjectReturnedAndCreateMoreWhenEmpty) {
  settings.Entries = {{Prefab<Spark>(), 2}};
  const GenericPool<Spark> sparks = settings.GetRunner().GetPool<Spark>();
  Spark& first = sparks.Spawn();
  Spark& second = sparks.Spawn(false);
  EXPECT_TRUE(first.GetObject().IsActive());
  EXPECT_FALSE(second.GetObject().IsActive());
  EXPECT_EQ(Count(), 2);

  Spark& third = sparks.SpawnUnder(first.GetTransform());
  EXPECT_EQ(third.GetTransform().Parent(), &first.GetTransform());
  first.Despawn();
  second.Despawn();
  // If the second call put the object into the pool again, both of the next two spawns would
  // return it.
  second.Despawn();  // changes nothing
  EXPECT_EQ(&sparks.Spawn(), &second);
  EXPECT_EQ(&sparks.Spawn(), &first);
  EXPECT_EQ(first.uses, 2);
}

TEST_F(Pools, SubscriptionsOfOneUseEndWithIt) {
  settings.Entries = {{Prefab<Spark>(), 1}};
  Spark* const spark = settings.GetRunner().Spawn<Spark>();
  engine::Subject<engine::Unit> wind;
  int felt = 0;
  wind.Subscribe(spark->WhileSpawned(), [&] { ++felt; });
  wind.Publish();
  spark->Despawn();
  wind.Publish();
  // The same object comes back, so the silence of the next Publish() shows that the subscription
  // ended with the use, not with the object.
  ASSERT_EQ(settings.GetRunner().Spawn<Spark>(), spark);
  wind.Publish();
  EXPECT_EQ(felt, 1);
  wind.Subscribe(spark->WhileSpawned(), [&] { ++felt; });
  wind.Publish();
  EXPECT_EQ(felt, 2);
}

// Takes two objects in each frame, and returns all of them once there are more than ten.
struct PoolSample : engine::Component {
  void Update() override {
    if (_taken.size() > 10) {
      // The list is emptied before its objects are returned, so the loop runs over a separate one.
      for (const auto& item : std::exchange(_taken, {})) item->Despawn();
    }
    for (PooledObject* item :
         {static_cast<PooledObject*>(&sparks.Spawn()), static_cast<PooledObject*>(&labels.Spawn())}) {
      _taken.emplace_back(item);
    }
  }

  GenericPool<Spark> sparks;
  GenericPool<Label> labels;
  std::vector<engine::Ref<PooledObject>> _taken;
};

TEST_F(Pools, ReuseFewObjectsForever) {
  const engine::LogCapture log;
  settings.CreatePool(Prefab<Spark>().GetObject());
  settings.CreatePool(Prefab<Label>().GetObject());
  EXPECT_THROW(settings.CreatePool(Prefab<Label>().GetObject()), engine::ArgumentError);
  EXPECT_THROW(settings.CreatePool(GameObject::Create("stone")), engine::ArgumentError);
  auto& sample = GameObject::Create("sample").Add<PoolSample>();
  sample.sparks = settings.GetRunner().GetPool<Spark>();
  sample.labels = settings.GetRunner().GetPool<Label>();
  sample.sparks.SetWarnings(true);
  stage.Steps(100);
  // The sixth frame starts with 10 objects, which is not more than ten, and ends with 12. The
  // seventh returns these and takes two of them again. So 100 frames need only six objects of each
  // class.
  EXPECT_EQ(Count(), 12);
  EXPECT_THAT(log.Texts(), testing::IsEmpty());

  // Of the next three calls, only the first Despawn() has an effect: the object is still in use at
  // Remove(), and already idle at the second Despawn().
  Spark& spark = sample.sparks.Spawn();
  spark.Remove();
  spark.Despawn();
  spark.Despawn();
  EXPECT_EQ(log.Count(engine::LogLevel::Warning), 2);
}

// Idle objects stay under their last parent, unless the settings say otherwise.
TEST_F(Pools, SkipObjectsDestroyedWhileIdle) {
  settings.Entries = {{Prefab<Spark>(), 0}};
  const GenericPool<Spark> sparks = settings.GetRunner().GetPool<Spark>();
  GameObject& tree = GameObject::Create("tree");
  const engine::Ref<Spark> lost = sparks.SpawnUnder(tree.GetTransform());
  lost->Despawn();
  tree.Destroy();
  // The tree only disappears with the next step, so the lost object still exists here, and the
  // pool has to notice that it is about to go.
  Spark& other = sparks.Spawn();  // in the same frame, before the lost one is destroyed
  EXPECT_NE(lost.Get(), &other);
  stage.Step();
  EXPECT_FALSE(lost);
  other.Despawn();
  EXPECT_EQ(&sparks.Spawn(), &other);
}

TEST_F(Pools, KeepRemovedObjectsUntilTheyAreDespawned) {
  settings.Entries = {{Prefab<Spark>(), 1}};
  const GenericPool<Spark> sparks = settings.GetRunner().GetPool<Spark>();
  Spark& spark = sparks.Spawn();
  spark.Remove();  // still in use
  EXPECT_EQ(spark.State(), PooledObjectState::Spawned);
  spark.Despawn();
  spark.Remove();
  // Despawn() made the object idle, so this time Remove() took effect and the pool has to create
  // another one.
  EXPECT_NE(&sparks.Spawn(), &spark);
  spark.Despawn();
  EXPECT_EQ(&sparks.Spawn(), &spark);
}

TEST_F(Pools, FillUpByOneObjectPerFrame) {
  settings.Entries = {{Prefab<Spark>(), 3, 5}, {Prefab<Label>(), 0, 1}};
  // The three Sparks are created together with the runner, before any frame.
  EXPECT_EQ(Count(), 3);
  stage.Step();
  // Each of the two pools has got one object: 4 Sparks and 1 Label.
  EXPECT_EQ(Count(), 5);
  stage.Steps(3);
  EXPECT_EQ(Count(), 6);
  const GenericPool<Spark> sparks = settings.GetRunner().GetPool<Spark>();
  sparks.Spawn();
  sparks.Spawn();
  stage.Steps(5);
  // The target counts idle objects only. Two of the 5 Sparks are in use, so two more are made: 7
  // Sparks and 1 Label.
  EXPECT_EQ(Count(), 8);
}

// A fifth of 16.7 ms: another object is started after 3 whole milliseconds, but not after 4.
TEST_F(Pools, StopFillingUpAtTheirShareOfTheFrame) {
  Clock::SetTargetFrameRate(60);
  for (const auto& [cost, made] : {std::pair(3.5, 2), std::pair(4.5, 1)}) {
    PoolSettings two;
    two.Entries = {{Prefab<Spark>(), 0, 9}, {Prefab<Label>(), 0, 9}};
    const engine::Transform& root = two.GetRunner().GetTransform();
    Spark::costMs = cost;
    stage.Step();
    // At 3.5 ms, the Spark leaves the pass at 3 whole milliseconds, below 3.33, so a Label
    // follows. At 4.5 ms, the 4 exceed the budget and the Label waits for the next step.
    EXPECT_EQ(root.ChildCount(), made) << cost;
    stage.Step();
    EXPECT_EQ(root.ChildCount(), 2 * made) << cost;  // the next pass continues where the last one stopped
    // The runner belongs to the scene, not to `two`, and would go on filling its pools during the
    // next case.
    two.GetRunner().GetObject().Destroy();
    stage.Step();
  }
}

TEST_F(Pools, ComputeTheirShareOfTheFrame) {
  const PoolRunner& runner = settings.GetRunner();
  const struct {
    int rate;
    PoolPriority priority;
    float milliseconds;
  } cases[] = {{60, PoolPriority::Fifth, 3.3333333f},
               {200, PoolPriority::Half, 4.1666665f},
               {-1, PoolPriority::Eighth, 4.1666665f},
               {30, PoolPriority::Third, 11.111111f}};
  for (const auto& [rate, priority, milliseconds] : cases) {
    Clock::SetTargetFrameRate(rate);
    settings.Priority = priority;
    EXPECT_FLOAT_EQ(runner.BudgetMs(), milliseconds) << rate;
  }
}

TEST_F(Pools, EndWithTheirSceneAndReturnInTheNext) {
  settings.Entries = {{Prefab<Spark>(), 1}};
  const engine::Ref<PoolRunner> first = settings.GetRunner();
  EXPECT_EQ(&settings.GetRunner(), first.Get());
  const GenericPool<Spark> sparks = first->GetPool<Spark>();
  Spark& kept = sparks.Spawn();
  // Without a parent and kept between scenes, the object outlives the runner, under which it was
  // created.
  kept.GetTransform().SetParent(nullptr);
  engine::Scenes::Keep(kept.GetObject());
  first->GetObject().Destroy();
  stage.Step();
  EXPECT_FALSE(sparks);
  EXPECT_TRUE(settings.GetRunner().Spawn<Spark>());

  const engine::Ref<Spark> orphan = kept;
  kept.Despawn();  // its pool is gone
  stage.Step();
  EXPECT_FALSE(orphan);
}

// As at the end of a scene: first the runner is destroyed, then the owner of an object from its pool.
TEST_F(Pools, TakeNoObjectsBackAfterTheirEnd) {
  settings.Entries = {{Prefab<Spark>(), 1, 0, true}};
  // Under a parent of its own, the Spark is not destroyed as a child of the runner.
  const engine::Ref<Spark> spark =
      settings.GetRunner().GetPool<Spark>().SpawnUnder(GameObject::Create("elsewhere").GetTransform());
  settings.GetRunner().GetObject().Destroy();
  GameObject& owner = GameObject::Create("owner");
  owner.WhenEnded([&] { spark->Despawn(); });
  owner.Destroy();
  // Despawn() is only called during the first step, when the owner ends. The second step leaves
  // time for the destruction that it requests.
  stage.Steps(2);
  EXPECT_FALSE(spark);
}

TEST_F(Pools, ReportMissingAndDuplicateClasses) {
  const engine::LogCapture log;
  EXPECT_FALSE(settings.GetRunner().Spawn<Label>());
  EXPECT_THAT(log.Texts(), testing::ElementsAre(testing::HasSubstr("Label")));

  Label& prefab = Prefab<Label>();
  EXPECT_TRUE(settings.GetRunner().GetOrCreatePool(prefab).Spawn().IsRunning());
  // The pool that was created for the prefab is now found by its class too, although the settings
  // have no entry for it.
  EXPECT_TRUE(settings.GetRunner().Spawn<Label>());

  PoolSettings twice;
  // Two different prefabs, but of one class: a request by class could not tell them apart.
  twice.Entries = {{Prefab<Spark>()}, {Prefab<Spark>()}};
  EXPECT_THROW(twice.GetRunner(), engine::ArgumentError);
}

}  // namespace
}  // namespace app
