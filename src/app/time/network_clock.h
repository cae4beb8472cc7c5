// The clock behind TimeShortcut::Now (foundation/ticks/time_shortcut.h). It gets the time from a server and then runs
// on its own, so players gain nothing by changing the device's clock. Until a server has answered, it continues from
// the last known time; it uses the device's clock only if there is nothing better, such as after the device was
// switched off.
//
//   NetworkClock::Instance();  // once, when the program starts; it stays until the end
//
// The servers are in the settings (app_settings.h). Its log lines have the tag "time".
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/date_time.h"
#include "engine/objects/component.h"
#include "engine/streams/subject.h"
#include "engine/streams/task.h"

namespace app {

// A server has corrected the time. Start times recorded after `since` were wrong, and are moved by `by`.
struct TimeCorrection {
  engine::DateTime since;
  engine::TimeSpan by;
  engine::DateTime Apply(engine::DateTime start) const { return start >= since ? start + by : start; }
};

class NetworkClock final : public engine::Component {
 public:
  static NetworkClock& Instance();
  static bool IsTimeReady();  // also true if there is no such clock, as in tests
  static const engine::Stream<TimeCorrection>& Corrections();

  engine::DateTime Now() const;  // UTC

  bool IsNetworkSynced() const { return _source == Source::Server; }
  bool IsDeviceClockFallback() const { return _source == Source::Device; }
  bool IsUptimeBased() const { return _source == Source::Uptime; }

  // The time is ready for use: a server has answered, or the wait is over. Published again if one answers later.
  const engine::Stream<engine::Unit>& OnTimeReady() const { return _timeReady; }

  // Asks a server again, such as after each pause of the program. The clock keeps running in the meantime.
  void Resynchronize();

  // Times as text: "12/31/2026 09:05:00 PM". Text that does not parse is logged and counts as now.
  std::string FormatNow() const;
  engine::DateTime ParseTime(std::string_view text) const;
  double SecondsSince(std::string_view text, int cap = 0) const;  // at most `cap`, if that is above 0

  void Awake() override;
  void OnDestroy() override;

 private:
  enum class Source { Device, Uptime, Server };

  void SetTime(engine::DateTime time, Source source);
  void LoadTime();
  void SaveTime() const;
  void SetRight(engine::DateTime time);

  void StartSync();
  void AnnounceIn(float seconds);
  engine::Task<> SynchronizeAsync(engine::Scope& sync);
  engine::Task<bool> AskAsync(engine::Scope& sync, std::vector<std::string> addresses);
  void TakeAnswer(const std::string& answer);

  // The time was `_base` when the device had been on for this long.
  engine::DateTime _base;
  double _uptimeAtBase = 0;
  Source _source = Source::Device;

  engine::DateTime _since;  // when a server or the device's clock last set the time

  bool _isReady = false;
  engine::Subject<engine::Unit> _timeReady;
  engine::Scope _announcement{*this};
  engine::Scope _sync{*this};
};

}  // namespace app
