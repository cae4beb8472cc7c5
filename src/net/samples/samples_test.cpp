/*
 * Runs the real SampleSelector against a server in the same process and checks what the screen
 * shows. SamplesTest sets up the stage; its helpers press buttons, type and send keys, then step
 * the stage so that the effect can be seen, and Expect keeps stepping until a text appears.
 * LargeFileTest answers the download with a small server of its own, which can break off a
 * transfer. Some tests also check that leaving a sample closes its connections or restores a
 * setting.
 */
#include <fmt/format.h>
#include <gmock/gmock.h>

#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/preferences.h"
#include "engine/graphics/screen.h"
#include "engine/immediate/gui_record.h"
#include "engine/input/input.h"
#include "engine/objects/stage.h"
#include "net/hub/testing.h"
#include "net/samples/gui_helper.h"
#include "net/samples/large_file_download_sample.h"
#include "net/samples/sample_list.h"
#include "net/samples/server/sample_server.h"

namespace net {
namespace {

using engine::Clock;
using engine::GuiControl;
using engine::GuiRecord;
using engine::InputEvent;
using engine::Key;
using engine::Preferences;
using engine::Stage;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;

// The whole program as the user sees it, with a server of its own.
class SamplesTest : public HubTest {
 protected:
  SamplesTest() {
    SampleAddresses::UseServer(_server.Address());
    engine::Screen::SetSize({1280, 720});
    engine::GameObject::Create("samples").Add<SampleSelector>();
    _stage.Steps(2);
    // Comes after the first steps because SampleSelector::Start sets the level to All.
    HttpLibraryManager::GetLogger()->SetLevel(LogLevel::None);
  }
  // Ends the stage while the server and the folder still exist.
  ~SamplesTest() override { _stage.Quit(); }

  // Steps the stage once before each check, so that the condition sees a fresh frame.
  template <class Condition>
  bool StepUntil(const Condition& hasHappened) {
    return UpdateUntil([&] {
      _stage.Step();
      return hasHappened();
    });
  }
  // Part of a label is enough, and the text may take many frames to come from the server.
  void Expect(const std::string& text) {
    EXPECT_TRUE(StepUntil([&] { return GuiRecord::Shows(text); }))
        << "\"" << text << "\" does not appear, but " << testing::PrintToString(GuiRecord::Labels());
  }

  void Press(const std::string& caption) {
    GuiRecord::Press(caption);
    _stage.Steps(2);
  }
  // Fields count from 0 in the order in which they are drawn.
  void Type(int field, const std::string& text) {
    GuiRecord::Type(field, text);
    _stage.Step();
  }
  void PressKey(Key key) {
    // The release is posted as well, so that a later press of the same key counts as new.
    for (const auto kind : {InputEvent::Kind::KeyDown, InputEvent::Kind::KeyUp}) {
      engine::Input::Get().Post({kind, static_cast<std::int64_t>(key), {}, 1, {}});
    }
    _stage.Steps(3);
  }
  // Works only while no sample runs, since the list is hidden otherwise.
  void StartSample(const std::string& name) {
    Press(name);
    Press("Start");
  }

  // Destroyed from the last to the first: the stage goes before the folder and the server.
  engine::LogCapture _log;
  SampleServer _server;
  engine::TemporaryFolder _folder;
  Stage _stage;
};

TEST_F(SamplesTest, KeysStartAndStopASampleAndThenTheProgram) {
  const auto isRunning = [] { return SampleSelector::SelectedSample->IsRunning(); };
  EXPECT_TRUE(GuiRecord::Shows("Downloads nine pictures"));
  PressKey(Key::Enter);
  EXPECT_TRUE(isRunning());
  PressKey(Key::Enter);
  EXPECT_THAT(GuiRecord::Buttons(), Not(Contains("Start")));
  PressKey(Key::Escape);
  EXPECT_FALSE(isRunning());

  // This sample handles the key as well, but a single press must only have one effect.
  StartSample("Chat");
  PressKey(Key::Escape);
  EXPECT_FALSE(isRunning());
  EXPECT_FALSE(Stage::IsQuitRequested());
  PressKey(Key::Escape);
  EXPECT_TRUE(Stage::IsQuitRequested());
}

TEST_F(SamplesTest, EachSampleSurvivesAnEarlyEnd) {
  // A list of its own, just for the names and types; StartSample runs the selector's entries.
  for (const SampleInfo& sample : ListSamples()) {
    if (sample.IsLabel) continue;
    SCOPED_TRACE(sample.DisplayName);
    // Its OnDestroy must cope with members that Start has not set yet.
    auto& early = engine::GameObject::Create("early");
    sample.Type(early);
    early.Destroy();  // before it starts
    _stage.Step();
    StartSample(sample.DisplayName);
    PressKey(Key::Escape);
  }
  EXPECT_TRUE(StepUntil([] { return ActiveConnections() == 0; }));
  EXPECT_EQ(_log.Count(engine::LogLevel::Exception), 0);
}

TEST_F(SamplesTest, PicturesComeFromTheServerAndThenFromTheCache) {
  StartSample("Pictures");
  // While the sample runs the limit is 1; leaving it must bring back 4, since the setting is
  // shared by all samples.
  EXPECT_EQ(HttpSettings::MaxConnectionsPerServer(), 1);
  Press("Download");
  EXPECT_TRUE(StepUntil([] {
    // Nine pages in the cache and no connection at work mean that all pictures have arrived.
    return ActiveConnections() == 0 && HttpLibraryManager::GetStatistics(StatisticsQuery::Cache).CacheEntityCount == 9;
  }));
  EXPECT_FALSE(GuiRecord::Shows("from the cache"));
  Press("Download");
  Expect("All pictures came from the cache");
  Press("Back");
  EXPECT_EQ(HttpSettings::MaxConnectionsPerServer(), 4);
}

TEST_F(SamplesTest, MissingPicturesDoNotCountAsCached) {
  GuiHelper::BaseUrl += "/nowhere";
  StartSample("Pictures");
  Press("Download");
  EXPECT_TRUE(StepUntil([&] { return _log.Count(engine::LogLevel::Warning) == 9; }));
  // Gives a wrong message time to appear before the check that it does not.
  _stage.Steps(2);
  EXPECT_FALSE(GuiRecord::Shows("from the cache"));
}

TEST_F(SamplesTest, ABundleShowsItsPictureUntilTheNextDownload) {
  const auto countPictures = [] {
    return std::ranges::count(GuiRecord::Controls(), GuiControl::Kind::Picture, &GuiControl::kind);
  };
  StartSample("A bundle of pictures");
  Press("Download");
  Expect("from the cache: no");
  _stage.Step();
  EXPECT_EQ(countPictures(), 1);

  GuiRecord::Press("Download");
  _stage.Steps(2);
  // The new download has dropped the old picture, and the next has not been drawn yet.
  EXPECT_EQ(countPictures(), 0);
  Expect("from the cache: yes");
}

// Replaces the sample's server address with a server that sends exactly the given bytes.
class LargeFileTest : public SamplesTest {
 protected:
  static constexpr int Length = 100'000;

  // The length is only announced; the caller appends the body, and a shorter one makes the
  // transfer break off.
  static std::string Head(const std::string& status, int length) {
    return "HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(length) + "\r\n\r\n";
  }

  // Presses the button; the server then sends this response and hangs up. Returns the requested range.
  std::string Download(const std::string& button, const std::string& answer) {
    // Declared before the server, whose handler writes to it.
    std::string range;
    TestServer server([&](TestConnection& client) {
      if (const auto request = client.ReadRequest()) range = request->Header("Range");
      client.Send(answer);
    });
    SampleAddresses::LargeFile = server.Address() + "/file";
    Press(button);
    EXPECT_TRUE(StepUntil([] { return GuiRecord::Shows("Fragments of") && ActiveConnections() == 0; }));
    return range;
  }
  // Gives -1 if no count is stored, as after a complete download.
  static int Downloaded() { return Preferences::GetInt(LargeFileDownloadSample::DownloadedKey, -1); }
};

TEST_F(LargeFileTest, ADownloadResumesWhereItStopped) {
  StartSample("A large file");
  // Announces 100,000 bytes but sends 60,000; the empty result means that no range was asked for.
  EXPECT_EQ(Download("Download", Head("200 OK", Length) + std::string(60'000, '.')), "");
  const int downloaded = Downloaded();
  EXPECT_GT(downloaded, 0);
  EXPECT_LT(downloaded, Length);

  Press("Back");
  Press("Start");  // as after a restart of the program
  // If 57,344 bytes were stored, this shows "57.3 %", and the next request asks for "bytes=57344-"
  // and gets the remaining 42,656.
  EXPECT_TRUE(GuiRecord::Shows(fmt::format("{:.1f} %", 100.0 * downloaded / Length)));
  const int rest = Length - downloaded;
  EXPECT_EQ(Download("Continue", Head("206 Partial Content", rest) + std::string(static_cast<std::size_t>(rest), '.')),
            fmt::format("bytes={}-", downloaded));
  EXPECT_TRUE(GuiRecord::Shows("complete"));
  EXPECT_TRUE(GuiRecord::Shows("100.0 %"));
  // The end of the download deletes the stored count.
  EXPECT_EQ(Downloaded(), -1);
}

TEST_F(LargeFileTest, ProgressStaysCorrectIfTheServerCannotResume) {
  StartSample("A large file");
  // Together with the count of 40,000 below, this looks like a download stopped at 40 %.
  Preferences::Set(LargeFileDownloadSample::LengthKey, Length);
  const struct {
    std::string answer, status;
    int downloaded;
  } cases[] = {
      {Head("503 Busy", 50'000) + std::string(50'000, '.'), "503 Busy", 40'000},  // an error page does not count
      {Head("416 Too far", 0), "416 Too far", -1},                                // was already complete
      {Head("200 OK", Length) + std::string(Length, '.'), "complete", -1},        // the whole file again
  };
  for (const auto& [answer, status, downloaded] : cases) {
    SCOPED_TRACE(status);
    Preferences::Set(LargeFileDownloadSample::DownloadedKey, 40'000);
    _stage.Step();
    EXPECT_EQ(Download("Continue", answer), "bytes=40000-");
    EXPECT_TRUE(GuiRecord::Shows(status));
    EXPECT_EQ(Downloaded(), downloaded);
  }
  // The last case sent the whole file: counting must restart at 0, or 40,000 + 100,000 bytes would
  // show 140.0 %.
  EXPECT_TRUE(GuiRecord::Shows("100.0 %"));
}

TEST_F(SamplesTest, AWebSocketEchoesAndFailuresAreShown) {
  StartSample("Echo");
  const std::string address = SampleAddresses::WebSocket;
  // The first text is not an address at all; the second is well formed, but nothing there accepts
  // a web socket.
  const std::pair<std::string, std::string> failures[] = {{"no address", "this is not an address"},
                                                          {_server.Address() + "/nowhere", "failed: "}};
  for (const auto& [wrong, reason] : failures) {
    Type(0, wrong);
    Press("Open");
    Expect(reason);
  }
  Type(0, address);
  Press("Open");
  Expect("Is anybody there?");
  Type(1, "hello");
  Press("Send");
  Expect("received: hello");
  Press("Close");
  // 1000 is the web socket code for a normal closure.
  Expect("closed: 1000");
  EXPECT_THAT(GuiRecord::Buttons(), Contains("Open"));
}

TEST_F(SamplesTest, UsersCanChat) {
  StartSample("Chat");
  Press("Join");  // nothing happens without a name
  Type(0, "Ada");
  Press("Join");
  Expect("Good to see you, Ada");

  Type(0, "Who is there?");
  Expect("Mole is typing");
  Clock::Advance(engine::TimeSpan::FromMilliseconds(600));
  // Typing again restarts the wait: 1200 ms after the first text but only 600 ms after this one
  // Mole still types, and after 800 ms it stops.
  Type(0, "Who is it?");
  Clock::Advance(engine::TimeSpan::FromMilliseconds(600));
  _stage.Steps(2);
  EXPECT_TRUE(GuiRecord::Shows("Mole is typing"));
  Clock::Advance(engine::TimeSpan::FromMilliseconds(200));
  EXPECT_TRUE(StepUntil([] { return !GuiRecord::Shows("is typing"); }));
  Press("Send");
  Expect("Ada: Who is it?\nMole: Who knows?");
}

TEST_F(SamplesTest, AllPlayersShareOneGameAndAreRemembered) {
  // A picture is drawn only in the Joined state and after the first frame has arrived.
  const auto findPicture = [] {
    return std::ranges::count(GuiRecord::Controls(), GuiControl::Kind::Picture, &GuiControl::kind) == 1;
  };
  StartSample("A game for all");
  Expect("What should the others call you?");
  Type(0, "Ada");
  Press("Join");
  EXPECT_TRUE(StepUntil(findPicture));
  Press("right");
  Expect("Ada presses right");
  Type(0, "hello");
  Press("Send");
  Expect("Ada: hello");
  Press("start");  // makes all viewers reconnect
  // The messages survive Restart, so the second connection adds a second line.
  EXPECT_TRUE(StepUntil([] { return std::ranges::count(GuiRecord::Labels(), "connected") == 2; }));
  Press("Back");
  Press("Start");
  // No name is typed this time; it comes from the preferences.
  EXPECT_TRUE(StepUntil(findPicture));
}

TEST_F(SamplesTest, HubsAnswerEachKindOfCall) {
  const struct {
    std::string sample;
    std::vector<std::string> texts;
  } cases[] = {
      {"Connect to a hub", {"answer: the hub received a text from the sample"}},
      {"With a token", {"received the token", "answer: "}},
      {"With a redirect", {"redirected to " + _server.Address() + "/hub", "answer: "}},
      {"All kinds of calls",
       {"the server sends: good evening", "meet Mole, 7 years old and Bat", "Add: 30", "MakePerson: Ada, 26",
        "Refuse failed: the hub refuses to do that", "Numbers: 10 of", "Count: 1009", "Count: 10 in all",
        "Count, cancelled: 0 in all", "People: 20 in all"}},
      {"One hub", {"Connecting -> Connected"}},
      {"All kinds of methods",
       {"it said: good morning",
        "called again",
        "result: heads",
        "done: a tunnel",
        "the weather: mild",
        "failed: there was no lamp",
        "failed: the lamp went out",
        "failed: not without a lamp",
        "the server met Ada",
        "the server took the list",
        "Lamp Street 3",
        "the server met all",
        "one lamp is lit",
        "and then 101 lamps",
        "the lamp is lit",
        "done",
        "Leave more light",
        "a second note",
        "the echo came",
        "the wall sent hello",
        "the lamp is unknown here"}},
      {"Seven hubs", {"it is dark in the hall", "it is dark in the cellar", "moved the lamp from shelf to table"}},
      {"News", {"Connecting -> Connected", "received: The lamps are lit.", "received: It was the mole."}},
  };
  for (const auto& [sample, texts] : cases) {
    SCOPED_TRACE(sample);
    StartSample(sample);
    // Expect looks at the current screen, so a text may have come earlier but must still be shown.
    for (const std::string& text : texts) Expect(text);
    Press("Back");
  }
  // Secrets reach neither the screen nor the log.
  EXPECT_THAT(_log.Texts(), Not(Contains(HasSubstr(MessageHub::Token))));
  // Proves that the log recorded this sample, as otherwise the check above would pass with an
  // empty log.
  EXPECT_THAT(_log.Texts(), Contains("received the token"));
}

TEST_F(SamplesTest, MessagesWithoutAHubReachTheirReceivers) {
  StartSample("Messages");
  Expect("Connecting -> Connected");
  Type(0, "lamps");
  Press("Join a group");
  Expect("you are in the group lamps");
  Type(2, "who is there?");
  Type(3, "lamps");
  Press("To the group");
  Expect(R"({"from":"somebody","text":"who is there?"})");
  Press("Close");
  Expect("Connected -> Closed");
  Press("Open");
  Expect("Closed -> ");
}

TEST_F(SamplesTest, SevenHubsCanLogIn) {
  StartSample("Seven hubs");
  Type(0, "ada");
  Press("Log in");  // both fields are required
  EXPECT_TRUE(GuiRecord::Shows("Password"));
  Type(1, "secret");
  EXPECT_FALSE(GuiRecord::Shows("secret"));
  Press("Log in");
  EXPECT_FALSE(GuiRecord::Shows("Password"));
  // Comes from the new connection, because the login replaced the hubs with their logs.
  Expect("it is dark in the hall");
}

}  // namespace
}  // namespace net
