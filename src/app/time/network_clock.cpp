#include "app/time/network_clock.h"

#include <fmt/format.h>

#include "app/app_settings.h"
#include "app/tagged_log.h"
#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/base/preferences.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/device/udp.h"
#include "engine/objects/scenes.h"
#include "engine/streams/timer.h"
#include "engine/streams/waits.h"
#include "engine/streams/worker.h"
#include "foundation/ticks/time_shortcut.h"

namespace app {

using namespace engine;

namespace {

constexpr auto Tag = "time";
constexpr auto TimeKey = "clock.time";      // the latest time that the clock knew, as text
constexpr auto UptimeKey = "clock.uptime";  // the device's uptime at that moment, in seconds
constexpr auto StartKey = "clock.start";    // which start of the device that was
constexpr auto DeviceKey = "clock.device";  // what the device's own clock showed
constexpr auto SinceKey = "clock.since";    // `_since` at that moment

constexpr float ReadyDelay = 3, ReadyDelayWithTime = 1.5f;  // how long to wait for an answer
constexpr float AnswerTimeout = 3;
constexpr int FallbackAttempts = 4;
constexpr int MaxRetryWait = 10;

constexpr std::size_t AnswerSize = 48;
constexpr char Question = 0x1B;                          // from a client, in version 3 of the protocol
constexpr std::uint64_t EarliestAnswer = 1702125956388;  // milliseconds since 1900
constexpr std::uint64_t Era = std::uint64_t{1} << 32;  // seconds after which server time starts over, in February 2036

// The result of a network request. A failure is stored, not thrown on the worker: if the program ends in the meantime,
// the error is irrelevant.
template <class T>
struct Reply {
  const T& Get() const {
    if (!problem.empty()) throw IoError(problem);
    return answer;
  }
  T answer;
  std::string problem;
};
template <class F>
auto Ask(F question) -> Reply<std::invoke_result_t<F>> {
  try {
    return {question(), {}};
  } catch (const Error& error) {
    return {{}, error.what()};
  }
}

Ref<NetworkClock> instance;

// "12/31/2026 21:05:00", or with an hour up to 12 and AM or PM at the end.
bool TryParseTime(std::string_view text, DateTime& time) {
  const auto parts = Split(text, ' ');
  if (parts.size() < 2 || parts.size() > 3) return false;
  const auto date = Split(parts[0], '/'), clock = Split(parts[1], ':');
  int month, day, year, hour, minute, second;
  if (date.size() != 3 || clock.size() != 3 || !TryParse(date[0], month) || !TryParse(date[1], day) ||
      !TryParse(date[2], year) || !TryParse(clock[0], hour) || !TryParse(clock[1], minute) ||
      !TryParse(clock[2], second)) {
    return false;
  }
  if (parts.size() == 3) {
    if ((parts[2] != "AM" && parts[2] != "PM") || hour > 12) return false;
    hour = hour % 12 + (parts[2] == "PM" ? 12 : 0);
  }
  return DateTime::TryParse(fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}Z", year, month, day, hour, minute, second),
                            time);
}

std::string WriteTime(DateTime time) {
  return fmt::format("{:02}/{:02}/{:04} {:02}:{:02}:{:02}", time.Month(), time.Day(), time.Year(), time.Hour(),
                     time.Minute(), time.Second());
}

// Identifies the device's current boot. Empty if the system has no such id, or if the program runs on a clock of its
// own, as without a window: that clock starts over in each run.
std::string StartOfDevice() {
  constexpr auto Start = "/proc/sys/kernel/random/boot_id";
  return !Clock::IsFrozen() && Files::Exists(Start) ? Files::Read(Start).substr(0, 36) : "";
}

Subject<TimeCorrection>& CorrectionSubject() {
  static auto& corrections = *new Subject<TimeCorrection>;
  return corrections;
}

std::uint32_t ReadNumber(const std::string& bytes, std::size_t at) {
  std::uint32_t number = 0;
  for (std::size_t i = at; i < at + 4; ++i) number = number << 8 | static_cast<std::uint8_t>(bytes[i]);
  return number;
}

}  // namespace

NetworkClock& NetworkClock::Instance() {
  if (!instance) {
    GameObject& object = GameObject::Create("clock");
    Scenes::Keep(object);
    object.Add<NetworkClock>();
  }
  return *instance;
}

bool NetworkClock::IsTimeReady() { return !instance || instance->_isReady; }

const Stream<TimeCorrection>& NetworkClock::Corrections() { return CorrectionSubject(); }

void NetworkClock::Awake() {
  if (instance) {
    GetObject().Destroy();
    return;
  }
  instance = this;
  foundation::TimeShortcut::SetSource([this] { return Now(); });
  LoadTime();
  StartSync();
  Device::Get().isPaused.Changes().Subscribe(*this, [this](bool isPaused) {
    if (!isPaused) return Resynchronize();
    SaveTime();
    Preferences::Save();  // a phone may never resume the program
  });
}

void NetworkClock::OnDestroy() {
  if (instance != this) return;
  SaveTime();
  foundation::TimeShortcut::SetSource(nullptr);
}

// Not the sum of the frames, which stop while an advertisement covers the game.
DateTime NetworkClock::Now() const { return _base.AddSeconds(Clock::UptimeSeconds() - _uptimeAtBase); }

void NetworkClock::SetTime(DateTime time, Source source) {
  _base = time;
  _uptimeAtBase = Clock::UptimeSeconds();
  _source = source;
}

// --- The time until a server answers

// Never loads a time before the saved one: everything that has started since would start over.
void NetworkClock::LoadTime() {
  const std::string text = Preferences::GetText(TimeKey);
  DateTime saved;
  const bool isKnown = TryParseTime(text, saved);
  if (!text.empty() && !isKnown) Log::Error("the saved time \"{}\" cannot be read", text);

  const std::int64_t passed = Device::Get().UptimeSeconds() - Preferences::GetInt(UptimeKey);
  if (isKnown && passed >= 0 && Preferences::GetText(StartKey) == StartOfDevice()) {
    if (!TryParseTime(Preferences::GetText(SinceKey), _since)) _since = saved;
    return SetTime(saved + TimeSpan::FromSeconds(static_cast<double>(passed)), Source::Uptime);
  }
  DateTime now = Clock::UtcNow(), shown;
  if (isKnown && now < saved) {  // the device's clock was set back: use only the time it has advanced
    now = saved + (TryParseTime(Preferences::GetText(DeviceKey), shown) ? Max(now - shown, TimeSpan()) : TimeSpan());
  }
  SetTime(now, Source::Device);
  _since = now;
  SaveTime();
}

void NetworkClock::SaveTime() const {
  Preferences::Set(TimeKey, WriteTime(Now()));
  Preferences::Set(UptimeKey, ToInteger(static_cast<double>(Device::Get().UptimeSeconds())));
  Preferences::Set(StartKey, StartOfDevice());
  Preferences::Set(DeviceKey, WriteTime(Clock::UtcNow()));
  Preferences::Set(SinceKey, WriteTime(_since));
}

void NetworkClock::SetRight(DateTime time) {
  const TimeCorrection correction{_since, time - Now()};
  SetTime(time, Source::Server);
  _since = time;
  SaveTime();
  CorrectionSubject().Publish(correction);
}

// --- Servers

void NetworkClock::Resynchronize() {
  if (_source == Source::Server) _source = Source::Uptime;
  StartSync();
}

void NetworkClock::StartSync() {
  const bool isOnline = Device::Get().isOnline.Value();
  AnnounceIn(!isOnline ? 0 : _source == Source::Uptime ? ReadyDelayWithTime : ReadyDelay);
  _sync.Clear();
  Run(SynchronizeAsync(_sync));
}

void NetworkClock::AnnounceIn(float seconds) {
  _announcement.Clear();
  Timer(RealSeconds(seconds)).Subscribe(_announcement, [this] {
    _isReady = true;
    _timeReady.Publish();
  });
}

Task<> NetworkClock::SynchronizeAsync(Scope& sync) {
  const TimeServerSettings& servers = AppSettings::GetTimeServers();
  for (int wait = 1;; wait = Min(wait + 1, MaxRetryWait)) {
    co_await Until([] { return Device::Get().isOnline.Value(); });

    std::vector<std::string> addresses;
    try {
      const auto look = [h = servers.Host] { return Ask([&] { return ResolveHost(h); }); };
      const auto reply = co_await OnWorker(look, AtExit::Drop);
      addresses = reply.Get();
    } catch (const Error& error) {
      TaggedLog::Warning(Tag, error.what());
    }
    bool isAnswered = co_await AskAsync(sync, std::move(addresses));
    if (isAnswered) co_return;

    std::vector<std::string> fallbacks;
    const int count = static_cast<int>(servers.FallbackAddresses.size());
    for (int i = 0; i < FallbackAttempts && count > 0; ++i) {
      fallbacks.push_back(servers.FallbackAddresses[Random::Range(0, count)]);
    }
    isAnswered = co_await AskAsync(sync, std::move(fallbacks));
    if (isAnswered) co_return;

    TaggedLog::Warning(Tag, fmt::format("no server responded; next attempt in {} s", wait));
    co_await RealSeconds(static_cast<float>(wait));
  }
}

// Tries one address after another until a server gives a valid answer.
Task<bool> NetworkClock::AskAsync(Scope&, std::vector<std::string> addresses) {
  const int port = AppSettings::GetTimeServers().Port;
  std::string question(AnswerSize, '\0');
  question[0] = Question;
  for (const std::string& address : addresses) {
    try {
      const auto ask = [address, port, question] {
        return Ask([&] { return ExchangeUdp(address, port, question, AnswerTimeout, AnswerSize); });
      };
      const auto reply = co_await OnWorker(ask, AtExit::Drop);
      TakeAnswer(reply.Get());
      TaggedLog::Info(Tag, fmt::format("{} says {}", address, _base.ToIso()));
      co_return true;
    } catch (const Error& error) {
      TaggedLog::Warning(Tag, fmt::format("{}: {}", address, error.what()));
    }
  }
  co_return false;
}

void NetworkClock::TakeAnswer(const std::string& answer) {
  if (answer.size() != AnswerSize) throw FormatError(fmt::format("an answer of {} bytes", answer.size()));
  // The time of sending: whole seconds since 1900, then their fraction.
  std::uint64_t seconds = ReadNumber(answer, 40);
  if (seconds * 1000 < EarliestAnswer && Now().Year() >= 2036) seconds += Era;
  const std::uint64_t fraction = ReadNumber(answer, 44), milliseconds = seconds * 1000 + (fraction * 1000 >> 32);
  if (milliseconds < EarliestAnswer) throw FormatError(fmt::format("{} ms is too early", milliseconds));

  const DateTime start(1900, 1, 1, 0, 0, 0, DateKind::Utc);
  SetRight(start + TimeSpan::FromMilliseconds(static_cast<double>(milliseconds)));
  AnnounceIn(0);
}

// --- Texts

std::string NetworkClock::FormatNow() const {
  const DateTime now = Now();
  const int hour = now.Hour() < 13 ? now.Hour() : now.Hour() - 12;  // midnight is 0
  return fmt::format("{:02}/{:02}/{} {:02}:{:02}:{:02} {}", now.Month(), now.Day(), now.Year(), hour, now.Minute(),
                     now.Second(), now.Hour() < 12 ? "AM" : "PM");
}

DateTime NetworkClock::ParseTime(std::string_view text) const {
  DateTime time;
  if (TryParseTime(text, time)) return time;
  Log::Error("\"{}\" is not a time", text);
  return Now();
}

double NetworkClock::SecondsSince(std::string_view text, int cap) const {
  const double seconds = (Now() - ParseTime(text)).TotalSeconds();
  return cap >= 1 && seconds > cap ? cap : seconds;
}

REGISTER_COMPONENT(NetworkClock);

}  // namespace app
