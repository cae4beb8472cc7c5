/*
 * Turns waiting times into moments on the clock of their kind and tells when these have come.
 */
#include "engine/streams/duration.h"

#include "engine/base/clock.h"

namespace engine {
namespace {

std::uint32_t timerStep = 0;

double Now(Duration::Kind kind) {
  switch (kind) {
    case Duration::Kind::Game:
      return Clock::GameTime();
    case Duration::Kind::Real:
      return Clock::RealTime();
    case Duration::Kind::Frames:
      return static_cast<double>(Clock::FrameCount());
  }
  return 0;
}

bool HasCome(double moment, Duration::Kind kind) {
  // Three frames of 0.1 s must be enough for 0.3 s, whatever their rounded sum is.
  constexpr double tolerance = 0.0001;
  return moment <= Now(kind) + tolerance;
}

}  // namespace

Deadline::Deadline(Duration duration)
    : _due(Now(duration.kind) + duration.amount), _step(timerStep), _kind(duration.kind) {}

// A deadline of 0 s made in this timer step is over in the next one at the earliest.
bool Deadline::IsOver() const { return _step != timerStep && HasCome(_due, _kind); }

Deadline Deadline::Next(Duration period) const {
  Deadline next(period);
  // Due at 1.0 with a period of 0.5: at 1.2 the next is 1.5; at 1.6 that has passed, so 2.1,
  // counted from now, stays.
  if (!HasCome(_due + period.amount, _kind)) next._due = _due + period.amount;
  return next;
}

void Deadline::BeginTimerStep() { ++timerStep; }

}  // namespace engine
