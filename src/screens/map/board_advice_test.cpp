/*
 * Walks one map from an empty board to its end and checks the text shown after each change. The
 * component polls on a timer, so Said waits before it reads the speaker. The steps build on one
 * another: cells, preferences and the last heard text carry over, so their order must be kept.
 */
#include "screens/map/board_advice.h"

#include "screens/map/screens_for_test.h"

namespace ui {
namespace {

using app::FlagRecord;
using app::StatRecord;
using app::TimedRecord;

struct BoardAdviceTest : ScreensTest {
  BoardAdviceTest() {
    // Enough energy to open cells, so advice.rest stays away until the amount is set to 1.
    run.SetAmount(AmountKind::Energy, 20);
    run.container.Bind<board::BoardSignals>();
    Make<BoardAdvice>("windows/map_advice");
  }
  // The key of the text that is shown now.
  std::string Said() {
    // Covers the wait of up to 1 second for the next check and the fade of 0.3 seconds, after
    // which a silent speaker is inactive.
    Wait(1.5f);
    return Part("speaker").IsActive() ? Part("words").Get<app::LocalizedKeyText>().Key() : "";
  }

  board::BoardChangeLog& cells = run.Get<board::BoardChangeLog>();
};

TEST_F(BoardAdviceTest, ExplainsEachThingWhenItFirstMatters) {
  EXPECT_EQ(Said(), "") << "there is no map yet";
  run.Get<board::BoardSignals>().Tiles.Add(std::make_shared<board::TileModel>());
  cells.AddMarkedCell({3, 0});
  EXPECT_EQ(Said(), "advice.empty");
  run.Get<board::BoardSignals>().Objects.Add(engine::GameObject::Create("lamp").Add<board::BoardObjectBase>());
  EXPECT_EQ(Said(), "advice.energy");
  cells.SetFlagCell({3, 1}, FlagRecord::Create("flag"), 5);
  EXPECT_EQ(Said(), "advice.stars");
  cells.SetFlagCell({3, 1}, FlagRecord::CreateSet("flag"), 5);
  cells.SetStatCell({2, 5}, StatRecord::CreateStarted("cave"));
  EXPECT_EQ(Said(), "advice.door");
  cells.SetStatCell({2, 5}, StatRecord::CreateCompleted("cave", 2, false));
  EXPECT_EQ(Said(), "");

  cells.SetTimedCell({5, 3}, TimedRecord::Create("chest"));
  EXPECT_EQ(Said(), "advice.coins");
  cells.SetTimedCell({5, 3}, TimedRecord::Start("chest", 600));
  EXPECT_EQ(Said(), "advice.gems");
  // A waiting time of 0 is over at once, as the end time need only be no later than now.
  cells.SetTimedCell({5, 3}, TimedRecord::Start("chest", 0));
  EXPECT_EQ(Said(), "advice.ready");
  cells.SetTimedCell({5, 3}, TimedRecord::Complete("chest", 600));
  EXPECT_EQ(Said(), "");

  run.SetAmount(AmountKind::Energy, 1);
  EXPECT_EQ(Said(), "advice.rest") << "later, too";
  Press("speaker");
  EXPECT_EQ(Said(), "");

  cells.RemoveMarkedCell({3, 0});  // the last rubble
  EXPECT_EQ(Said(), "") << "the stars are not counted yet";
  run.Get<BoardObjectSignals>().StarsOverlooked.Set(1);
  EXPECT_EQ(Said(), "advice.overlooked");
  run.Get<BoardObjectSignals>().StarsOverlooked.Set(0);
  EXPECT_EQ(Said(), "advice.done");
  cells.SetTimedCell({9, 9}, TimedRecord::Create("deepChest"));
  EXPECT_EQ(Said(), "advice.coins");
  Press("speaker");
  // The new component has heard nothing yet, so its silence must come from the stored key.
  Make<BoardAdvice>("windows/map_advice");  // as after the next level
  EXPECT_EQ(Said(), "") << "the player knows";
}

}  // namespace
}  // namespace ui
