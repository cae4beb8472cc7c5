/*
 * Checks the registry against a small area with two coins, a gem, a barrel and one object without
 * a definition, and the tracker with pickups that the test completes by hand. Each test starts
 * with an empty registry and wallet and fills the records itself, from the area alone or with the
 * wallet. The expected sums follow from the rewards that level_for_test.h writes.
 */
#include "board/object_state_registry.h"

#include <gmock/gmock.h>

#include "app/saved/recharge_definition.h"
#include "board/level_for_test.h"
#include "world/placing/world_entity.h"

namespace board {
namespace {

using namespace engine;
using foundation::AmountKind;
using foundation::AmountPair;
using testing::ElementsAre;
using testing::Key;

struct ObjectStatesTest : testing::Test {
  ObjectStatesTest() {
    area.Record = app::AreaRecord("level", {5, 5}, look);
    // No definition has the key "?", so x gets no record.
    for (const auto& [id, key] : {std::pair("c1", "coin"), {"c2", "coin"}, {"g", "gem"}, {"b", "barrel"}, {"x", "?"}}) {
      area.Cells->Items.push_back({.Id = id, .DefinitionId = key});
    }
  }
  ~ObjectStatesTest() override { look.Clear(); }

  // Declared before look, since members are built in this order and look is loaded from the folder
  // that content sets.
  LevelContentForTest content;
  Stage stage;
  app::TileContentLibrary& look = content.LoadLook(stage);
  app::CellArea area;
  app::RechargeCatalog boosts;  // the game's own boosts depend on more than a board
  app::Wallet wallet;
  ObjectStateRegistry registry;
};

TEST_F(ObjectStatesTest, KnowsWhichObjectsAreLeft) {
  EXPECT_TRUE(registry.AllFlaggedOrEmpty());
  EXPECT_TRUE(registry.AllMainFlaggedOrEmpty());
  wallet.MarkCollected("level", "c1", "coin");
  // The same id in another level must not count here.
  wallet.MarkCollected("elsewhere", "g", "gem");
  registry.AddFromProgress(wallet, area);
  EXPECT_EQ(registry.GetRecords().Count(), 3);
  EXPECT_TRUE(registry.HasAnyFlag("c1"));
  EXPECT_FALSE(registry.HasAnyFlag("g"));
  EXPECT_FALSE(registry.HasAnyFlag("b"));
  EXPECT_FALSE(registry.AllMainFlaggedOrEmpty());
  EXPECT_FALSE(registry.AnyIsCollectedNow());

  registry.MarkCollectedNow("c2");
  registry.MarkCollectedNow("nothing");
  EXPECT_TRUE(registry.AllMainFlaggedOrEmpty());
  EXPECT_FALSE(registry.AllFlaggedOrEmpty());
  registry.AddFromProgress(wallet, area);
  EXPECT_TRUE(registry.AnyIsCollectedNow()) << "nothing new, nothing forgotten";
  // Now the wallet differs from the record of c2, which is replaced and loses its mark for this
  // attempt.
  wallet.MarkCollected("level", "c2", "coin");
  registry.AddFromProgress(wallet, area);
  EXPECT_FALSE(registry.AnyIsCollectedNow());
}

TEST_F(ObjectStatesTest, ATestPlayStartsWithEverything) {
  wallet.MarkCollected("level", "c1", "coin");
  registry.AddPlaced(area);
  EXPECT_FALSE(registry.HasAnyFlag("c1"));
}

TEST_F(ObjectStatesTest, CountsTheSpecialObjectSeparately) {
  // Nothing is recorded yet, so the gem in the area does not show.
  EXPECT_EQ(registry.CountState(), 0);
  registry.AddPlaced(area);
  EXPECT_EQ(registry.CountState(), 1);
  registry.MarkCollectedNow("g");
  EXPECT_EQ(registry.CountState(), 2);
}

TEST_F(ObjectStatesTest, SumsUpTheTreasuresOfAPlay) {
  LevelObjectStates states;
  world::FactoryHolder factories;
  std::vector<std::shared_ptr<world::WorldObjectLogic>> pickups;
  // The factory hands out bare logics and keeps them, so the test decides when each pickup
  // completes.
  factories.Set<world::PickupParams>(
      [&](const world::PickupParams&) { return pickups.emplace_back(std::make_shared<world::WorldObjectLogic>()); });
  Subject<Unit> never;
  world::BehaviourResets resets{never, never};
  auto& dispatcher = GameObject::Create("dispatcher").Add<world::UpdateDispatcher>();
  dispatcher.Construct(factories, resets);
  ObjectCollectionTracker tracker(states, dispatcher);

  states.Registry.AddPlaced(area);
  for (const char* id : {"c1", "c2", "g"}) {
    auto& thing = GameObject::Create(id).Add<world::WorldEntity>();
    const auto definition = look.FindFirst(id[0] == 'c' ? "coin" : "gem");
    thing.Initialize(*definition, {.Id = id}, *definition, nullptr);
    tracker.StartCollect(thing, {.Object = thing.GetTransform()});
  }
  // Completes the pickups of both coins; that of the gem stays open, so the gem must be missing
  // from the summary.
  pickups[0]->Dispose();
  pickups[1]->Dispose();

  LevelSummary summary;
  Owner owner;
  states.SummaryRequests.Add().Subscribe(owner, [&](const LevelSummary& s) { summary = s; });
  EXPECT_THAT(summary.CollectedObjects, ElementsAre(Key("c1"), Key("c2"))) << "the gem is still in the air";
  EXPECT_THAT(summary.RewardsByKind, ElementsAre(std::pair(AmountKind::Coins, AmountPair{AmountKind::Coins, 10})));

  states.Reset.Publish();
  EXPECT_EQ(states.Registry.GetRecords().Count(), 0);
}

}  // namespace
}  // namespace board
