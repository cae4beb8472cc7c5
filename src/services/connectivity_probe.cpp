/*
 * Runs an endless loop of ping, state change and pause, in which the new state decides the length
 * of the pause. A success leads straight to Online, while a failure goes through NoteFailure,
 * which stays at Degraded until the count exceeds the limit. SetState compares the old and new
 * state and decides whether there is news for the bus, the device flag and the callback.
 */
#include "services/connectivity_probe.h"

#include <fmt/format.h>

#include "app/app_settings.h"
#include "app/tagged_log.h"
#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/device/device.h"
#include "engine/streams/waits.h"
#include "services/event_bus.h"

namespace services {

using namespace engine;
using app::TaggedLog;

REGISTER_COMPONENT(ConnectivityProbe);

namespace {
constexpr auto Tag = "network";
}

Task<> ConnectivityProbe::MonitorAsync() {
  constexpr int OfflineInterval = 5;
  const app::PingSettings settings = app::AppSettings::GetPingSettings();
  co_await RealSeconds(static_cast<float>(settings.InitialDelay));
  for (;;) {
    const bool isReached = co_await PingAsync();
    if (isReached) {
      _failures = 0;
      SetState(ConnectivityState::Online);
    } else {
      NoteFailure();
    }
    // Chosen after the state change, so a failure already affects the very next pause.
    const int interval = _state == ConnectivityState::Offline    ? OfflineInterval
                         : _state == ConnectivityState::Degraded ? settings.DegradedInterval
                                                                 : settings.OnlineInterval;
    co_await RealSeconds(static_cast<float>(interval));
  }
}

Task<bool> ConnectivityProbe::PingAsync() {
  constexpr double Timeout = 9;
  const auto ping = _pinger->Start(app::AppSettings::GetPingSettings().Address);
  const double start = Clock::RealTime();
  // A ping that never finishes must not stall the loop, so the wait ends after 9 seconds at the
  // latest.
  co_await Until([&] { return ping->IsDone() || Clock::RealTime() - start >= Timeout; });
  // The wait may have ended by timeout, so IsDone() is asked again. A time of 0 or less, or of
  // 10000 and more, counts as no answer.
  co_return ping->IsDone() && ping->Milliseconds() > 0 && ping->Milliseconds() < 10'000;
}

void ConnectivityProbe::NoteFailure() {
  if (_state == ConnectivityState::Offline) return;
  ++_failures;
  TaggedLog::Log(Tag, fmt::format("no answer, {} in a row", _failures));
  // Written directly because SetState would take a change from Online to Degraded for a return of
  // the network and announce it.
  _state = ConnectivityState::Degraded;
  // The limit itself is still tolerated: with a limit of 2, the third failure in a row means
  // offline.
  if (_failures > app::AppSettings::GetPingSettings().FailureLimit) SetState(ConnectivityState::Offline);
}

void ConnectivityProbe::SetState(ConnectivityState state) {
  // Online after Degraded is not announced, since no loss was announced either.
  const ConnectivityState before = std::exchange(_state, state);
  if (state == before) return;
  if (state == ConnectivityState::Offline) {
    // The bus delivers at the end of the frame, so its subscribers run after Announce has set the
    // device flag and called the callback.
    EventBus::Publish(ConnectivityLostEvent());
    Announce(false);
  } else if (before != ConnectivityState::Degraded) {
    EventBus::Publish(ConnectivityRestoredEvent());
    Announce(true);
  }
}

void ConnectivityProbe::Announce(bool isOnline) {
  TaggedLog::Log(Tag, isOnline ? "online" : "offline");
  Device::Get().isOnline.Set(isOnline);
  _announced.Publish(isOnline);
}

void ConnectivityProbe::SetCallback(Owner& owner, std::function<void(bool isOnline)> callback) {
  // Replacing the scope ends the old one, and the earlier callback's subscription with it.
  _listener.emplace(owner);
  _announced.Subscribe(*_listener, std::move(callback));
}

}  // namespace services
