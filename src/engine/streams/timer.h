// Timers as streams. They never emit inside Subscribe, and at most once per frame; periods missed in a long frame are
// not made up for.
//
//   Timer(2).Subscribe(*this, [this] { Close(); });
//   Interval(RealSeconds(1)).Subscribe(*this, [this](int count) { ... });
#pragma once

#include "engine/streams/stream.h"

namespace engine {

// Emits 0 after `delay`, then completes. With a period it goes on instead: 1, 2, 3...
Stream<int> Timer(Duration delay);
Stream<int> Timer(Duration delay, Duration period);
Stream<int> Interval(Duration period);  // 0 after the first period
Stream<Unit> NextFrame();
Stream<Unit> EveryUpdate();  // the stream of Loop::Updated

}  // namespace engine
