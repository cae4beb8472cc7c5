/*
 * Shows a notice when the device reports that it can't save, and again every 30 seconds until it
 * can.
 */
#include "app/saved/save_warning.h"

#include "app/requests.h"
#include "app/texts/localization.h"
#include "engine/device/device.h"
#include "engine/streams/timer.h"

namespace app {

SaveWarning::SaveWarning(MessageService& messages) {
  const auto warn = [&messages] { messages.Show.Execute(Localization::Get("notice.notSaved")); };
  engine::Device::Get().canSave.Changes().Subscribe(*this, [this, warn](bool canSave) {
    // Stops the previous timer on every change, so two never run together.
    _repeating.Clear();
    if (canSave) return;
    warn();
    engine::Interval(engine::RealSeconds(30)).Subscribe(_repeating, warn);
  });
}

}  // namespace app
