// The one source of time. The frame loop advances it; tests step it by hand, so nothing ever sleeps.
//
// Game time obeys the time scale, real time does not. Both, and their deltas, stand still within a frame; inside a
// fixed step they are the step's own. The other three are read afresh at every call, from any thread.
#pragma once

#include <cstdint>

#include "engine/base/date_time.h"

namespace engine {

class Clock {
 public:
  static DateTime UtcNow();
  static DateTime Now() { return UtcNow().ToLocal(); }
  static double SteadySeconds();  // never jumps; for durations that no wall-clock change may disturb
  static double UptimeSeconds();  // since the device was switched on; the same, but it goes on while the device sleeps

  static double GameTime();
  static float GameDelta();
  static double RealTime();
  static float RealDelta();
  static std::int64_t FrameCount();

  static float TimeScale();
  static void SetTimeScale(float scale);  // not below 0; holds from the next frame on
  static int TargetFrameRate();           // -1 until somebody sets it
  static void SetTargetFrameRate(int framesPerSecond);

  // For the frame loop.
  static void BeginFrame(double realSeconds);
  static void BeginFixedStep(double gameTime, float step);
  static void EndFixedStep();

  // For tests: from Freeze on, wall and steady time move only with BeginFrame and Advance. Game and real time start
  // at 10 s, where no "first second" rule holds any more.
  static void Freeze(DateTime utcNow = DateTime(2026, 1, 1, 12, 0, 0, DateKind::Utc));
  static void Advance(TimeSpan span);        // wall and steady time
  static void JumpWallClock(TimeSpan span);  // wall time alone, as when somebody sets the device's clock
  static void Unfreeze();
};

}  // namespace engine
