/*
 * Exercises the file operations and the preferences on a real disk, with a temporary data folder
 * per test, so no test sees another's files. Injected faults stand in for a failing disk. The
 * preference tests need no folder passed to them: the preferences follow the current data folder,
 * which the temporary one replaces while it lives.
 */
#include "engine/base/files.h"

#include <gmock/gmock.h>
#include <pwd.h>
#include <unistd.h>

#include <cstdlib>

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/base/preferences.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

TEST(Files, KeepTheOldContentUntilTheNewOneIsComplete) {
  const TemporaryFolder folder;
  const auto path = folder.Path() + "/save";
  Files::Write(path, "old");
  // The fault is limited to paths containing "save" and ends with each round, so the next round
  // and the writes after the loop work again. Reading inside the loop works too, because only the
  // named step fails.
  for (const auto* step : {"write", "rename"}) {
    const FileFault fault(step, "save");
    EXPECT_THROW(Files::Write(path, "new"), IoError);
    EXPECT_EQ(Files::Read(path), "old");
  }
  EXPECT_THAT(Files::FilesIn(folder.Path()), ElementsAre("save")) << "nothing is left beside it";
  Files::Write(path, std::string(100'000, 'x'));
  EXPECT_EQ(Files::Read(path).size(), 100'000);
  EXPECT_THROW(Files::Read(folder.Path() + "/none"), IoError);
}

TEST(Files, ListsAreSorted) {
  const TemporaryFolder folder;
  for (const auto* name : {"b", "a", "c"}) Files::Write(folder.Path() + "/" + name, "");
  // Both levels are created, but only "inner" may be listed: listings don't descend.
  Files::CreateFolder(folder.Path() + "/inner/most");
  EXPECT_THAT(Files::FilesIn(folder.Path()), ElementsAre("a", "b", "c"));
  EXPECT_THAT(Files::FoldersIn(folder.Path()), ElementsAre("inner"));
  EXPECT_THROW(Files::FilesIn(folder.Path() + "/none"), IoError);
}

TEST(Files, EachUserHasAFolderWhateverTheEnvironmentSays) {
  const passwd* const user = ::getpwuid(::getuid());  // none in some containers
  const std::string ownHome = user ? user->pw_dir : "/tmp";
  // An absolute shared folder wins, a relative one is ignored in favour of the home folder, and
  // with both empty the home comes from the user database.
  const struct {
    const char *shared, *home;
    std::string folder;
  } cases[] = {{"/shared", "/home/ada", "/shared/game"},
               {"relative", "/home/ada", "/home/ada/.local/share/game"},
               {"", "", ownHome + "/.local/share/game"}};
  const std::string before = std::getenv("XDG_DATA_HOME");
  for (const auto& [shared, home, folder] : cases) {
    ::setenv("XDG_DATA_HOME", shared, 1);
    ::setenv("HOME", home, 1);
    EXPECT_EQ(Files::UserFolder("game"), folder);
  }
  ::setenv("XDG_DATA_HOME", before.c_str(), 1);
}

TEST(Files, NamesFromDataNeverLeaveTheirFolder) {
  // Letters outside ASCII, spaces and inner dots stay readable.
  EXPECT_EQ(Files::SafeName("Höhle 7.b"), "Höhle 7.b");
  // Only the leading dot is escaped, which is enough to stop ".." from naming the parent; the
  // slash is escaped wherever it stands.
  EXPECT_EQ(Files::SafeName("../x"), "%2E.%2Fx");
  EXPECT_EQ(Files::SafeName("."), "%2E");
  // The length is given because the text contains a zero byte, where it would otherwise end. The
  // percent sign is escaped as well, or "%00" as text would collide with an escaped zero.
  EXPECT_EQ(Files::SafeName(std::string_view("a\0\n%", 4)), "a%00%0A%25");
  EXPECT_NE(Files::SafeName(""), "");
}

TEST(Preferences, SurviveARestart) {
  const TemporaryFolder folder;
  Preferences::Set("sound", 1);
  Preferences::Set("name", "Zoë");
  Preferences::Set("old", 5);
  Preferences::Delete("old");
  EXPECT_TRUE(Preferences::Save());
  // Set after the save, so it exists in memory only and the reload must drop it.
  Preferences::Set("lost", 1);
  Preferences::Reload();
  EXPECT_EQ(Preferences::GetInt("sound", 9), 1);
  EXPECT_EQ(Preferences::GetText("name"), "Zoë");
  EXPECT_EQ(Preferences::GetInt("name", 9), 9) << "another kind";
  EXPECT_EQ(Preferences::GetText("none", "x"), "x");
  EXPECT_FALSE(Preferences::Has("old") || Preferences::Has("lost"));
}

TEST(Preferences, ADamagedFileCostsTheLastChangeAtMost) {
  const TemporaryFolder folder;
  const LogCapture log;
  // Two saves are needed: the second keeps the first file, with level 1, as the ".before" copy.
  for (int level : {1, 2}) {
    Preferences::Set("level", level);
    Preferences::Save();
  }
  // The closing brace is missing, so parsing fails and loading falls back to level 1.
  Files::Write(folder.Path() + "/preferences.json", R"({"level": 7)");
  Preferences::Reload();
  EXPECT_EQ(Preferences::GetInt("level"), 1);
  EXPECT_EQ(log.Count(LogLevel::Error), 1);
}

}  // namespace
}  // namespace engine
