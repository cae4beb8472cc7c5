// Compares times that may not be set.
//
//   mine.FinishedAt = DateTimeUtil::EarliestSet(mine.FinishedAt, theirs.FinishedAt);
#pragma once

#include <algorithm>

#include "engine/base/date_time.h"

namespace engine {

struct DateTimeUtil {
  // The earlier of the two, or the only one that is set.
  static DateTime EarliestSet(DateTime a, DateTime b) {
    return a.IsSet() && b.IsSet() ? std::min(a, b) : std::max(a, b);
  }
};

}  // namespace engine
