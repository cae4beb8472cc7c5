/*
 * Checks how chests and flags reflect their records, and when the change log notifies its
 * listeners. The fixture builds an object from its prefab with the parameters a test needs, and
 * tests of chests then change records in a progress model, step the stage to let time pass, and
 * read the visible indicator from the children. The log test needs no stage: it counts the
 * notifications of two lists.
 */
#include "board/board_objects.h"

#include <gmock/gmock.h>

#include "engine/assets/assets.h"
#include "engine/assets/instantiate.h"
#include "engine/base/clock.h"
#include "engine/objects/stage.h"

namespace board {
namespace {

using namespace engine;
using app::FlagRecord;
using app::ProgressModel;
using app::TimedRecord;

struct BoardObjectsTest : testing::Test {
  // The prefab path also serves as the object's id. A parameter left out of the map falls back to
  // its default, as the flag test relies on.
  template <class T>
  T& Make(const char* prefab, std::map<std::string, std::optional<std::string>> params) {
    T& object = Instantiate(*Assets::Find<GameObject>(prefab)).Get<T>();
    object.Initialize(definition, {.Id = prefab, .Params = std::move(params)}, definition, nullptr);
    return object;
  }

  // Joins the names of the children that are active and more than 0.9 wide. A child that is active
  // but scaled down counts as hidden, so a finished change leaves exactly one name.
  static std::string Shown(const TimedBoardObject& chest) {
    std::string names;
    for (int i = 0; i < chest.GetObject().ChildCount(); ++i) {
      const GameObject& child = chest.GetObject().Child(i);
      if (child.IsActive() && child.GetTransform().LocalScale().x > 0.9f) names += child.Name();
    }
    return names;
  }

  Stage stage;
  app::WorldObjectDefinition definition;
  ProgressModel progress{nullptr, app::ProgressData()};
};

TEST_F(BoardObjectsTest, AChestShowsItsProgress) {
  auto& chest = Make<TimedBoardObject>("map_parts/things/chest", {{"timer", "old"}});
  const auto shown = [&] { return Shown(chest); };
  // BindRecords needs the record to exist. The second timer is there to show that the chest
  // ignores other keys.
  progress.EnsureTimed("old");
  progress.EnsureTimed("other");
  chest.BindRecords(progress.Timers);
  EXPECT_EQ(shown(), "shut");

  progress.MergeTimed(TimedRecord::Complete("other", 5));
  progress.MergeTimed(TimedRecord::Start("old", 5));
  // 48 steps of 0.1 s make 4.8 s, just short of the timer's 5 s. The next 18 reach 6.6 s, past its
  // end.
  stage.Steps(48, 0.1f);
  EXPECT_EQ(shown(), "shut");
  stage.Steps(18, 0.1f);
  EXPECT_EQ(shown(), "full") << "within a second";
  progress.MergeTimed(TimedRecord::Complete("old", 5));
  stage.Steps(8, 0.1f);
  EXPECT_EQ(shown(), "empty");

  EXPECT_THROW(TimedBoardObject::IndicatorTypeOf({.Id = "old", .Kind = 3}), OutOfRangeError);
}

TEST_F(BoardObjectsTest, AChestStartedOnAnEarlierVisitGetsReady) {
  auto& chest = Make<TimedBoardObject>("map_parts/things/chest", {{"timer", "old"}});
  // The timer runs before the chest is bound, so binding must take up the present record and not
  // wait for a change.
  progress.MergeTimed(TimedRecord::Start("old", 1));
  chest.BindRecords(progress.Timers);
  EXPECT_EQ(Shown(chest), "shut");
  stage.Steps(26, 0.1f);
  EXPECT_EQ(Shown(chest), "full");
}

TEST_F(BoardObjectsTest, AChestGetsReadyWhileTheDeviceSleeps) {
  auto& chest = Make<TimedBoardObject>("map_parts/things/chest", {{"timer", "old"}});
  progress.MergeTimed(TimedRecord::Start("old", 3600));
  chest.BindRecords(progress.Timers);
  // Two hours exceed the 3600 s of the timer, so a chest that added up frame times would still be
  // shut.
  Clock::Advance(TimeSpan::FromHours(2));  // without any frames in between
  stage.Steps(16, 0.1f);
  EXPECT_EQ(Shown(chest), "full");
}

TEST_F(BoardObjectsTest, AFlagPaysTheAmountInItsRecord) {
  auto& flag = Make<FlagBoardObject>("map_parts/things/flag", {{"amount", "25"}});
  EXPECT_EQ(flag.GetAmount(), 25);
  EXPECT_EQ(Make<FlagBoardObject>("map_parts/things/flag", {}).GetAmount(), 5) << "a new one";
  int value = 0;
  for (const auto& [key, expected] : {std::pair("min", 5), std::pair("step", 5), std::pair("max", 300)}) {
    EXPECT_TRUE(foundation::ParamReader::TryGetInt(*flag.FindParamDefinition("amount")->Spec, key, value));
    EXPECT_EQ(value, expected) << key;
  }
}

TEST(BoardChangeLog, PublishesOnlyChanges) {
  const foundation::AmountDefaults prices;
  BoardChangeLog log(prices);
  Owner owner;
  int changes = 0;
  log.TimedCells.CountChanged().Subscribe(owner, [&] { ++changes; });
  log.FlagCells.CountChanged().Subscribe(owner, [&] { ++changes; });
  // Returns the count and resets it, so each expectation covers only the calls since the last one.
  const auto after = [&] { return std::exchange(changes, 0); };

  const TimedRecord record = TimedRecord::Start("old", 5);
  log.SetTimedCell({1, 1}, record);
  log.SetTimedCell({2, 1}, record);
  EXPECT_EQ(after(), 2);
  log.SetTimedCell({1, 1}, record);
  EXPECT_EQ(after(), 0);
  // A changed record is removed and then added, which makes two notifications and moves the cell
  // behind {2, 1}.
  log.SetTimedCell({1, 1}, record.SkipAhead(3));
  EXPECT_EQ(after(), 2);
  EXPECT_EQ(log.TimedCells[1].Cell, Vec2Int(1, 1)) << "it comes in again at the end";

  log.SetFlagCell({1, 1}, FlagRecord::Create("a"), 5);
  log.SetFlagCell({1, 1}, FlagRecord::Create("a"), 10);
  EXPECT_EQ(after(), 1) << "a different payment alone is no change";

  // The repeated cell is stored once, so a single removal takes it out and leaves {2, 1}.
  for (const Vec2Int cell : {Vec2Int{1, 1}, Vec2Int{2, 1}, Vec2Int{1, 1}}) log.AddMarkedCell(cell);
  log.RemoveMarkedCell({1, 1});
  EXPECT_EQ(log.MarkedCells.Count(), 1);
}

}  // namespace
}  // namespace board
