// The time of the game: what every saved moment and every timer that outlives the program is made of. Nothing of the
// game reads the device's clock for that, which players can set.
//
//   record.StartedAt = TimeShortcut::Now();
//
// The clock behind it is app/time/network_clock.h. While none runs, as in tests, this is the device's time.
#pragma once

#include <functional>

#include "engine/base/date_time.h"

namespace foundation {

class TimeShortcut {
 public:
  static engine::DateTime Now();  // UTC

  static void SetSource(std::function<engine::DateTime()> source);  // null: the device again
};

}  // namespace foundation
