/*
 * Tests how progress travels from the current model through the store into files and back. Most
 * tests start a map, change its model directly or through `progress`, and let time pass with
 * stage.Step until the delayed save is due. They then look at what Saved reads through a store of
 * its own, or start the map again. Switching maps, resetting and jumping the clock show which
 * changes have to survive and which must not.
 */
#include "app/saved/progress_service.h"

#include <gmock/gmock.h>

#include "app/content/content_loader.h"
#include "app/saved/progress_data_store.h"
#include "app/saved/save_settings.h"
#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/objects/stage.h"
#include "foundation/ticks/time_shortcut.h"

namespace app {
namespace {

using engine::Files;
using testing::ElementsAre;
using testing::IsEmpty;

// The order of the members matters: `levels` refers to `store`, and `progress` to `levels`, so
// each is built after what it uses and destroyed before it. The constructor's body runs after all
// of them, so the keys are set when the catalog already exists.
struct ProgressTest : testing::Test {
  ProgressTest() {
    first.Key = "map_01";
    second.Key = "map_02";
  }
  ProgressModel& Model() { return *levels.Current().Value(); }
  bool HasFile(const std::string& name) { return Files::Exists(folder.Path() + "/" + name); }
  // As loaded by the next run of the program.
  ProgressData Saved(const std::string& profileKey, const std::string& levelKey) {
    return ProgressDataStore().Get(profileKey, levelKey);
  }

  engine::TemporaryFolder folder;
  engine::Stage stage;
  SaveSettings phrases;
  ContentLoader first, second;
  MapCatalog maps{{first, second}};
  ProgressDataStore store;
  LevelStateHolder levels{store};
  ProgressService progress{levels};
};

// GetAll has an entry for each map of the catalog, although nothing has been saved yet, while a
// key outside the catalog throws.
TEST_F(ProgressTest, OnlyTheFirstMapIsOpenAtTheStart) {
  const auto& all = store.GetAll("Local");
  EXPECT_EQ(all.size(), 2u);
  EXPECT_TRUE(all.at("map_01").IsOpen());
  EXPECT_FALSE(all.at("map_02").IsOpen());
  EXPECT_THROW(store.Get("Local", "map_03"), engine::KeyMissingError);
}

TEST_F(ProgressTest, SeveralChangesAreSavedOnce) {
  levels.Start(first, "Local");
  EXPECT_EQ(Model().OpenedCells.Count(), 9);
  Model().AddCell({3, 0});
  Model().AddCell({3, 0});
  // The second change, at 1.5 seconds, restarts the delay of 2 seconds. Nothing is written by 3
  // seconds, though the first change alone would have been due at 2; the save comes at 3.5, before
  // the check at 4.
  stage.Step(1.5f);
  progress.MergeStat(StatRecord::CreateCompleted("cave", 5, false));
  stage.Step(1.5f);
  EXPECT_FALSE(HasFile("Local.map_01.sav"));
  stage.Step(1);
  // The 9 cells open at the start and one more: adding {3, 0} twice counts once.
  EXPECT_EQ(Saved("Local", "map_01").OpenedCells.size(), 10u);
  EXPECT_EQ(Saved("Local", "map_01").Stats.front().Value, 5);
  EXPECT_THAT(Saved("Production", "map_01").Stats, IsEmpty());
}

TEST_F(ProgressTest, AnUnreadableFolderCountsAsEmpty) {
  levels.Start(first, "Local");
  Model().AddCell({3, 0});
  stage.Step(3);
  // Shows that a file is there, so that the false below can only come from the failing list.
  EXPECT_TRUE(ProgressDataStore::HasFiles("Local"));
  const engine::LogCapture log;
  const engine::FileFault fault("list");
  EXPECT_FALSE(ProgressDataStore::HasFiles("Local"));
  EXPECT_EQ(log.Count(engine::LogLevel::Error), 1);
}

TEST_F(ProgressTest, AMapIsStillSavedAfterLeavingIt) {
  levels.Start(first, "Local");
  progress.MergeFlag(FlagRecord::CreateSet("lamp"));
  const ProgressModel* const model = &Model();
  levels.Start(first, "Local");
  // The same address means that Start has kept the model, along with its unsaved flag, instead of
  // loading another.
  EXPECT_EQ(&Model(), model);
  levels.Start(second, "Local");
  stage.Step(3);
  EXPECT_THAT(Saved("Local", "map_01").Flags, ElementsAre(FlagRecord::CreateSet("lamp")));
  levels.Start(first, "Local");
  EXPECT_TRUE(progress.GetFlag("lamp").IsSet);
}

TEST_F(ProgressTest, ACopyOfAMapBeginsWithItsProgress) {
  const auto hasWon = [&] { return progress.GetStat("cave").IsCompleted(); };
  levels.Start(first, "Shared 1");
  progress.MergeStat(StatRecord::CreateCompleted("cave", 3, false));
  // Replacing the model passes the win to the store, where ResetAll finds it to copy.
  levels.Restore(first);
  levels.ResetAll("Local", "Shared 1");
  levels.Start(first, "Local");
  EXPECT_TRUE(hasWon());
  // Removes the cave from the copy in \"Local\" only.
  Model().Sync({"lake"});
  levels.Start(first, "Shared 1");
  EXPECT_TRUE(hasWon()) << "although the copy has no cave anymore";
}

TEST_F(ProgressTest, AChestFromTheFutureStartsOverOnlyOnce) {
  levels.Start(first, "Local");
  progress.MergeTimed(TimedRecord::Start("chest", 60));
  levels.Start(second, "Local");
  engine::SavedState::Save();
  engine::Clock::JumpWallClock(engine::TimeSpan::FromDays(-300));
  levels.Start(first, "Local");
  // Taken before the steps: if the check that runs every second restarted the chest again,
  // StartedAt would be later than this.
  const auto now = foundation::TimeShortcut::Now();
  stage.Step(3);
  EXPECT_EQ(Saved("Local", "map_01").Timers.at(0).StartedAt, now);
}

TEST_F(ProgressTest, DeletedProgressDoesNotComeBack) {
  levels.Start(first, "Local");
  progress.MergeFlag(FlagRecord::CreateSet("lamp"));
  engine::SavedState::Save();
  // Leaves an unsaved change behind, so that ResetAll has both a file to delete and a pending save
  // to drop.
  progress.MergeFlag(FlagRecord::CreateSet("door"));
  levels.ResetAll();
  EXPECT_FALSE(progress.GetFlag("lamp").IsSet);
  stage.Step(3);
  EXPECT_FALSE(HasFile("Local.map_01.sav"));
}

TEST_F(ProgressTest, TheOpenBoardOfTheEditorIsNeverSaved) {
  levels.Restore(first);
  EXPECT_EQ(Model().OpenedCells.Count(), 2500);
  Model().MergeFlag(FlagRecord::CreateSet("lamp"));
  stage.Step(3);
  // Replaces the changed editor model, which would be the moment to save it if its changes were
  // watched.
  levels.Start(first, "Local");
  EXPECT_EQ(Model().OpenedCells.Count(), 9);
  EXPECT_THAT(Files::FilesIn(folder.Path()), IsEmpty());
}

TEST_F(ProgressTest, APendingStatIsMergedBeforeTheNextOne) {
  levels.Start(first, "Local");
  progress.SetPendingStat(StatRecord::CreateCompleted("cave", 3, false));
  EXPECT_EQ(Model().CompletedCount().Value(), 0);
  // Setting the lake merges the waiting cave, so the count goes from 0 to 1 while the lake itself
  // waits.
  progress.SetPendingStat(StatRecord::CreateCompleted("lake", 1, false));
  EXPECT_EQ(Model().CompletedCount().Value(), 1);
  EXPECT_EQ(progress.GetStat("cave").Value, 3);
  levels.Start(second, "Local");
  levels.Start(first, "Local");
  // The lake was still pending when the map was left, so it has to come back with the loaded model
  // to be committed here.
  progress.CommitPendingStat();
  EXPECT_EQ(progress.GetStat("lake").Value, 1);
  EXPECT_FALSE(Model().PendingStat.Value());
}

TEST_F(ProgressTest, StatsFollowTheObjectsOfTheMap) {
  levels.Start(first, "Local");
  progress.MergeStat(StatRecord::CreateCompleted("cave", 3, false));
  progress.MergeStat(StatRecord::CreateCompleted("gone", 3, false));
  // Drops \"gone\", adds \"new\" with a default record and leaves \"cave\" as it was; the
  // completed count no longer includes \"gone\".
  Model().Sync({"new", "cave"});
  EXPECT_EQ(Model().Stats.Count(), 2);
  EXPECT_EQ(Model().Stats["cave"].Value, 3);
  EXPECT_EQ(Model().Stats["new"], StatRecord::CreateDefault("new"));
  EXPECT_EQ(Model().CompletedCount().Value(), 1);
}

TEST_F(ProgressTest, RecordsAreNewWithoutAMap) {
  progress.SetPendingStat(StatRecord::CreateStarted("cave"));
  // This status comes from the new record that GetStat creates, as the pending one was dropped for
  // want of a model.
  EXPECT_EQ(progress.GetStat("cave").Status, StatRecord::Started);
  EXPECT_EQ(progress.GetTimed("gate").Kind, TimedRecord::Created);
  EXPECT_THROW(progress.GetTimed(""), engine::ArgumentError);
}

}  // namespace
}  // namespace app
