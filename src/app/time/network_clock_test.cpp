/*
 * Runs the network clock against a small UDP server on the loopback address, while the tests
 * control the device's clock, uptime, pauses and online state. A test that needs an answer starts
 * a TimeServer and puts its port into the settings before it creates the clock; otherwise each
 * request fails. Waiting for the workers and stepping the stage alternate, and a restart is played
 * by replacing the stage.
 */
#include "app/time/network_clock.h"

#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "app/app_settings.h"
#include "app/content/content_loader.h"
#include "app/saved/progress_data_store.h"
#include "app/saved/progress_service.h"
#include "app/saved/save_settings.h"
#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/preferences.h"
#include "engine/device/device.h"
#include "engine/objects/scenes.h"
#include "engine/objects/stage.h"
#include "engine/streams/worker.h"
#include "foundation/ticks/time_shortcut.h"

namespace app {
namespace {

using namespace engine;
using foundation::TimeShortcut;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;

const DateTime ServerTime(2026, 3, 1, 12, 0, 0, DateKind::Utc);

// Bytes 40 to 43 hold the seconds, highest byte first. Only the low 32 bits fit, so larger numbers
// wrap round as they do in the protocol.
std::string Answer(std::uint64_t secondsSince1900, std::size_t size = 48) {
  std::string answer(48, '\0');
  for (int i = 0; i < 4; ++i) answer[40 + i] = static_cast<char>(secondsSince1900 >> (24 - 8 * i));
  answer[44] = static_cast<char>(0x80);  // and a half
  return answer.substr(0, size);
}
// Moves the start of the count from 1970 to 1900: 70 years with 17 leap days are 25,567 days, or
// 2,208,988,800 seconds.
std::string Answer(DateTime time) { return Answer(static_cast<std::uint64_t>(time.UnixSeconds()) + 2'208'988'800); }

// Sends its answers in order, then repeats the last one.
class TimeServer {
 public:
  // The port in _address is still 0, so bind() picks a free one and getsockname() writes it back,
  // in network byte order. The thread starts last, when socket and address are set.
  explicit TimeServer(std::vector<std::string> answers) : _socket(::socket(AF_INET, SOCK_DGRAM, 0)) {
    _address.sin_family = AF_INET;
    _address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof _address;
    ::bind(_socket, Pointer(_address), size);
    ::getsockname(_socket, Pointer(_address), &size);
    _thread = std::thread([this, answers = std::move(answers)] { Serve(answers); });
  }
  // recvfrom() blocks without a time limit, so the thread has to be woken by a datagram to its own
  // port. It is joined before close(), or it could still use a closed descriptor.
  ~TimeServer() {
    ::sendto(_socket, "", 0, 0, Pointer(_address), sizeof _address);  // an empty request ends it
    _thread.join();
    ::close(_socket);
  }
  int Port() const { return ntohs(_address.sin_port); }

 private:
  static sockaddr* Pointer(sockaddr_in& address) { return reinterpret_cast<sockaddr*>(&address); }

  void Serve(const std::vector<std::string>& answers) {
    // With three answers the index runs 0, 1, 2, 2. The list must not be empty, since size() - 1
    // would wrap round.
    for (std::size_t next = 0;; next = std::min(next + 1, answers.size() - 1)) {
      char question[64];
      sockaddr_in from{};
      socklen_t size = sizeof from;
      if (::recvfrom(_socket, question, sizeof question, 0, Pointer(from), &size) <= 0) return;
      ::sendto(_socket, answers[next].data(), answers[next].size(), 0, Pointer(from), size);
    }
  }

  int _socket;
  sockaddr_in _address{};
  std::thread _thread;
};

struct NetworkClockTest : testing::Test {
  NetworkClockTest() {
    Preferences::Reload();
    settings.TimeServers = {"127.0.0.1", {}, 9};  // no server listens here
    settings.Log.Levels["time"] = 3;
  }

  // Waits for the workers before each step, so that the step can pass on what they have received.
  void StepsWithNetwork(int count, float seconds = 0.01f) {
    for (int i = 0; i < count; ++i) {
      WorkerJob::WaitForAll();
      stage->Step(seconds);
    }
  }
  // Acts as a restart of the program: the objects go, while settings and preferences stay.
  void StartAnew() {
    stage.reset();
    stage.emplace();
  }

  TemporaryFolder folder;
  std::optional<Stage> stage{std::in_place};
  AppSettings settings;
  LogCapture log;
};

TEST_F(NetworkClockTest, KeepsTheServersTimeWhateverHappensToTheDevicesClock) {
  TimeServer server({Answer(ServerTime)});
  settings.TimeServers.Port = server.Port();
  auto& clock = NetworkClock::Instance();
  EXPECT_TRUE(clock.IsDeviceClockFallback());
  EXPECT_EQ(TimeShortcut::Now(), Clock::UtcNow());

  StepsWithNetwork(3);
  ASSERT_TRUE(clock.IsNetworkSynced());
  const DateTime synced = TimeShortcut::Now();
  // The reply carries half a second beyond ServerTime; the rest of the range is room for the three
  // short steps.
  EXPECT_GE(synced, ServerTime + TimeSpan::FromSeconds(0.5));
  EXPECT_LE(synced, ServerTime + TimeSpan::FromSeconds(0.6));

  // The wall clock goes back 400 days while 21 days really pass. Only the latter may show, plus
  // 100 steps of 0.016 s, which make 1.6 s.
  Clock::JumpWallClock(TimeSpan::FromDays(-400));
  Clock::Advance(TimeSpan::FromDays(21));
  for (int i = 0; i < 100; ++i) stage->Step(0.016f);
  EXPECT_NEAR((TimeShortcut::Now() - synced - TimeSpan::FromDays(21)).TotalSeconds(), 1.6, 0.002);
}

TEST_F(NetworkClockTest, RejectsInvalidAnswersAndAsksTheNextServer) {
  // The first answer fails by its date, the second by its length. Both addresses lead to this one
  // server, and the log may hold just the two rejections.
  TimeServer server({Answer(1'702'125'955), Answer(ServerTime).substr(0, 47), Answer(ServerTime)});
  settings.TimeServers = {"127.0.0.1", {"127.0.0.1"}, server.Port()};
  auto& clock = NetworkClock::Instance();
  StepsWithNetwork(5);
  EXPECT_TRUE(clock.IsNetworkSynced());
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("too early"), HasSubstr("47 bytes")));
}

TEST_F(NetworkClockTest, RetriesAfterIncreasingDelays) {
  NetworkClock::Instance();
  StepsWithNetwork(14, 0.5f);
  std::vector<std::string> waits;
  for (const auto& text : log.Texts()) {
    if (text.find("next attempt") != text.npos) waits.push_back(text);
  }
  EXPECT_THAT(waits, ElementsAre(EndsWith("in 1 s"), EndsWith("in 2 s"), EndsWith("in 3 s")));
}

TEST_F(NetworkClockTest, ContinuesFromTheLatestKnownTimeWithoutANetwork) {
  TimeServer server({Answer(ServerTime)});
  settings.TimeServers.Port = server.Port();
  // The device's clock shows this many days after New Year; the server is in March.
  const auto start = [this](std::int64_t uptime, int day) -> NetworkClock& {
    StartAnew();
    Device::Get().SetUptimeSeconds(uptime);
    Clock::JumpWallClock(TimeSpan::FromDays(day));
    return NetworkClock::Instance();
  };
  start(100, 0);
  StepsWithNetwork(3);
  settings.TimeServers.Port = 9;

  struct Case {
    const char* what;
    int uptime, day;
    bool wasOff;
    double expected;  // days after the server's answer
  };
  constexpr double Minute = 1. / 1440;
  // From uptime 100 to 160 is one minute, whatever the hands show. Then the device was off: going
  // from day 30 to 32 adds two days, and going back to 30 adds nothing. Day 70 is 12 March, 11
  // days after the server's 1 March, so there the device's clock itself counts.
  for (const Case& c : {Case{"the hands are turned", 160, 30, false, Minute},
                        {"the device was off, and its clock is behind", 200, 32, true, Minute + 2},
                        {"somebody has turned it back", 40, 30, true, Minute + 2},
                        {"now it is ahead", 500, 70, true, 11}}) {
    SCOPED_TRACE(c.what);
    stage.reset();
    // The old stage is already gone here, so nothing in it can overwrite the changed value.
    if (c.wasOff) Preferences::Set("clock.start", "another one");
    EXPECT_NEAR((start(c.uptime, c.day).Now() - ServerTime).TotalHours() / 24, c.expected, Minute / 10);
  }

  stage.reset();
  log.Clear();
  Preferences::Set("clock.time", "yesterday");
  EXPECT_EQ(start(600, 5).Now(), Clock::UtcNow());
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("yesterday")));
}

TEST_F(NetworkClockTest, ReportsTheSizeOfACorrection) {
  TimeServer server({Answer(ServerTime)});
  settings.TimeServers.Port = server.Port();
  Owner owner;
  std::vector<TimeCorrection> heard;
  NetworkClock::Corrections().Subscribe(owner, [&](const TimeCorrection& c) { heard.push_back(c); });
  const DateTime start = NetworkClock::Instance().Now();
  EXPECT_FALSE(NetworkClock::IsTimeReady());
  StepsWithNetwork(4);
  EXPECT_TRUE(NetworkClock::IsTimeReady());
  ASSERT_EQ(heard.size(), 1u);
  EXPECT_NEAR((heard[0].Apply(start) - ServerTime).TotalSeconds(), 0.5, 0.1);
  const DateTime earlier = start.AddSeconds(-1);
  EXPECT_EQ(heard[0].Apply(earlier), earlier) << "its start time was correct";
}

// The device's clock is two hours ahead, and the network comes back only on the next visit.
TEST_F(NetworkClockTest, AReadyChestStaysReadyAfterACorrection) {
  const SaveSettings phrases;
  ContentLoader map;
  map.Key = "map";
  const MapCatalog maps{{map}};
  const auto start = [&](DateTime shown) {
    StartAnew();
    Device::Get().SetUptimeSeconds(100);
    Clock::JumpWallClock(shown - Clock::UtcNow());
    NetworkClock::Instance();
  };
  {
    start(ServerTime + TimeSpan::FromHours(1.5));
    ProgressDataStore store;
    LevelStateHolder levels(store);
    levels.Start(map, "Production");
    levels.Current().Value()->MergeTimed(TimedRecord::Start("chest", 600));
    Clock::Advance(TimeSpan::FromMinutes(30));
    stage->Steps(3, 1);
    EXPECT_TRUE(levels.Current().Value()->Timers["chest"].IsTimerDone());
  }
  TimeServer server({Answer(ServerTime)});
  settings.TimeServers.Port = server.Port();
  start(ServerTime + TimeSpan::FromHours(2));
  ProgressDataStore store;
  LevelStateHolder levels(store);
  StepsWithNetwork(4);
  ASSERT_TRUE(NetworkClock::Instance().IsNetworkSynced());
  // The map is opened only after the server has answered, so the correction must also reach
  // records that lay in storage when it came.
  levels.Start(map, "Production");
  stage->Steps(3, 1);
  EXPECT_TRUE(levels.Current().Value()->Timers["chest"].IsTimerDone());
  // The chest was started when the device showed 1.5 hours after ServerTime. The correction is
  // minus two hours, which leaves half an hour before ServerTime, or 1800 seconds.
  EXPECT_NEAR(levels.Current().Value()->Timers["chest"].StartedAt.UnixSeconds(), ServerTime.UnixSeconds() - 1800, 5);
}

TEST_F(NetworkClockTest, HandlesTheOverflowOfServerTimeIn2036) {
  // 32 bits of seconds since 1900 run out on 7 February 2036 and start again at 0, so 5 means five
  // seconds after that moment and not the year 1900.
  TimeServer server({Answer(5)});
  settings.TimeServers.Port = server.Port();
  Clock::JumpWallClock(TimeSpan::FromDays(3700));
  auto& clock = NetworkClock::Instance();
  StepsWithNetwork(3);
  EXPECT_TRUE(clock.IsNetworkSynced());
  EXPECT_EQ(clock.Now().Year(), 2036);
}

TEST_F(NetworkClockTest, AsksAgainAfterAPauseAndKeepsItsTimeUntilThen) {
  // The second answer is two hours later, though only one hour passes on the clock. So the last
  // check can hold only if that answer was taken.
  TimeServer server({Answer(ServerTime), Answer(ServerTime + TimeSpan::FromHours(2))});
  settings.TimeServers.Port = server.Port();
  auto& clock = NetworkClock::Instance();
  StepsWithNetwork(3);
  Device::Get().isPaused.Set(true);
  const DateTime before = clock.Now();
  Clock::Advance(TimeSpan::FromHours(1));
  Device::Get().isPaused.Set(false);
  EXPECT_EQ(clock.Now(), before + TimeSpan::FromHours(1));
  StepsWithNetwork(3);
  EXPECT_GE(clock.Now(), ServerTime + TimeSpan::FromHours(2));
}

TEST_F(NetworkClockTest, ReportsWhenTheTimeIsReady) {
  Owner owner;
  int ready = 0;
  const auto start = [&](bool isOnline) {
    ready = 0;
    // The old clock has to go before the preferences are deleted, or it could store its time again
    // on the way out.
    stage.reset();
    Preferences::DeleteAll();
    StartAnew();
    Device::Get().isOnline.Set(isOnline);
    NetworkClock::Instance().OnTimeReady().Subscribe(owner, [&] { ++ready; });
  };
  start(false);
  stage->Steps(2);
  EXPECT_EQ(ready, 1);

  start(true);
  stage->Step(2.9f);
  EXPECT_EQ(ready, 0);
  stage->Steps(100, 0.2f);
  EXPECT_EQ(ready, 1);

  TimeServer server({Answer(ServerTime)});
  settings.TimeServers.Port = server.Port();
  start(true);
  StepsWithNetwork(4);
  EXPECT_EQ(ready, 1);
}

TEST_F(NetworkClockTest, OnlyOneExistsAndItSurvivesSceneChanges) {
  auto& clock = NetworkClock::Instance();
  const Ref<GameObject> second = GameObject::Create("second");
  second->Add<NetworkClock>();
  stage->Step();
  EXPECT_FALSE(second);
  EXPECT_EQ(&NetworkClock::Instance(), &clock);
  EXPECT_EQ(TimeShortcut::Now(), clock.Now());
}

TEST_F(NetworkClockTest, ReadsBackTheTimesItWrites) {
  auto& clock = NetworkClock::Instance();
  Clock::Advance(TimeSpan::FromHours(12));  // from noon
  EXPECT_EQ(clock.FormatNow(), "01/02/2026 00:00:00 AM");
  EXPECT_EQ(clock.ParseTime(clock.FormatNow()), clock.Now());
  Clock::Advance(TimeSpan::FromSeconds(12.5 * 3600));
  EXPECT_EQ(clock.FormatNow(), "01/02/2026 12:30:00 PM");
  EXPECT_EQ(clock.ParseTime(clock.FormatNow()), clock.Now());

  EXPECT_EQ(clock.SecondsSince("01/02/2026 12:29:00 PM"), 60);
  // The cap bounds only the upper end: 60 becomes 10, but a time one minute ahead still gives -60.
  // AM and PM may be left out.
  EXPECT_EQ(clock.SecondsSince("01/02/2026 12:29:00", 10), 10);
  EXPECT_EQ(clock.SecondsSince("01/02/2026 12:31:00", 10), -60);
  EXPECT_EQ(log.Count(LogLevel::Error), 0);
  EXPECT_EQ(clock.SecondsSince("02/30/2026 12:31:00"), 0);
  EXPECT_EQ(log.Count(LogLevel::Error), 1);
}

}  // namespace
}  // namespace app
