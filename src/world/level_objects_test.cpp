// The objects of a level, from creation to destruction.
#include <gmock/gmock.h>

#include "engine/assets/assets.h"
#include "engine/assets/component_type.h"
#include "engine/assets/instantiate.h"
#include "engine/context/inject.h"
#include "engine/data/json.h"
#include "engine/objects/stage.h"
#include "engine/physics/collider.h"
#include "world/content_for_test.h"
#include "world/deeds/update_dispatcher.h"
#include "world/deeds/world_object_base.h"
#include "world/hits/hit_receiver.h"
#include "world/placing/cell_block_model.h"
#include "world/placing/entity_spawner.h"
#include "world/state_indicator_view.h"
#include "world/world_mechanic.h"

namespace world {
namespace {

using namespace engine;
using foundation::BlockKind;
using foundation::BlockPhase;
using foundation::ChannelPulse;
using foundation::ChannelSignal;
using testing::ElementsAre;

// A mechanism that fails to initialize under the id "broken" and otherwise remembers the channel
// of the last ChannelSignal from its hub; -1 means that it has heard none.
struct Lever final : WorldMechanic {
  void OnInitialized() override {
    if (GetId() == "broken") throw InvalidOperationError("broken");
    GetMessageHub().Receive<ChannelSignal>().Subscribe(*this, [this](const ChannelSignal* s) { heard = s->Channel; });
  }
  int heard = -1;
};
REGISTER_COMPONENT(Lever);

// A look with one object of each kind. The coin is also decoration.
struct EntitySpawnerTest : testing::Test {
  EntitySpawnerTest() {
    content.Write("pool", R"({"type": "PoolSettings"})");
    content.Write("blocks",
                  R"({"type": "TileContentSet", "firstPool": "pool", "secondPool": "pool", "thirdPool": "pool"})");
    content.Write("bare", R"({"name": "bare"})");
    content.Write("entity", R"({"name": "entity", "WorldEntity": {}})");
    content.Write("lever", R"({"name": "lever", "Lever": {}})");
    // "moss" gets a prefab without a WorldEntity, and "new lever" the one with a Lever. "old
    // lever" has a plain entity as its own prefab, so a Lever under that key can only come from
    // the replacement listed under "mechanics".
    for (const std::string name : {"coin", "gem", "moss", "sign", "old lever", "new lever"}) {
      const char* prefab = name == "moss" ? "bare" : name == "new lever" ? "lever" : "entity";
      content.Write(name,
                    R"({"type": "WorldObjectDefinition", "key": ")" + name + R"(", "prefab": ")" + prefab + R"("})");
    }
    FromJson(R"({"blocks": [{"kind": "earth", "key": "blocks"}], "collectables": ["coin", "gem"],
                 "decoration": ["moss", "coin"], "places": ["sign"],
                 "mechanics": [{"target": "old lever", "key": "new lever"}]})",
             look);
    // The load goes on while the stage steps; the objects can be looked up only once it is done.
    const Task<> load = look.LoadAsync();
    stage.Steps(50);
    EXPECT_TRUE(look.IsLoaded());
    container.Bind<MessageHub>();
  }
  // Only the id "taken" counts as collected, so the default "a" never stands in the way of a
  // spawn.
  SpawnResult Spawn(std::string key, std::string id = "a") {
    return EntitySpawner(container).Spawn(
        {.Id = std::move(id), .DefinitionId = std::move(key), .Position = {1, 2}},
        {.Library = look, .IsCollected = [](const std::string& i) { return i == "taken"; }, .Parent = &level});
  }

  ContentForTest content;
  Stage stage;
  Transform& level = GameObject::Create("level").GetTransform();
  app::TileContentLibrary look;
  Container container;
};

// "moss" yields an entity although its prefab has none. The unknown "statue" adds no object, which
// leaves the four children from the loop.
TEST_F(EntitySpawnerTest, CreatesTheObjectWithTheKey) {
  for (const char* key : {"moss", "sign", "gem", "coin"}) {
    const SpawnResult result = Spawn(key);
    ASSERT_EQ(result.Status, SpawnStatus::Spawned) << key;
    EXPECT_EQ(result.Entity->GetDefinitionId(), key);
    EXPECT_EQ(result.Entity->GetTransform().Parent(), &level);
  }
  EXPECT_EQ(Spawn("statue").Status, SpawnStatus::NotFound);
  EXPECT_EQ(level.ChildCount(), 4);
}

TEST_F(EntitySpawnerTest, DoesNotSpawnCollectedObjects) {
  EXPECT_EQ(Spawn("gem", "taken").Status, SpawnStatus::Collected);
  EXPECT_EQ(level.ChildCount(), 0);
  // The coin is listed as decoration and as a collectable. The gem is only a collectable, so its
  // taken id does stop it, until SpawnsAlways overrides that.
  EXPECT_EQ(Spawn("coin", "taken").Status, SpawnStatus::Spawned) << "decoration comes first, and cannot be collected";
  look.FindFirst("gem")->SpawnsAlways = true;
  EXPECT_EQ(Spawn("gem", "taken").Status, SpawnStatus::Spawned);
}

TEST_F(EntitySpawnerTest, MechanismsUseTheHubOfTheirLevel) {
  // The cast to a reference throws if the spawner used the plain prefab of "old lever" instead of
  // its replacement. The definition id stays that of the key that was asked for.
  auto& first = dynamic_cast<Lever&>(*Spawn("old lever").Entity);
  auto& second = dynamic_cast<Lever&>(*Spawn("old lever").Entity);
  EXPECT_EQ(first.GetDefinitionId(), "old lever");
  first.GetMessageHub().Publish(ChannelPulse(first, 3));
  // A Lever listens for ChannelSignal only, so the pulse on channel 3 passes unheard. The signal
  // on channel 2 reaches the second lever through the first one's hub, which shows that they share
  // it.
  EXPECT_EQ(second.heard, -1);
  first.GetMessageHub().Publish(ChannelSignal(first, 2, true));
  EXPECT_EQ(second.heard, 2);

  const auto state = foundation::ZerrelExtensions::FromComponent<MechanicState>(first);
  first.Activate();
  EXPECT_TRUE(state->IsActive.Value());
  first.Despawn();
  // Despawn switches the state off at once, while the object itself is counted out of the level
  // after a step; the second lever remains.
  EXPECT_FALSE(state->IsActive.Value());
  stage.Step();
  EXPECT_EQ(level.ChildCount(), 1);
}

// Three failures at different points: an exception while the mechanism initializes, a prefab
// without the component that a place needs, and no prefab at all. The step before the count lets
// objects that were already created go.
TEST_F(EntitySpawnerTest, MistakesLeaveNothingBehind) {
  EXPECT_THROW(Spawn("old lever", "broken"), InvalidOperationError);
  // A place gets the bare prefab of "moss" here. Unlike decoration, it is refused without a
  // WorldEntity.
  look.FindThird("sign")->Prefab = look.FindSecond("moss")->Prefab;
  EXPECT_THROW(Spawn("sign"), KeyMissingError);
  look.FindThird("sign")->Prefab = nullptr;
  EXPECT_THROW(Spawn("sign"), MissingReferenceError);
  stage.Step();
  EXPECT_EQ(level.ChildCount(), 0);
}

// --- The way out

TEST(WorldObjectBase, EndsTheLevelOnceThroughItsDoorIfThereIsOne) {
  Stage stage;
  std::vector<std::string> asked;
  FactoryHolder factories;
  // Each factory notes which kind of logic was requested, and with which parts, and returns a
  // plain logic in its place.
  factories.Set<FlagParams>([&](const FlagParams&) {
    asked.push_back("flag");
    return std::make_shared<WorldObjectLogic>();
  });
  factories.Set<TriggerSequenceParams>([&](const TriggerSequenceParams& params) {
    asked.push_back(params.Animator->Name() + " " + params.Sprite->Name());
    return std::make_shared<WorldObjectLogic>();
  });
  // The resets are required by the container but never fire, so nothing reopens the exit during
  // the test.
  Subject<Unit> never;
  BehaviourResets resets{never, never};
  Container container;
  container.Bind<FactoryHolder>().From(factories);
  container.Bind<BehaviourResets>().From(resets);
  container.Bind<UpdateDispatcher>();

  for (const bool hasDoor : {false, true}) {
    auto& object = GameObject::Create("exit");
    // Inactive until Inject has run, so that the components wake up with their dependencies in
    // place.
    object.SetActive(false);
    object.Add<BoxCollider>().SetTrigger(true);
    auto& zone = object.Add<StateZone>();
    if (hasDoor) object.Add<Animator>();
    GameObject::Create("frame", &object.GetTransform()).Add<SpriteRenderer>();
    // Two renderers lie below the exit. The expected "exit doorway" shows that the tiled one is
    // taken as the door's sprite, although the frame comes first.
    GameObject::Create("doorway", &object.GetTransform()).Add<SpriteRenderer>().SetMode(SpriteMode::Tiled);
    auto& exit = object.Add<WorldObjectBase>();
    Inject(object, container);
    object.SetActive(true);

    // Refused before Activate, accepted once after it, then refused again: the level cannot end
    // twice.
    EXPECT_FALSE(zone.Command.Execute());
    exit.Activate();
    EXPECT_TRUE(zone.Command.Execute());
    EXPECT_FALSE(zone.Command.Execute());
  }
  EXPECT_THAT(asked, ElementsAre("flag", "exit doorway"));
}

// --- What they share

TEST(CellBlockModel, AllowsOnlyActionsThatFitItsState) {
  const Stage stage;
  const auto block = foundation::ZerrelExtensions::FromSingle<CellBlockModel>(GameObject::Create("block"));
  // A block without a state yet refuses a strike. Once it stands, Strike and Act are open, but
  // Finish is not.
  EXPECT_FALSE(block->Strike.Execute());
  block->State.Set({.Phase = BlockPhase::Standing, .Kind = BlockKind::Earth, .Cell = {3, 4}, .Variant = 7});
  EXPECT_TRUE(block->Strike.Execute());
  EXPECT_TRUE(block->Act.Execute());
  EXPECT_FALSE(block->Finish.Execute());
  // With a hit pending and the block busy the roles swap: Finish is accepted and a new strike is
  // refused.
  block->PendingHits.Set(1);
  block->IsBusy.Set(true);
  EXPECT_FALSE(block->Strike.Execute());
  EXPECT_TRUE(block->Finish.Execute());
  // The record holds neither cell nor phase. Clearing the block turns "t" from 1 to 0 and keeps
  // the variant, 7, in "v".
  EXPECT_EQ(ToJson(block->ToRecord()), R"({"t":1,"v":7})");
  block->State.Set({.Phase = BlockPhase::Cleared, .Kind = BlockKind::Earth, .Cell = {}, .Variant = 7});
  EXPECT_EQ(ToJson(block->ToRecord()), R"({"t":0,"v":7})");
  EXPECT_TRUE(block->IsPastStanding.Value());
}

TEST(CellBlockModel, ShowsItsPlantsOnceTheBlockAboveIsGone) {
  const Stage stage;
  const auto make = [] {
    auto block = foundation::ZerrelExtensions::FromSingle<CellBlockModel>(GameObject::Create("block"));
    block->State.Set({.Phase = BlockPhase::Standing, .Kind = BlockKind::Earth, .Cell = {}});
    return block;
  };
  const auto block = make(), above = make();
  // Each setup replaces the block above. The plants need their own block standing and the one
  // above gone, for which Struck is already enough; Bedrock hides them as a standing block does.
  block->Setups.Publish({.Above = above});
  EXPECT_FALSE(block->IsShown.Value());
  above->State.Set({.Phase = BlockPhase::Struck, .Cell = {}});
  EXPECT_TRUE(block->IsShown.Value());
  block->Setups.Publish({.Above = CellBlockModel::Bedrock()});
  EXPECT_FALSE(block->IsShown.Value());
  block->Setups.Publish({.Above = CellBlockModel::Cleared()});
  EXPECT_TRUE(block->IsShown.Value());
  // Nothing lies above now, so it is the block's own clearing that hides the plants.
  block->State.Set({.Phase = BlockPhase::Cleared, .Cell = {}});
  EXPECT_FALSE(block->IsShown.Value());
  EXPECT_FALSE(CellBlockModel::Bedrock()->Act.Execute());
}

TEST(StateIndicatorView, ShowsTheStateOfTheObject) {
  ContentForTest content;
  content.Write("bomb", R"({
    "name": "bomb", "StateIndicatorView": {"held": "#held", "free": "#free", "burst": "#burst"},
    "children": [{"name": "held"}, {"name": "free", "position": [3, 4]}, {"name": "burst"}]
  })");
  const Stage stage;
  auto& bomb = Instantiate(*Assets::Find<GameObject>("bomb"));
  auto& view = bomb.Get<StateIndicatorView>();
  const GameObject &held = bomb.Child(0), &free = bomb.Child(1), &burst = bomb.Child(2);
  const auto lit = [&] {
    return std::string(held.IsActive() ? "held " : "") + (free.IsActive() ? "free " : "") +
           (burst.IsActive() ? "burst" : "");
  };

  const auto state = foundation::ZerrelExtensions::FromComponent<MechanicState>(view);
  const auto receiver = foundation::ZerrelExtensions::FromComponent<HitReceiverModel>(view);
  // Links the two models: a kill depletes the receiver, IsDepleted sets IsTriggered, and the view
  // shows the burst whatever the category is.
  state->BindTriggered(view, receiver->IsDepleted);
  view.BindModel(*state);
  EXPECT_EQ(lit(), "free ");
  state->Category.Set(1);
  EXPECT_EQ(lit(), "held ");
  state->Category.Set(2);
  receiver->KillRequests.Publish();
  EXPECT_EQ(lit(), "burst");
  // The burst was created at the origin of the bomb and has moved to (3, 4), where "free" stands.
  EXPECT_EQ(burst.GetTransform().Position(), Vec3(3, 4, 0));

  Property<bool> isSpent;
  view.Bind(isSpent);
  EXPECT_EQ(lit(), "free ");
  // IsTriggered is true since the kill. Going through false makes the second call a real change,
  // which a view still bound to the old model would show.
  state->IsTriggered.Set(false);
  state->IsTriggered.Set(true);
  EXPECT_EQ(lit(), "free ") << "the first model no longer counts";
}

}  // namespace
}  // namespace world
