// The one source of time. The frame loop advances it; tests step it by hand, so nothing ever sleeps.
//
// Game time obeys the time scale, real time does not. Both are constant within a frame, and a fixed step has its own
// values. The other clocks are read at every call, from any thread.
#pragma once

#include <cstdint>

#include "engine/base/date_time.h"

namespace engine {

class Clock {
 public:
  static DateTime UtcNow();
  static DateTime Now() { return UtcNow().ToLocal(); }
  static double SteadySeconds();  // never jumps: for durations that must ignore changes of the wall clock
  static double UptimeSeconds();  // since the device was switched on; also counts while it sleeps

  static double GameTime();
  static float GameDelta();
  static double RealTime();
  static float RealDelta();
  static std::int64_t FrameCount();

  static float TimeScale();
  static void SetTimeScale(float scale);  // at least 0; takes effect in the next frame
  static int TargetFrameRate();           // -1 until set
  static void SetTargetFrameRate(int framesPerSecond);

  // For the frame loop.
  static void BeginFrame(double realSeconds);
  static void BeginFixedStep(double gameTime, float step);
  static void EndFixedStep();

  // For tests: after Freeze, wall and steady time advance only through BeginFrame and Advance. Game and real time start
  // at 10 s, past any rule about the "first second".
  static void Freeze(DateTime utcNow = DateTime(2026, 1, 1, 12, 0, 0, DateKind::Utc));
  static void Advance(TimeSpan span);        // wall and steady time
  static void JumpWallClock(TimeSpan span);  // wall time only, as when the user sets the clock
  // As on a slow machine: work with a budget per frame, and work on other threads, takes many frames. Until Freeze.
  static void SetSlow(bool isSlow);
  static bool IsSlow();
  static void Unfreeze();
  static bool IsFrozen();  // also without a window; steady time then starts over in each run
};

}  // namespace engine
