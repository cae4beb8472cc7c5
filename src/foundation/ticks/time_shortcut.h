// The game's time, for every saved time and every timer that outlives the program. The game never uses the device's
// clock for these: players can set it.
//
//   record.StartedAt = TimeShortcut::Now();
//
// The clock behind it is app/time/network_clock.h. Without one, as in tests, this is the device's time.
#pragma once

#include <functional>

#include "engine/base/date_time.h"

namespace foundation {

class TimeShortcut {
 public:
  static engine::DateTime Now();  // UTC

  static void SetSource(std::function<engine::DateTime()> source);  // null: the device's clock again
};

}  // namespace foundation
