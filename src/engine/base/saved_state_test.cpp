/*
 * Checks that saved files agree with each other through kills, full disks, damage and failing
 * parts. The fixture holds two values that Buy changes together, so their sum stays 100 and a file
 * from another save shows up as a wrong sum. Tests change the values, touch the parts, save, and
 * read the files back through Load, often while a FileFault makes one step fail.
 */
#include "engine/base/saved_state.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/file.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// A purse and a shelf: buying moves one unit from the first to the second.
struct SavedStateTest : testing::Test {
  void Buy() {
    --coins;
    ++goods;
    purse.Touch();
    shelf.Touch();
  }
  // Gives -1 if no version could be read. std::stoi throws for text without a number, which makes
  // SavedState::Load turn to the previous version.
  static int Load(const std::string& name) {
    int value = -1;
    SavedState::Load(name, [&](const std::string& text) { value = std::stoi(text); });
    return value;
  }
  std::string Path(const std::string& name) const { return folder.Path() + "/" + name; }

  // Declared before the parts and so destroyed after them: a part saves pending changes when it
  // ends and still needs the folder, coins and goods.
  TemporaryFolder folder;
  LogCapture log;
  int coins = 100, goods = 0;
  SavedState::Part purse{2, [this](auto& files) { files["purse"] = std::to_string(coins); }};
  SavedState::Part shelf{2, [this](auto& files) { files["shelf"] = std::to_string(goods); }};
};

TEST_F(SavedStateTest, FilesAgreeWheneverTheProgramIsKilled) {
  namespace fs = std::filesystem;
  const TemporaryFolder moments;
  Files::SetDataFolder(folder.Path());
  int count = 0;
  {
    // Copies the folder at each step it reports, as a kill at that moment would leave it. The
    // scope ends the watch before the copies are read.
    const FileWatch watch(
        [&] { fs::copy(folder.Path(), moments.Path() + "/" + std::to_string(count++), fs::copy_options::recursive); });
    for (int i = 0; i < 3; ++i) {
      Buy();
      EXPECT_TRUE(SavedState::Save());
    }
  }
  // Without enough copies the loop below would prove little.
  EXPECT_GT(count, 40);
  int bought = 0;
  for (int i = 0; i < count; ++i) {
    Files::SetDataFolder(moments.Path() + "/" + std::to_string(i));
    const int left = Load("purse"), got = Load("shelf");
    // Only early copies may lack both files. Later, -1 + -1 = -2 fails the sum below.
    if (left < 0 && got < 0 && i < 15) continue;  // before the first save
    EXPECT_EQ(left + got, 100) << "before step " << i;
    EXPECT_GE(got, bought) << "saved values never decrease";
    bought = got;
  }
  EXPECT_EQ(bought, 3);
}

TEST_F(SavedStateTest, AFullDiskLeavesAllFilesAsTheyWereAndLosesNothing) {
  Buy();
  SavedState::Save();
  Buy();
  // Each pair breaks another step of the save. The files keep 99 and 1 from the first save while
  // 98 and 2 stay pending.
  for (const auto& [step, place] : {std::pair("create", ""), {"write", "shelf"}, {"rename", "/saved"}}) {
    const FileFault fault(step, place);
    EXPECT_FALSE(SavedState::Save());
    EXPECT_TRUE(SavedState::IsFailing());
    EXPECT_EQ(Load("purse"), 99);
    EXPECT_EQ(Load("shelf"), 1);
  }
  // Succeeds without another Touch, so the failed saves kept the changes pending.
  EXPECT_TRUE(SavedState::Save());
  EXPECT_EQ(Load("purse"), 98);
  EXPECT_EQ(Load("shelf"), 2);
}

TEST_F(SavedStateTest, ADamagedFileIsSetAsideAndReplacedByThePreviousOne) {
  for (const char* damage : {"", "no number"}) {
    for (int i = 0; i < 2; ++i) {
      Buy();
      SavedState::Save();
    }
    Files::Write(Path("purse"), damage);
    // In the first round 99 and then 98 were saved; with 98 damaged, the previous 99 is coins + 1.
    EXPECT_EQ(Load("purse"), coins + 1);
    Buy();
    {
      const FileFault fault("rename", ".damaged");
      EXPECT_FALSE(SavedState::Save());
      EXPECT_EQ(Files::Read(Path("purse")), damage) << "it may be the only copy";
    }
    EXPECT_TRUE(SavedState::Save());
    EXPECT_EQ(Load("purse"), coins);
  }
  EXPECT_EQ(Files::Read(Path("purse.damaged2")), "no number");
  EXPECT_THAT(Files::FilesIn(folder.Path()),
              ElementsAre("purse", "purse.before", "purse.damaged", "purse.damaged2", "shelf", "shelf.before"));
}

TEST_F(SavedStateTest, APartThatFailsDoesNotPreventTheOthersFromBeingSaved) {
  SavedState::Part broken(0, [](auto&) { throw Error("no words for it"); });
  broken.Touch();
  Buy();
  EXPECT_TRUE(SavedState::Save());
  EXPECT_EQ(Load("shelf"), 1);
  EXPECT_THAT(log.Texts(), testing::Contains(HasSubstr("no words for it")));
}

TEST_F(SavedStateTest, PartsThatChangeDuringASaveAreWrittenAgain) {
  // Changes the purse while a save is collecting. If the purse was collected before, its 100 is
  // out of date and must be written again.
  SavedState::Part bill(2, [this](auto& files) {
    files["bill"] = "1";
    --coins;
    purse.Touch();
  });
  purse.Touch();
  bill.Touch();
  SavedState::Save();
  EXPECT_EQ(Load("purse"), 99);
}

TEST_F(SavedStateTest, ASlowDiskBlocksNothingAndAFullOneIsRetried) {
  SavedState::WriteInBackground(true);
  SavedState::Part note{0, [](auto& files) { files["note"] = "milk"; }};
  {
    const FileFault fault("write", "note");
    note.Touch();
    SavedState::SaveWhatIsDue();
    EXPECT_FALSE(note.HasChanged());
    // The background result is noticed only by later calls, so this polls, for 5000 rounds at
    // most.
    for (int i = 0; i < 5000 && !SavedState::IsFailing(); ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      SavedState::SaveWhatIsDue();
    }
    EXPECT_TRUE(note.HasChanged());
  }
  note.Touch();
  SavedState::SaveWhatIsDue();
  std::string text;
  SavedState::Load("note", [&](const std::string& found) { text = found; });
  EXPECT_EQ(text, "milk") << "a reader waits for it";
  EXPECT_FALSE(SavedState::IsFailing());
  // The switch is static and would otherwise stay on for later tests.
  SavedState::WriteInBackground(false);
}

TEST_F(SavedStateTest, OnlyOneProgramCanUseTheFolder) {
  // flock locks belong to the opened file, so a second open in this process conflicts like another
  // program's.
  const int other = ::open(Path("lock").c_str(), O_RDWR | O_CREAT, 0644);
  ::flock(other, LOCK_EX);
  EXPECT_FALSE(Files::LockDataFolder());
  ::close(other);
  EXPECT_TRUE(Files::LockDataFolder());
}

}  // namespace
}  // namespace engine
