/*
 * Drives a level view from outside and checks what it shows and saves. Levels are drawn as rows of
 * text and go in through the Load signal; results come back through the other signals, GetModelAt
 * and Resize. A build may spread over several frames, so the stage has to be stepped between
 * loading a level and reading a finished one. The digging tests reuse the fixture, but work on the
 * model of a single block and step time in slices of 0.02 seconds.
 */
#include "board/tile_world_view.h"

#include <gmock/gmock.h>

#include "board/level_for_test.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/context/inject.h"

namespace board {
namespace {

using namespace engine;
using app::CellArea;
using app::CellBlockRecord;
using app::PlacedObjectRecord;
using foundation::BlockKind;
using foundation::BlockPhase;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::SizeIs;
using world::CellBlockModel;

PlacedObjectRecord Thing(std::string key, Vec2 place, std::string id = "a") {
  return {.Version = 1, .Id = std::move(id), .DefinitionId = std::move(key), .Position = place, .Scale = 1};
}

// The order of the members matters: look is loaded through content and stage, so both must be
// declared before it.
struct TileWorldViewTest : testing::Test {
  TileWorldViewTest() {
    // The bindings come before the prefab is made, since its components get their dependencies
    // from this container.
    container.Bind<ui::ObjectPointerEvents>().From(pointer);
    container.Bind<foundation::RectModel>().From(bounds);
    container.Bind<ui::CameraRig>().From(cameras);
    container.Bind<world::EntitySpawner>();
    view = &MakeFromPrefab<TileWorldView>(container, *Assets::Find<GameObject>("level_parts/view"));
    view->Signals().Built.Subscribe(owner, [this] { ++built; });
  }
  // The body runs before any member is destroyed, so the stage and the content still exist while
  // the look is emptied.
  ~TileWorldViewTest() override { look.Clear(); }

  // Rows from top to bottom: # is earth, o stone, anything else nothing.
  std::shared_ptr<CellArea> MakeLevel(const std::vector<std::string>& rows,
                                      std::vector<PlacedObjectRecord> things = {}) {
    // Needs at least one row, and rows of equal length: the width is taken from the first one
    // alone, while the seeds follow the real characters.
    auto area = std::make_shared<CellArea>();
    const Vec2Int size{static_cast<int>(rows[0].size()), static_cast<int>(rows.size())};
    area->Record = app::AreaRecord("level", size, look);
    // Seeds start with the bottom row, so the rows are read backwards. {"# #", "###"} gives the
    // kinds 1 1 1 1 0 1, and the gap at index 4 is cell (1, 1).
    for (auto row = rows.rbegin(); row != rows.rend(); ++row) {
      for (const char c : *row) area->Cells->Seeds.push_back({.Kind = c == '#' ? 1 : c == 'o' ? 2 : 0, .Variant = 3});
    }
    area->Cells->Items = std::move(things);
    return area;
  }
  void Show(std::shared_ptr<CellArea> area) {
    view->Signals().Load.Execute({std::move(area)});
    // Gives the build enough frames to finish; right after Load, objects may still be waiting.
    stage.Steps(5);
  }
  // Puts a space after each key, the last one too, so expected texts end in a space.
  std::string Things() const {
    std::string keys;
    for (const auto& thing : view->Signals().Objects) keys += thing->GetDefinitionId() + " ";
    return keys;
  }
  // The shared pointer is gone on return, so the reference holds only as long as something else,
  // such as the view, keeps the block.
  CellBlockModel& At(float x, float y) const { return *view->GetModelAt({x, y}); }

  LevelContentForTest content;
  Stage stage;
  app::TileContentLibrary& look = content.LoadLook(stage);
  Container container;
  ui::ObjectPointerEvents pointer;
  foundation::RectModel bounds;
  ui::CameraRig cameras;
  TileWorldView* view = nullptr;
  Owner owner;
  int built = 0;
};

TEST_F(TileWorldViewTest, ShowsEveryCellAndABorderOfRock) {
  Show(MakeLevel({"# #", "###"}));
  const CellStateMap& cells = view->Signals().CellInfos;
  // The border is one cell wide and includes the corners: 5 x 4 cells around 3 x 2 leave 14.
  EXPECT_EQ(cells.Count(), 6 + 14);
  EXPECT_EQ(cells[Vec2Int(1, 1)].Phase, BlockPhase::Cleared);
  EXPECT_EQ(cells[Vec2Int(2, 0)].Kind, BlockKind::Earth);
  EXPECT_EQ(cells[Vec2Int(-1, 2)].Kind, BlockKind::Bedrock);
  EXPECT_EQ(cells[Vec2Int(-1, 2)].Variant, 253);
  EXPECT_EQ(built, 1);
  EXPECT_EQ(bounds.Value.Value(), Rect(0, 0, 3, 2));

  // Cells are centred on whole positions, so (2.4, -0.4) still belongs to cell (2, 0).
  EXPECT_EQ(At(2.4f, -0.4f).GetCell(), Vec2Int(2, 0));
  EXPECT_EQ(view->GetModelAt({3, 0}), CellBlockModel::Bedrock());
  // A block counts as shown when the cell above it is cleared: (1, 0) lies under the gap, (0, 0)
  // under earth.
  EXPECT_TRUE(At(1, 0).IsShown.Value()) << "nothing is on it";
  EXPECT_FALSE(At(0, 0).IsShown.Value());
  EXPECT_FALSE(At(0, 1).IsShown.Value()) << "above the level is rock";
}

TEST_F(TileWorldViewTest, TheBorderCanHaveItsOwnBlocks) {
  // The view made by the fixture stays, but is given no level, so the blocks counted below all
  // belong to this one.
  view = &MakeFromPrefab<TileWorldView>(container, *Assets::Find<GameObject>("walled_view"));
  Show(MakeLevel({"##"}));
  const auto blocks = Scenes::FindAll<CellBlockView>();
  const auto isWall = [](const CellBlockView* block) { return block->Name() == "wall"; };
  // A level of 2 x 1 cells has a border of 4 x 3 - 2 = 10 blocks.
  EXPECT_EQ(std::ranges::count_if(blocks, isWall), 10);
  EXPECT_EQ(std::ranges::count_if(blocks, std::not_fn(isWall)), 2);
}

TEST_F(TileWorldViewTest, TheNextLevelReplacesTheLastOneEvenWhileThatIsBeingBuilt) {
  Show(MakeLevel({"###", "###"}, {Thing("barrel", {1, 1}), Thing("coin", {2, 1})}));
  const Ref<world::WorldEntity> barrel = view->Signals().Objects[0];
  const auto second = MakeLevel({"##"}, {Thing("crate", {0, 0})});
  // No frame passes before the next Load, so this level is dropped half built. It must not report
  // Built, which is why the count below is 2 and not 3.
  view->Signals().Load.Execute({MakeLevel({"#"})});
  Show(second);
  EXPECT_FALSE(barrel);
  EXPECT_EQ(Things(), "crate ");
  EXPECT_EQ(view->Signals().CellInfos.Count(), 2 + 10);
  EXPECT_EQ(built, 2);
}

// An exception from one object is logged, and the clearing goes on: both objects are gone
// afterwards, and the next level is built.
TEST_F(TileWorldViewTest, ObjectsThatFailToDespawnDoNotBlockTheNextLevel) {
  struct Rope final : world::WorldEntity {
    void Despawn() override { throw InvalidOperationError("it is torn"); }
  };
  Show(MakeLevel({"  "}, {Thing("crate", {0, 0})}));
  const Ref rope = GameObject::Create("rope").Add<Rope>();
  // Added straight to the list, as no prefab makes such an object. It stands behind the crate,
  // which has index 0.
  view->Signals().Objects.Add(rope);
  const Ref crate = view->Signals().Objects[0];
  const LogCapture log;
  Show(MakeLevel({"#"}));
  EXPECT_EQ(built, 2);
  EXPECT_FALSE(rope);
  EXPECT_FALSE(crate);
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("rope: it is torn")));
}

// Shows the same level twice with a larger one in between, the camera staying where it is. Layers
// that started from where the last level left them, instead of from their places in the prefab,
// would end up elsewhere the second time.
TEST_F(TileWorldViewTest, EachLevelHasItsBackdropInTheSamePlace) {
  const auto camera = std::make_shared<ui::CameraStateHolder>();
  cameras.Register(owner, camera);
  const auto& far = view->GetObject().FindInChildren<foundation::ParallaxOffset>()->GetTransform();
  const auto level = MakeLevel({"   ", "   "});
  camera->Position.Set({11, 0.5f, 0});
  Show(level);
  const Vec3 place = far.Position();
  EXPECT_GT(place.x, 3) << "it has moved with the camera";
  Show(MakeLevel(std::vector<std::string>(9, "          ")));
  Show(level);
  EXPECT_EQ(far.Position(), place);
}

// The statue and the coin with the empty id are not created, and each leaves one log entry. Their
// records are kept beside the living objects, so the saved area still has 2 + 2 = 4.
TEST_F(TileWorldViewTest, UnusableObjectsAreSkippedButNotLostOnSaving) {
  LogCapture log;
  Show(MakeLevel({"   ", "   "},
                 {Thing("statue", {0, 0}), Thing("barrel", {1, 0}), Thing("coin", {2, 0}, ""), Thing("coin", {2, 1})}));
  EXPECT_EQ(Things(), "barrel coin ");
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("\"statue\""), HasSubstr("\"coin\"")));
  EXPECT_THAT(view->Resize({})->Cells->Items, SizeIs(4));
}

TEST_F(TileWorldViewTest, ALevelThatIsStillBeingBuiltIsSavedWhole) {
  // With a slow clock the build makes one object at once and leaves the rest to later frames,
  // which gives the test a half-built level to save.
  Clock::SetSlow(true);
  view->Signals().Load.Execute(
      {MakeLevel({"    "}, {Thing("crate", {0, 0}), Thing("barrel", {1, 0}), Thing("coin", {2, 0})})});
  EXPECT_EQ(Things(), "crate ") << "the others follow in the next frames";
  // One living object and two waiting records make 3. The same count after the build shows that
  // none is counted twice.
  EXPECT_THAT(view->Resize({})->Cells->Items, SizeIs(3));
  stage.Steps(5);
  EXPECT_EQ(Things(), "crate barrel coin ");
  EXPECT_THAT(view->Resize({})->Cells->Items, SizeIs(3));
}

TEST_F(TileWorldViewTest, CollectedThingsStayAway) {
  ObjectStateRegistry registry;
  app::Wallet wallet;
  // The level's name and the object's id must match those in the area. Both coins have the same
  // definition, so the id alone tells them apart.
  wallet.MarkCollected("level", "taken", "coin");
  const auto area = MakeLevel({"  "}, {Thing("coin", {0, 0}, "taken"), Thing("coin", {1, 0}, "there")});
  registry.AddFromProgress(wallet, *area);
  // The build takes the registry by reference and runs on in later frames, so the registry must
  // live until the steps are done.
  view->Signals().Load.Execute({area, &registry});
  stage.Steps(5);
  ASSERT_EQ(Things(), "coin ");
  EXPECT_EQ(view->Signals().Objects[0]->GetId(), "there");
}

TEST_F(TileWorldViewTest, EditorsCanPaintPlaceAndRemove) {
  Show(MakeLevel({"##", "##"}));
  auto& signals = view->Signals();
  std::vector<Vec2Int> tapped;
  signals.CellTapped.Subscribe(owner, [&](Vec2Int cell) { tapped.push_back(cell); });
  pointer.Tapped.Publish({.position = {0.6f, 1.4f}});
  EXPECT_THAT(tapped, ElementsAre(Vec2Int(1, 1)));

  signals.Paint.Execute({{1, 1}, {.Kind = 2, .Variant = 9}});
  // A cell outside the level is ignored. Taken as a plain index, (2, 1) would be 1 * 2 + 2 = 4,
  // just past the four seeds.
  signals.Paint.Execute({{2, 1}, {.Kind = 2}});  // outside
  signals.Spawn.Execute(Thing("barrel", {0, 1}));
  signals.Spawn.Execute(Thing("star", {1, 0}, "b"));
  // The barrel was spawned first and has index 0, so the star with the id "b" is the one left to
  // save.
  signals.Release.Execute(signals.Objects[0]);
  stage.Step();

  std::shared_ptr<CellArea> saved;
  // The answer arrives during Subscribe itself; no frame passes before it is read.
  signals.ResizeRequests.Add().Subscribe(owner, [&](const auto& area) { saved = area; });
  ASSERT_TRUE(saved);
  // The painted cell (1, 1) is the last of the 2 x 2 seeds, at index 1 * 2 + 1 = 3.
  EXPECT_EQ(saved->Cells->Seeds.back(), (CellBlockRecord{2, 9}));
  ASSERT_THAT(saved->Cells->Items, SizeIs(1));
  EXPECT_EQ(saved->Cells->Items[0].Id, "b");
}

TEST_F(TileWorldViewTest, GrowsAndShrinksOnAllSides) {
  const auto rows = std::vector<std::string>(6, "oooooo");
  Show(MakeLevel(rows, {Thing("coin", {0, 0}), Thing("star", {5, 5}, "b")}));

  // The first delta moves the left and bottom sides, the second the right and top ones. A new
  // column on the left shifts everything by one: the coin goes from x = 0 to 1.
  const auto wider = view->Resize({{6, 6}, {1, 0}, {0, 0}});
  EXPECT_EQ(wider->GetSize(), Vec2Int(7, 6));
  EXPECT_EQ(wider->Cells->Seeds[0].Kind, 0) << "new cells are empty";
  EXPECT_EQ(wider->Cells->Seeds[1].Kind, 2);
  EXPECT_EQ(wider->Cells->Items[0].Position, Vec2(1, 0));

  // Resize leaves the shown level alone, so this starts from 6 x 6 again. The star moves from x =
  // 5 to 6, outside the new width of 6.
  const auto moved = view->Resize({{6, 6}, {1, 0}, {-1, 0}});
  EXPECT_EQ(moved->GetSize(), Vec2Int(6, 6));
  ASSERT_THAT(moved->Cells->Items, SizeIs(1)) << "the star has left the level";
  EXPECT_EQ(moved->Cells->Items[0].DefinitionId, "coin");
}

TEST_F(TileWorldViewTest, RectanglesFromFilesAreClampedToTheLevel) {
  Show(MakeLevel({"###", "###"}));
  const auto& signals = view->Signals();
  EXPECT_EQ(signals.Bound({0, 0, 2, 1}), Rect(0, 0, 2, 1));
  // The limit is one cell beyond the level. Its cells cover x from -0.5 to 2.5 and y up to 1.5, so
  // the result reaches from -1.5 to 3.5 and from 1 to 2.5.
  EXPECT_EQ(signals.Bound({-1e9f, 1, 2e9f, 1e30f}), Rect(-1.5f, 1, 5, 1.5f));
  EXPECT_EQ(signals.Bound({50, 50, 10, 10}).Size(), Vec2());
}

// Each axis is judged on its own, and the first delta before the second. For a width of 5 with -1
// and +1, the first would leave 4 and is refused, then the second gives 6 and is allowed. A width
// of 60 may shrink to 59, though that is still above 40, but not grow again.
TEST(AreaResizeRequest, KeepsLevelsBetween5And40Cells) {
  const struct {
    Vec2Int size, first, second, allowedFirst, allowedSecond;
  } cases[] = {
      {{5, 5}, {-1, 0}, {0, 0}, {0, 0}, {0, 0}},     {{40, 10}, {0, 0}, {1, 1}, {0, 0}, {0, 1}},
      {{5, 5}, {-1, 0}, {1, 0}, {0, 0}, {1, 0}},     {{6, 6}, {1, 2}, {-1, 3}, {1, 2}, {-1, 3}},
      {{10, 10}, {-5, 0}, {-5, 0}, {-5, 0}, {0, 0}},  // both together would leave nothing
      {{60, 10}, {-1, 0}, {1, 0}, {-1, 0}, {0, 0}},   // like some of the game's own levels
  };
  for (const auto& c : cases) {
    const AreaResizeRequest request(c.size, c.first, c.second);
    EXPECT_EQ(request.FirstDelta, c.allowedFirst);
    EXPECT_EQ(request.SecondDelta, c.allowedSecond);
  }
}

// --- Digging

struct DiggingTest : TileWorldViewTest {
  // The block is struck after 0.2 seconds and cleared around 0.8, so in steps of 0.02 the strike
  // falls near the 10th step and the end near the 40th.
  static constexpr world::StrikeArguments Dig{
      .Direction = foundation::Direction::Down, .FirstDuration = 0.2f, .TotalDuration = 0.8f};
  DiggingTest() {
    Show(MakeLevel({"  ", "#o"}));
    block = view->GetModelAt({0, 0});
  }
  BlockPhase Phase() const { return block->State.Value().Phase; }
  // Belongs to the level shown when it was fetched; after another Show it must be fetched again.
  std::shared_ptr<CellBlockModel> block;
};

TEST_F(DiggingTest, ABlockBreaksStepByStep) {
  EXPECT_TRUE(block->Strike.Execute(Dig));
  EXPECT_TRUE(block->IsBusy.Value());
  // Checks both sides of each limit: 0.18 seconds is too early for the strike and 0.22 is past it;
  // at 0.72 the block is still fading and at 0.96 it is gone.
  stage.Steps(9, 0.02f);
  EXPECT_EQ(Phase(), BlockPhase::Standing);
  stage.Steps(2, 0.02f);
  EXPECT_EQ(Phase(), BlockPhase::Struck);
  EXPECT_FALSE(block->IsBusy.Value());
  stage.Steps(25, 0.02f);
  EXPECT_EQ(Phase(), BlockPhase::Struck);
  stage.Steps(12, 0.02f);
  EXPECT_EQ(Phase(), BlockPhase::Cleared);
  EXPECT_FALSE(view->GetModelAt({1, 0})->Strike.Execute(Dig)) << "stone is too hard";
}

TEST_F(DiggingTest, ABlockStaysIfTheDiggingStopsInTime) {
  block->Strike.Execute(Dig);
  // Stops at 0.1 seconds, before the strike at 0.2. The two seconds that follow would reveal a
  // strike that was still pending.
  stage.Steps(5, 0.02f);
  EXPECT_TRUE(block->Finish.Execute());
  stage.Steps(100, 0.02f);
  EXPECT_EQ(Phase(), BlockPhase::Standing);
}

TEST_F(DiggingTest, ABlockDestroyedDuringTheDiggingDoesNotComeBack) {
  for (const bool isBlast : {true, false}) {
    Show(MakeLevel({"#"}));
    block = view->GetModelAt({0, 0});
    block->Strike.Execute(Dig);
    stage.Steps(5, 0.02f);
    isBlast ? block->Act.ForceExecute() : block->NotifyChanged();
    // Passes the 0.2 second mark, where a strike still under way would set the block back to
    // Struck. The loop then looks at every frame until well after 0.8.
    stage.Steps(6, 0.02f);
    for (int i = 0; i < 40; ++i) {
      EXPECT_EQ(Phase(), BlockPhase::Cleared);
      stage.Step(0.02f);
    }
  }
}

TEST_F(DiggingTest, BlocksOfTheNextLevelAreIntact) {
  block->Strike.Execute(Dig);
  stage.Steps(40, 0.02f);  // it is fading
  Show(MakeLevel({"#"}));
  block = view->GetModelAt({0, 0});
  // Runs 1.2 seconds, longer than a whole dig, so a leftover of the old one would reach the new
  // block.
  stage.Steps(60, 0.02f);
  EXPECT_EQ(Phase(), BlockPhase::Standing);
  for (auto* const shown : Scenes::FindAll<CellBlockView>()) {
    for (auto* const part : shown->GetObject().FindAllInChildren<SpriteRenderer>()) {
      EXPECT_EQ(part->Alpha(), 1);
      EXPECT_EQ(part->GetMaskInteraction(), MaskInteraction::None);
    }
  }
}

}  // namespace
}  // namespace board
