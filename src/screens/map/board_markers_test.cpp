/*
 * Checks the markers by changing the BoardChangeLog and the wallet, then looking at the objects
 * made from the prefab. Old markers fade before they are destroyed, so tests wait half a second
 * before they count or look for parts by name.
 */
#include "screens/map/board_markers.h"

#include "screens/map/screens_for_test.h"

namespace ui {
namespace {

using namespace engine;
using app::FlagRecord;
using app::StatRecord;
using app::TimedRecord;
using testing::HasSubstr;

constexpr Vec2Int Cell{2, 1};

struct BoardMarkersTest : ScreensTest {
  BoardMarkersTest() {
    Make<BoardMarkerManager>("map_parts/markers");
    // The flags count the current kind of the wallet, so it has to be the one the tests change.
    run.Get<app::Wallet>().CurrentKind = foundation::AmountKind::Stars;
  }
  // Also counts markers that are still fading out.
  template <class T>
  int Count() {
    return static_cast<int>(made->FindAllInChildren<T>().size());
  }

  board::BoardChangeLog& cells = run.Get<board::BoardChangeLog>();
};

TEST_F(BoardMarkersTest, ACellShowsItsPriceUntilItIsOpen) {
  cells.AddMarkedCell(Cell);
  auto& group = made->FindInChildren<AmountPopupMarker>()->Get<CanvasGroup>();
  EXPECT_THAT(Text("cost"), HasSubstr("2"));
  // The marker waits 0.5 seconds and fades in for 0.2: at 0.4 it is still invisible, at 0.9 fully
  // there.
  Wait(0.4f);
  EXPECT_EQ(group.Alpha(), 0);
  Wait(0.5f);
  EXPECT_EQ(group.Alpha(), 1);
  cells.RemoveMarkedCell(Cell);
  // Removing a cell that is no longer listed must do no harm.
  cells.RemoveMarkedCell(Cell);
  Wait(0.5f);
  EXPECT_EQ(Count<AmountPopupMarker>(), 0);

  cells.AddMarkedCell(Cell);
  cells.Clear();  // another map
  Wait(0.5f);
  EXPECT_EQ(Count<AmountPopupMarker>(), 0);
}

TEST_F(BoardMarkersTest, ALevelShowsItsStarsAndWhetherTreasureIsLeft) {
  cells.SetStatCell(Cell, StatRecord::CreateStarted("cave"));
  EXPECT_TRUE(Part("open").IsActive());
  cells.SetStatCell(Cell, StatRecord::CreateCompleted("cave", 2, false));
  // Lets the marker of the started level go, or there would be two with parts of the same names.
  Wait(0.5f);
  EXPECT_EQ(Count<FlagsMarker>(), 1);
  EXPECT_FALSE(Part("open").IsActive());
  for (const auto& [part, isShown] :
       {std::pair{"pip 1", true}, {"pip 2", true}, {"pip 3", false}, {"more", true}, {"done", true}}) {
    EXPECT_EQ(Part(part).IsActive(), isShown) << part;
  }
}

TEST_F(BoardMarkersTest, AFlagCountsUpToItsGoalThenCallsForAttention) {
  auto& stars = run.Get<app::Wallet>().GetCurrent();
  stars.Set({AmountKind::Stars, 9, 0});
  cells.SetFlagCell(Cell, FlagRecord::Create("flag"), 15);
  // Reads the scale at each call, as the pulse changes it.
  const auto sign = [&] { return Part("flag sign").GetTransform().LocalScale().x; };
  Wait(1);
  EXPECT_EQ(Text("counted"), "<color=#8fa1b8>9</color>/<color=#ffd27a>15</color>");
  EXPECT_TRUE(Part("on the way").IsActive() && !Part("goal").IsActive());
  EXPECT_EQ(sign(), 1);
  stars.Set({AmountKind::Stars, 15, 0});
  // Within the first 0.9 seconds the pulse is still growing, so the scale is above 1.
  Wait(0.5f);
  EXPECT_TRUE(!Part("on the way").IsActive() && Part("goal").IsActive());
  EXPECT_GT(sign(), 1);
  // A flag that is set needs no marker, so the new entry only takes the old one away.
  cells.SetFlagCell(Cell, FlagRecord::CreateSet("flag"), 15);
  Wait(0.5f);
  EXPECT_EQ(Count<GoalCounterMarker>(), 0);
}

TEST_F(BoardMarkersTest, AChestCountsDownThenCallsForAttention) {
  cells.SetTimedCell(Cell, TimedRecord::Create("chest"));
  EXPECT_TRUE(Part("waiting").IsActive());
  cells.SetTimedCell(Cell, TimedRecord::Start("chest", 5));
  // 5 seconds less 2 leave 0:03; the 4 more below pass the end, though the record itself still
  // says Running.
  Wait(2);
  EXPECT_TRUE(Part("running").IsActive());
  EXPECT_EQ(Text("time left"), "0:03");
  EXPECT_TRUE(Part("hourglass").Get<Animator>().GetBool("running"));
  Wait(4);
  EXPECT_FALSE(Part("running").IsActive());
  EXPECT_TRUE(Part("ready").IsActive());
  cells.SetTimedCell(Cell, TimedRecord::Complete("chest", 5));
  Wait(0.5f);
  EXPECT_EQ(Count<TimedMarker>(), 0);
}

}  // namespace
}  // namespace ui
