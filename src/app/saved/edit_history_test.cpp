#include "app/saved/edit_history.h"

#include <gmock/gmock.h>

#include "engine/base/files.h"
#include "engine/objects/stage.h"

namespace app {
namespace {

using testing::Eq;
using testing::Optional;

struct EditHistoryTest : testing::Test {
  // After the program has ended somehow, and began anew.
  std::optional<std::string> DraftOfLastTime() {
    engine::WorkerJob::WaitForAll();
    return EditHistory().FindDraft("level");
  }

  engine::TemporaryFolder folder;
  engine::Stage stage;
  EditHistory history;
};

TEST_F(EditHistoryTest, OnlyWhatWasNeitherSavedNorGivenUpIsFoundAgain) {
  history.Begin("level", "hall");
  EXPECT_EQ(DraftOfLastTime(), std::nullopt);
  history.Add("hall, door");
  EXPECT_TRUE(history.HasChanged());
  EXPECT_THAT(DraftOfLastTime(), Optional(Eq("hall, door")));
  history.MarkSaved("level");
  EXPECT_FALSE(history.HasChanged());
  EXPECT_EQ(DraftOfLastTime(), std::nullopt);
  history.Add("hall, door, lamp");
  history.GiveUp();
  EXPECT_EQ(history.FindDraft("level"), std::nullopt);
  EXPECT_EQ(DraftOfLastTime(), std::nullopt);
}

TEST_F(EditHistoryTest, ADraftOfLastTimeHasChangedFromTheStart) {
  history.Begin("level", "hall");
  history.Add("hall, door");
  engine::WorkerJob::WaitForAll();
  EditHistory next;
  next.Begin("level", next.FindDraft("level").value());
  EXPECT_TRUE(next.HasChanged());
}

TEST_F(EditHistoryTest, StepsBackToTheBeginning) {
  history.Begin("level", "a");
  for (const char* step : {"b", "b", "c"}) history.Add(step);
  EXPECT_THAT(history.StepBack(), Optional(Eq("b")));
  EXPECT_THAT(history.StepBack(), Optional(Eq("a")));
  EXPECT_FALSE(history.CanStepBack.Value());
  EXPECT_EQ(history.StepBack(), std::nullopt);
  EXPECT_FALSE(history.HasChanged());
}

}  // namespace
}  // namespace app
