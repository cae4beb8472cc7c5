// The clock behind TimeShortcut::Now (foundation/ticks/time_shortcut.h). It takes the time from a server and goes on
// from there by itself, so that nobody gains anything by setting the device's clock. Until a server has answered, a
// phone goes on from the last time that it knew, and a desktop from what its clock showed at the start.
//
//   NetworkClock::Instance();  // once, when the program starts; it stays until the end
//
// The settings name the servers (app_settings.h). Its log lines have the tag "time".
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/date_time.h"
#include "engine/objects/component.h"
#include "engine/streams/subject.h"
#include "engine/streams/task.h"

namespace app {

class NetworkClock final : public engine::Component {
 public:
  static NetworkClock& Instance();

  engine::DateTime Now() const;  // UTC

  bool IsNetworkSynced() const { return _source == Source::Server; }
  bool IsDeviceClockFallback() const { return _source == Source::Device; }
  bool IsUptimeBased() const { return _source == Source::Uptime; }

  // The time may be used: a server has answered, or is not worth waiting for. It comes again when one answers later.
  const engine::Stream<engine::Unit>& OnTimeReady() const { return _timeReady; }

  // Asks a server anew, as after each pause of the program. The present time goes on meanwhile.
  void Resynchronize();

  // Times as texts: "12/31/2026 09:05:00 PM". What cannot be read is logged and counts as now.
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

  void StartSync();
  void AnnounceIn(float seconds);
  engine::Task<> SynchronizeAsync(engine::Scope& sync);
  engine::Task<bool> AskAsync(engine::Scope& sync, std::vector<std::string> addresses);
  void TakeAnswer(const std::string& answer);

  // It was `_base` when the device had been on for so long.
  engine::DateTime _base;
  double _uptimeAtBase = 0;
  Source _source = Source::Device;

  engine::Subject<engine::Unit> _timeReady;
  engine::Scope _announcement{*this};
  engine::Scope _sync{*this};
};

}  // namespace app
