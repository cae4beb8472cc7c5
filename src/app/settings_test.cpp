/*
 * Exercises the player id, saved settings, log levels, the file log and the link button against
 * the real classes, with outside effects caught. The fixture gives each test a temporary folder, a
 * stage and settings of its own. Stored values are checked by reloading the preferences and
 * reading them again.
 */
#include <gmock/gmock.h>

#include "app/app_settings.h"
#include "app/saved/player_settings.h"
#include "app/tagged_log.h"
#include "app/views/link_button.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/preferences.h"
#include "engine/device/device.h"
#include "engine/device/outside.h"
#include "engine/objects/stage.h"
#include "engine/ui/controls.h"

namespace app {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

struct SettingsTest : testing::Test {
  // The members are constructed before this body runs, so the temporary folder is in place when
  // the preferences are reloaded.
  SettingsTest() { Preferences::Reload(); }

  TemporaryFolder folder;
  Stage stage;
  AppSettings settings;
};

TEST_F(SettingsTest, APlayerKeepsTheSameId) {
  const std::string id = PlayerIdProvider::GetOrCreateId();
  EXPECT_EQ(id.size(), 36u);
  // Set only after the first id was made, so the comparison below shows that the stored id wins
  // over that of the device.
  Device::Get().id = "device";
  Preferences::Reload();
  EXPECT_EQ(PlayerIdProvider::GetOrCreateId(), id);
  Preferences::DeleteAll();
  EXPECT_EQ(PlayerIdProvider::GetOrCreateId(), "device");
  Preferences::DeleteAll();
  // The device id is still "device", six characters long, so a length of 36 shows that it is not
  // used here.
  Device::Get().platform = Platform::Browser;
  EXPECT_EQ(PlayerIdProvider::GetOrCreateId().size(), 36u);
}

TEST_F(SettingsTest, ChangesAreSavedAtOnce) {
  {
    PlayerSettings player;
    int changes = 0;
    player.Changed.Subscribe(player, [&] { ++changes; });
    player.Switch.Set(true);
    // Repeats the value and must not count, so three calls make two changes.
    player.Switch.Set(true);
    player.Number.Set(3);
    EXPECT_EQ(changes, 2);
  }
  Preferences::Reload();
  const PlayerSettings player;
  EXPECT_TRUE(player.Switch.Value());
  EXPECT_EQ(player.Number.Value(), 3);
}

TEST_F(SettingsTest, EachTagHasItsOwnLevel) {
  settings.Log.Levels = {{"warnings", 3}, {"silent", 6}, {"all", 0}};
  const auto write = [](std::string_view tag) {
    LogCapture log;
    TaggedLog::Log(tag, "debug");
    TaggedLog::Info(tag, "info");
    TaggedLog::Warning(tag, "warning");
    TaggedLog::Error(tag, "error");
    // Writes two texts, the message and its cause, so the five calls give six texts at level 0.
    TaggedLog::Exception(tag, "doing", std::make_exception_ptr(Error("cause")));
    return log.Texts();
  };
  EXPECT_THAT(write("warnings"),
              ElementsAre("[warnings] warning", "[warnings] error", "[warnings] doing", "[warnings]: cause"));
  EXPECT_EQ(write("other").size(), 3u);
  EXPECT_EQ(write("all").size(), 6u);
  EXPECT_THAT(write("silent"), ElementsAre());
}

TEST_F(SettingsTest, TheLogIsWrittenToAFileUntilThatFails) {
  LogCapture log;
  const auto file = TaggedLog::InstallFileLog();
  Log::Warning("one");
  Log::Message("two");
  EXPECT_EQ(Files::Read(folder.Path() + "/game.log"), "one\ntwo\n");

  log.Clear();
  // Nothing can be created beneath /dev/null, so writing the file has to fail.
  Files::SetDataFolder("/dev/null");
  const auto broken = TaggedLog::InstallFileLog();
  Log::Message("three");
  Log::Message("four");
  // The failure is reported once, after the message that met it; "four" passes without another
  // notice.
  EXPECT_THAT(log.Texts(), ElementsAre("three", HasSubstr("no longer be written"), "four"));
}

TEST_F(SettingsTest, ALinkButtonOpensTheWebsite) {
  settings.Links.Website = "https://example.org/";
  GameObject& object = GameObject::Create("link");
  object.Add<Button>();
  object.Add<LinkButton>();
  stage.Step();
  object.Get<Button>().Click();
  EXPECT_THAT(Outside::Get().calls, ElementsAre(HasSubstr("https://example.org/")));
}

}  // namespace
}  // namespace app
