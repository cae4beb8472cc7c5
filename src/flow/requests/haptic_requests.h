// Where screens request haptic feedback.
#pragma once

#include "app/input/haptic_feedback.h"
#include "engine/streams/subject.h"

namespace flow {

class HapticRequests {
 public:
  engine::Subject<app::HapticType> Requested;
};

}  // namespace flow
