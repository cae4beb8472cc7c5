/*
 * Plays through editing sessions and looks at what the next run of the program would find. The
 * history under test writes its drafts to a temporary folder through the worker, and a fresh
 * EditHistory reads them back. The texts are plain words, since a history compares and stores them
 * without knowing their format.
 */
#include "app/saved/edit_history.h"

#include <gmock/gmock.h>

#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/objects/stage.h"
#include "engine/streams/worker.h"

namespace app {
namespace {

using testing::Eq;
using testing::Optional;

// Takes the place of a level parser: one text fails the way a broken file would.
std::shared_ptr<std::string> Parse(std::string_view text) {
  if (text == "damaged") throw engine::FormatError("no draft");
  return std::make_shared<std::string>(text);
}

struct EditHistoryTest : testing::Test {
  // As found by the next run of the program.
  std::optional<std::string> DraftOfLastTime() {
    // Without waiting, the draft could come from the map of unwritten ones, and the file would go
    // untested.
    engine::WorkerJob::WaitForAll();
    const auto draft = EditHistory().FindDraft("level", &Parse);
    return draft ? std::optional(*draft) : std::nullopt;
  }

  engine::TemporaryFolder folder;
  engine::Stage stage;
  EditHistory history;
};

TEST_F(EditHistoryTest, FindsOnlyDraftsThatWereNeitherSavedNorDiscarded) {
  history.Begin("level", "hall");
  EXPECT_EQ(DraftOfLastTime(), std::nullopt);
  history.Add("hall, door");
  EXPECT_TRUE(history.HasChanged());
  EXPECT_THAT(DraftOfLastTime(), Optional(Eq("hall, door")));
  history.MarkSaved("level", history.LastStep());
  EXPECT_FALSE(history.HasChanged());
  EXPECT_EQ(DraftOfLastTime(), std::nullopt);
  // Taken before the lamp is added, as if the player went on editing while the level was being
  // saved.
  const std::string step = history.LastStep();
  history.Add("hall, door, lamp");
  history.MarkSaved("level", step);
  EXPECT_TRUE(history.HasChanged()) << "since saving began";
  EXPECT_THAT(DraftOfLastTime(), Optional(Eq("hall, door, lamp")));
  history.GiveUp();
  // Asked without waiting for the worker: a deletion that has yet to reach the disk must already
  // count.
  EXPECT_EQ(history.FindDraft("level", &Parse), nullptr);
  EXPECT_EQ(DraftOfLastTime(), std::nullopt);
}

TEST_F(EditHistoryTest, TheDraftOfACopyLeadsToCopies) {
  history.Begin("remix", R"({"id":"map"})");
  history.MarkSaved("level", history.LastStep(), {{"map", "my map"}, {"cave", "my cave"}});
  // The steps keep the old ids, and the draft gets the new ones. "my map" contains "map", "cave"
  // occurs twice, and "lake" has no new id and must stay.
  history.Add(R"({"id":"map","doors":["cave","cave","lake"]})");
  EXPECT_THAT(DraftOfLastTime(), Optional(Eq(R"({"id":"my map","doors":["my cave","my cave","lake"]})")));
}

TEST_F(EditHistoryTest, ARestoredDraftCountsAsChanged) {
  history.Begin("level", "hall");
  history.Add("hall, door");
  engine::WorkerJob::WaitForAll();
  EditHistory next;
  // FindDraft runs before the body of Begin, as its result is an argument, so Begin already knows
  // that it continues a draft.
  next.Begin("level", *next.FindDraft("level", &Parse));
  EXPECT_TRUE(next.HasChanged());

  history.Add("damaged");
  engine::WorkerJob::WaitForAll();
  const engine::LogCapture log;
  EXPECT_EQ(next.FindDraft("level", &Parse), nullptr);
  // The failed search has reset the flag, so this text counts as saved.
  next.Begin("level", "something new");
  EXPECT_FALSE(next.HasChanged());
}

TEST_F(EditHistoryTest, WritesOnlyTheNewestDraftToASlowDisk) {
  history.Begin("level", "");
  // Twice as many steps as are kept. Drafts in between may be skipped, but the last must reach the
  // file.
  for (int i = 1; i <= 200; ++i) history.Add(std::to_string(i));
  EXPECT_THAT(DraftOfLastTime(), Optional(Eq("200")));
}

TEST_F(EditHistoryTest, WorksIfDraftsCannotBeSaved) {
  // A file with the name of the drafts folder keeps that folder from being created. Editing must
  // go on regardless.
  engine::Files::Write(folder.Path() + "/drafts", "in the way");
  const engine::LogCapture log;
  history.Begin("level", "a");
  history.Add("b");
  history.GiveUp();
  engine::WorkerJob::WaitForAll();
  EXPECT_FALSE(history.HasChanged());
}

TEST_F(EditHistoryTest, ContinuesAfterATestPlay) {
  // Returning with "b" matches the last step, so "a" can still be reached. The other text replaces
  // all steps, which leaves nothing to undo.
  for (const char* const saved : {"b", "b under another name"}) {
    history.Begin("level", "a");
    history.Add("b");
    history.MarkSaved("level", history.LastStep());
    history.Begin("level", saved);
    EXPECT_FALSE(history.HasChanged());
    EXPECT_EQ(history.StepBack().has_value(), saved == std::string("b"));
  }
}

TEST_F(EditHistoryTest, StepsBackToTheBeginning) {
  history.Begin("level", "a");
  // The second "b" adds no step, so two steps back lead from "c" to "a".
  for (const char* step : {"b", "b", "c"}) history.Add(step);
  EXPECT_THAT(history.StepBack(), Optional(Eq("b")));
  EXPECT_THAT(history.StepBack(), Optional(Eq("a")));
  EXPECT_FALSE(history.CanStepBack.Value());
  EXPECT_EQ(history.StepBack(), std::nullopt);
  // "a" is what Begin took as saved, so coming back to it also deletes the draft.
  EXPECT_FALSE(history.HasChanged());
  EXPECT_EQ(DraftOfLastTime(), std::nullopt);
}

}  // namespace
}  // namespace app
