// Looks and maps as they are in content/.
#include <gmock/gmock.h>

#include <set>

#include "app/content/content_loader.h"
#include "app/content/tile_content_library.h"
#include "app/saved/cell_area.h"
#include "app/texts/localization.h"
#include "board/reveal_effects.h"
#include "board/skeletal_cell_effect.h"
#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/objects/stage.h"

namespace game {
namespace {

using namespace app;
using engine::Assets;
using foundation::BlockKind;
using foundation::CellState;
using testing::HasSubstr;
using testing::IsEmpty;

// Gives each test its own stage, log capture and owner. Loads advance with the steps of the stage,
// so a test has to step it before it looks at the result.
struct LoadedContent : testing::Test {
  engine::Stage stage;
  engine::LogCapture log;
  engine::Owner owner;

  // Expects everything that the game can load to load without errors.
  void ExpectLoaded(LoadableContent& content) {
    const engine::Task<> load = content.LoadAsync();
    // Ends as soon as the load is done. The limit of 100 steps makes a load that hangs fail at the
    // check below instead of blocking the test.
    for (int i = 0; i < 100 && !load.IsDone(); ++i) stage.Step();
    EXPECT_TRUE(content.IsLoaded()) << content.Name();
    // The log is not emptied here, so a warning or an error left by an earlier load in the same
    // test fails this one, too.
    for (const auto& line : log.Lines()) EXPECT_EQ(line.level, engine::LogLevel::Message) << line.text;
  }
};

// Checks each look before and after it is loaded, and gathers the names of all things that the
// looks offer. The last loop compares these with the object files, to find things that no look
// has.
TEST_F(LoadedContent, EachLookHasItsBlocksAndThings) {
  ASSERT_THAT(LevelLookCatalog::GetItems(), testing::Not(IsEmpty()));
  std::set<std::string> offered;
  for (const auto& look : LevelLookCatalog::GetItems()) {
    // Before the load, asking for a set has to throw and not return something empty.
    EXPECT_THROW(look->GetSet(BlockKind::Earth), engine::KeyMissingError);
    ExpectLoaded(*look);
    EXPECT_TRUE(look->GetBackdrop());
    EXPECT_TRUE(look->GetEdgeDecorations());
    EXPECT_FALSE(look->GetAir().empty() || look->GetDepth().empty()) << "silence";
    for (const BlockKind kind : {BlockKind::None, BlockKind::Earth, BlockKind::Bedrock, BlockKind::Ore}) {
      EXPECT_TRUE(look->PickFirst(kind, 7));
      EXPECT_TRUE(look->PickSecond(kind, 7));
      // The result is not checked, so a kind may lack a third picture; only an exception would
      // fail here.
      look->PickThird(kind, 7);
    }
    EXPECT_TRUE(look->SpawnFirst<board::MaskRevealEffect>(BlockKind::Earth));
    EXPECT_TRUE(look->SpawnSecond<board::SkeletalCellEffect>(BlockKind::Earth));
    EXPECT_TRUE(look->SpawnThird<board::TimedAnimatorEffect>(BlockKind::Earth));
    for (const ObjectRegistry* registry : look->GetAllRegistries()) {
      EXPECT_TRUE(registry->HasAny());
      for (const auto& definition : registry->Values()) {
        std::string name;
        EXPECT_TRUE(definition->Prefab) << definition->Name();
        EXPECT_TRUE(Localization::TryGet("thing." + definition->Name(), name)) << definition->Name() << " has no name";
        offered.insert(definition->Name());
      }
    }
    // Looking up the key of a target has to lead back to the same target. If two entries had
    // different targets with one key, one of them would fail.
    for (const BatchEntry& entry : look->BatchEntries) {
      EXPECT_EQ(look->FindEntry(entry.Target->Key), entry.Target);
      EXPECT_TRUE(look->FindBatch(*entry.Target));
      offered.insert(entry.Target->Name());  // the look has its own of this kind
    }
  }
  for (const auto& thing : engine::Content::List("level_parts/objects", ".json")) {
    // Keeps what follows the last slash: "level_parts/objects/coin" becomes "coin". Without a
    // slash, rfind gives npos, and npos + 1 is 0, so the whole name stays.
    const std::string name = thing.substr(thing.rfind('/') + 1);
    EXPECT_TRUE(offered.contains(name)) << name << " is in no look, so it cannot be placed";
  }
}

// Checks that each map has its base tiles and that its lookups return the very things it lists,
// and nothing for an unknown key.
TEST_F(LoadedContent, EachMapHasItsTilesAndThings) {
  ASSERT_THAT(MapCatalog::GetItems(), testing::Not(IsEmpty()));
  for (const auto& map : MapCatalog::GetItems()) {
    ExpectLoaded(*map);
    const TileSpriteConfig& tiles = map->GetTheme()->Tiles;
    for (const TileVariantSet* set : {&tiles.Hidden, &tiles.Near, &tiles.Open}) EXPECT_TRUE(set->Base);
    for (const ObjectRegistry& group : map->GetGroups()) {
      EXPECT_TRUE(group.HasAny()) << group.Label();
      // The search returns one definition for a key, so a key shared by two definitions fails for
      // one of them.
      for (const auto& definition : group.Values()) EXPECT_EQ(map->FindInGroups(definition->Key), definition);
    }
    // Compares addresses: the lookup has to return the element of Items itself, not an equal copy,
    // and two items with one key would fail.
    for (const TimedContent& item : map->Items) EXPECT_EQ(map->FindByKey(item.Key), &item);
    EXPECT_FALSE(map->FindInGroups("nothing"));
    EXPECT_EQ(map->FindByKey("nothing"), nullptr);
  }
}

// Collected things are remembered by their ids.
TEST_F(LoadedContent, EachThingInALevelHasItsOwnId) {
  const auto levels = engine::Content::List("levels", ".level");
  // Without this, an empty list would pass, as the loop would have nothing to check.
  EXPECT_GE(levels.size(), 10u);
  for (const auto& level : levels) {
    // Begins anew for each level, so an id may occur again in another level, but not twice in the
    // same one.
    std::set<std::string> ids;
    const auto area = CellArea::Parse(engine::Files::Read(engine::Content::Find(level, ".level")));
    for (const auto& thing : area->Cells->Items) {
      EXPECT_TRUE(ids.insert(thing.Id).second) << level << ": " << thing.DefinitionId << " " << thing.Id;
    }
  }
}

// Two loads that overlap both have to finish, and loading what is loaded has to be done at once.
// After a Clear, nothing may be left, and a new load has to bring everything back.
TEST_F(LoadedContent, IsLoadedOnceAndAgainAfterAClear) {
  TileContentLibrary& look = *LevelLookCatalog::FirstItem();
  const engine::Task<> first = look.LoadAsync();
  const engine::Task<> second = look.LoadAsync();
  stage.Steps(100);
  EXPECT_TRUE(first.IsDone() && second.IsDone());
  // Held across the Clear below, to see that the asset itself is released and not merely forgotten
  // by the look.
  const auto coin = look.FindFirst("coin");
  ASSERT_TRUE(coin);
  EXPECT_TRUE(look.LoadAsync().IsDone());

  look.Clear();
  EXPECT_FALSE(look.IsLoaded());
  EXPECT_FALSE(look.GetBackdrop());
  EXPECT_TRUE(look.GetDepth().empty());
  EXPECT_FALSE(look.FindFirst("coin"));
  EXPECT_FALSE(coin);  // released
  ExpectLoaded(look);
  EXPECT_TRUE(look.FindFirst("coin"));
}

// Turns the outcome of a load into text that a test can check after stepping the stage: "loaded",
// or the message of the error. It writes to result after it has resumed, so the string has to
// outlive the coroutine.
engine::Task<> Await(engine::Owner& /*owner*/, LoadableContent& content, std::string& result) {
  try {
    co_await content.LoadAsync();
    result = "loaded";
  } catch (const engine::Error& error) {
    result = error.what();
  }
}

// Content with broken parts still has to load, with one error for each broken part and the other
// parts usable. Later parts of the test load the repaired map, and clear it during a load.
TEST_F(LoadedContent, IsUsableWithoutAssetsThatFailToLoad) {
  ContentLoader& map = *MapCatalog::FirstItem();
  TileContentLibrary& look = *LevelLookCatalog::FirstItem();
  std::string result;
  const char* const broken[] = {"map_parts/objects/chest", "level_parts/blocks/earth", "level_parts/objects/coin"};
  // Has to come before the loads, which then meet one broken asset in the map and two in the look:
  // hence the three errors expected below.
  for (const char* const address : broken) Assets::SetFailing(address);
  engine::Run(map.LoadAsync());
  engine::Run(look.LoadAsync());
  stage.Steps(100);
  EXPECT_TRUE(map.IsLoaded() && map.FindInGroups("flag") && !map.FindInGroups("chest"));
  EXPECT_TRUE(look.IsLoaded() && look.FindFirst("gem") && !look.FindFirst("coin"));
  EXPECT_TRUE(look.PickFirst(foundation::BlockKind::Earth, 0));  // looks like another kind
  EXPECT_EQ(log.Count(engine::LogLevel::Error), 3);
  log.Clear();

  for (const char* const address : broken) Assets::SetFailing(address, false);
  // Needed for a second attempt: the map counts as loaded in spite of its broken part, and would
  // not be loaded again.
  map.Clear();
  engine::Run(Await(owner, map, result));
  stage.Steps(100);
  EXPECT_EQ(result, "loaded");
  EXPECT_TRUE(map.FindInGroups("chest"));

  // The result still says "loaded" from before, so the check for "ended" passes only if the
  // waiting coroutine gets an error from the load that was cut short.
  map.Clear();
  engine::Run(Await(owner, map, result));
  map.Clear();  // too late for it
  stage.Steps(100);
  EXPECT_THAT(result, HasSubstr("ended"));
  EXPECT_FALSE(map.IsLoaded());
}

// A label in MainKeys is replaced by its looks at its own place: "sand", "caves" becomes sand,
// ice, moss.
TEST_F(LoadedContent, ALabelStandsForAllItsLooks) {
  const engine::TemporaryFolder folder;
  engine::Files::Write(folder.Path() + "/labels.json", R"({"caves": ["ice", "moss"]})");
  for (const std::string name : {"ice", "moss", "sand"}) {
    engine::Files::Write(folder.Path() + "/" + name + ".json",
                         R"({"type": "TileContentLibrary", "key": ")" + name + R"("})");
  }
  // Has to come before the load, so that keys and labels are looked up among the files written
  // above.
  engine::Content::SetFolder(folder.Path());
  ContentLoader map;
  map.MainKeys = {"sand", "caves"};
  engine::Run(map.LoadAsync());
  stage.Steps(10);
  std::vector<std::string> looks;
  for (const auto& look : map.GetMainRegistry().Values()) looks.push_back(look->Key);
  EXPECT_THAT(looks, testing::ElementsAre("sand", "ice", "moss"));
  engine::Content::SetFolder({});
}

TEST_F(LoadedContent, TilesShowTheStateOfTheirCell) {
  TileSpriteConfig tiles;
  // Marked shares the set of Near, and Sealed that of Open. A state without a set has to give null
  // and not some default.
  const std::pair<CellState, const TileVariantSet*> sets[] = {
      {CellState::Hidden, &tiles.Hidden}, {CellState::Marked, &tiles.Near}, {CellState::Near, &tiles.Near},
      {CellState::Open, &tiles.Open},     {CellState::Sealed, &tiles.Open}, {CellState{7}, nullptr}};
  for (const auto& [state, set] : sets) EXPECT_EQ(tiles.GetVariantSetByKind(state), set);

  const engine::Ref<engine::Sprite> one = Assets::Find<engine::Sprite>("pictures/blocks/earth_1");
  const engine::Ref<engine::Sprite> two = Assets::Find<engine::Sprite>("pictures/blocks/earth_2");
  // Only index 1 has the other picture, so the check below passes only if the position {2, 3}
  // picks that one of the four. No second variants are set, so PickSecond has to come back empty.
  tiles.Open.FirstVariants = {one, two, one, one};
  EXPECT_EQ(tiles.Open.PickFirst({2, 3}), two);
  EXPECT_FALSE(tiles.Open.PickSecond({2, 3}));

  TileTypeSprites overlays{.Near = one, .Blocked = nullptr, .Done = two};
  EXPECT_EQ(overlays.GetByType(CellState::Near), one);
  EXPECT_EQ(overlays.GetByType(CellState::Done), two);
  EXPECT_FALSE(overlays.GetByType(CellState::Open));
}

}  // namespace
}  // namespace game
