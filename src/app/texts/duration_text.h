// Time spans for the player, in their largest units: "1d 2h 5m", "3:07:00", "0:45".
//
//   countdown.SetText(TimeUtil::FormatDuration(end - TimeShortcut::Now()));
#pragma once

#include <string>

#include "engine/base/date_time.h"

namespace app {

// For whole seconds.
class DurationText {
 public:
  static std::string Format(int seconds);                // 3:07:00
  static std::string FormatAlternate(int seconds);       // 3h 7m 0s
  static std::string FormatLocalized(int seconds);       // the same in the player's language
  static std::string FormatMinutesSeconds(int seconds);  // 187:00
};

class TimeUtil {
 public:
  static int ToWholeSeconds(engine::TimeSpan span);  // rounded down; a span that is too long gives the largest number
  static std::string FormatDuration(engine::TimeSpan span) { return DurationText::Format(ToWholeSeconds(span)); }
  static std::string FormatDurationAlternate(engine::TimeSpan span) {
    return DurationText::FormatAlternate(ToWholeSeconds(span));
  }
};

}  // namespace app
