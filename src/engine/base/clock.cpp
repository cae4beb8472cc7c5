/*
 * Keeps the time of the current frame and answers for the system clocks, or for frozen ones in
 * tests. BeginFrame moves game and real time on; BeginFixedStep swaps in a step's values until
 * EndFixedStep restores the frame's, so the two must come in pairs and not nest. While frozen,
 * wall and steady time are plain counters of ticks. Those are atomic because other threads read
 * them, whereas the frame's values have no such protection and belong to the thread of the frame
 * loop.
 */
#include "engine/base/clock.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <ctime>

namespace engine {
namespace {

double SystemSteadySeconds() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

DateTime SystemUtcNow() {
  using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, TimeSpan::TicksPerSecond>>;
  static const DateTime epoch(1970, 1, 1, 0, 0, 0, DateKind::Utc);
  const auto sinceEpoch = std::chrono::system_clock::now().time_since_epoch();
  return epoch + TimeSpan(std::chrono::duration_cast<Ticks>(sinceEpoch).count());
}

// Also read by other threads.
std::atomic<bool> isFrozen = false;
std::atomic<bool> isSlow = false;
std::atomic<std::int64_t> frozenWall = 0;    // ticks
std::atomic<std::int64_t> frozenSteady = 0;  // ticks

struct Frame {
  double game = 0, real = 0;
  float gameDelta = 0, realDelta = 0;
};
Frame frame;
Frame outsideStep;  // restored to `frame` after a fixed step
std::int64_t frameCount = 0;
float timeScale = 1;
int targetFrameRate = -1;

}  // namespace

DateTime Clock::UtcNow() { return isFrozen ? DateTime(frozenWall, DateKind::Utc) : SystemUtcNow(); }

double Clock::SteadySeconds() {
  constexpr double Work = 0.2;  // between two readings
  if (!isFrozen) return SystemSteadySeconds();
  // Each reading costs 0.2 s, so a loop that works until a time budget is spent ends after a few
  // rounds even though frozen time stands still.
  if (isSlow) Advance(TimeSpan::FromSeconds(Work));
  return TimeSpan(frozenSteady).TotalSeconds();
}

double Clock::UptimeSeconds() {
  if (isFrozen) return TimeSpan(frozenSteady).TotalSeconds();
  timespec time{};
  clock_gettime(CLOCK_BOOTTIME, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

double Clock::GameTime() { return frame.game; }
float Clock::GameDelta() { return frame.gameDelta; }
double Clock::RealTime() { return frame.real; }
float Clock::RealDelta() { return frame.realDelta; }
std::int64_t Clock::FrameCount() { return frameCount; }
float Clock::TimeScale() { return timeScale; }
// Written so that NaN also becomes 0.
void Clock::SetTimeScale(float scale) { timeScale = scale > 0 ? scale : 0; }
int Clock::TargetFrameRate() { return targetFrameRate; }
void Clock::SetTargetFrameRate(int framesPerSecond) { targetFrameRate = framesPerSecond; }

void Clock::BeginFrame(double realSeconds) {
  if (isFrozen) Advance(TimeSpan::FromSeconds(realSeconds));
  ++frameCount;
  frame.realDelta = static_cast<float>(realSeconds);
  frame.gameDelta = static_cast<float>(realSeconds * timeScale);
  frame.real += realSeconds;
  frame.game += realSeconds * timeScale;
}

void Clock::BeginFixedStep(double gameTime, float step) {
  outsideStep = frame;
  frame.game = gameTime;
  // Both deltas become the step, so code that uses either one moves by the same amount; real time
  // itself stays that of the frame.
  frame.gameDelta = frame.realDelta = step;
}

void Clock::EndFixedStep() { frame = outsideStep; }

void Clock::Freeze(DateTime utcNow) {
  frozenWall = utcNow.Ticks();
  frozenSteady = TimeSpan::FromSeconds(1000).Ticks();
  // Set after the two counters, so a thread that sees the clock frozen also finds their new
  // values.
  isFrozen = true;
  isSlow = false;
  // Resets the saved frame as well, or a later EndFixedStep could bring back times from before.
  frame = outsideStep = {.game = 10, .real = 10, .gameDelta = 0, .realDelta = 0};
  frameCount = 0;
  timeScale = 1;
  targetFrameRate = -1;
}

void Clock::Advance(TimeSpan span) {
  JumpWallClock(span);
  frozenSteady += span.Ticks();
}

void Clock::JumpWallClock(TimeSpan span) { frozenWall += span.Ticks(); }

void Clock::SetSlow(bool slow) { isSlow = slow; }
bool Clock::IsSlow() { return isSlow; }

void Clock::Unfreeze() { isFrozen = false; }
bool Clock::IsFrozen() { return isFrozen; }

}  // namespace engine
