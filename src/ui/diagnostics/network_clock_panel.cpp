/*
 * Refreshes two clock texts and three toggles for the time's source every half second, and handles
 * the two buttons for noting and reading. Start locks the buttons until NetworkClock first reports
 * that it is ready. Note and Read share nothing but the preference under NotedKey.
 */
#include "ui/diagnostics/network_clock_panel.h"

#include <fmt/format.h>

#include "app/time/network_clock.h"
#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/preferences.h"
#include "engine/device/device.h"

namespace ui {

using namespace engine;
using app::NetworkClock;

REGISTER_COMPONENT(NetworkClockPanel);

namespace {
// In the usual ISO form, 19 characters reach through the seconds, and index 10 holds the T that
// the two spaces replace.
std::string ToText(DateTime time) { return time.ToIso().substr(0, 19).replace(10, 1, "  "); }
}  // namespace

void NetworkClockPanel::Start() {
  _onDesktop->SetActive(!Device::Get().IsMobilePlatform());
  _onMobile->SetActive(Device::Get().IsMobilePlatform());
  _result->SetText("");
  _note->SetInteractable(false);
  _read->SetInteractable(false);
  _note->Clicked().Subscribe(*this, [this] { Note(); });
  _read->Clicked().Subscribe(*this, [this] { Read(); });
  // Only the first signal counts. Reading is unlocked then if an earlier run left a note.
  NetworkClock::Instance().OnTimeReady().Take(1).Subscribe(*this, [this] {
    _note->SetInteractable(true);
    _read->SetInteractable(Preferences::Has(NotedKey));
  });
}

void NetworkClockPanel::Update() {
  _countdown -= Clock::RealDelta();  // a paused game still has the right time
  if (_countdown > 0) return;
  // Set and not added, so one long frame leads to a single refresh instead of several in a row.
  _countdown = 0.5f;
  const NetworkClock& clock = NetworkClock::Instance();
  _localTime->SetText(ToText(Clock::Now()));
  _clockTime->SetText(ToText(clock.Now()));
  _fromDevice->IsOn().Set(clock.IsDeviceClockFallback());
  _fromUptime->IsOn().Set(clock.IsUptimeBased());
  _fromServer->IsOn().Set(clock.IsNetworkSynced());
}

void NetworkClockPanel::Note() {
  Preferences::Set(NotedKey, NetworkClock::Instance().FormatNow());
  _result->SetText("");
  _read->SetInteractable(true);
}

void NetworkClockPanel::Read() {
  const std::string noted = Preferences::GetText(NotedKey);
  if (noted.empty()) {
    Log::Message("no time was noted");
    // A key with an empty text is removed too, so that Has doesn't unlock the button at the next
    // start.
    Preferences::Delete(NotedKey);
    _read->SetInteractable(false);
    return;
  }
  _result->SetText(fmt::format("{}: {:.0f} s ago", noted, NetworkClock::Instance().SecondsSince(noted)));
}

}  // namespace ui
