#include "engine/streams/alarm.h"

#include "engine/base/clock.h"
#include "engine/base/log.h"

namespace engine {
namespace {

constexpr auto allKinds = {Duration::Kind::Game, Duration::Kind::Real, Duration::Kind::Frames};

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

Link& AlarmsOf(Duration::Kind kind) {
  static Link* const rings = new Link[3];  // never destroyed: alarms may outlast it at exit
  return rings[static_cast<int>(kind)];
}

}  // namespace

Deadline::Deadline(Duration duration) : due(Now(duration.kind) + duration.amount), kind(duration.kind) {}

bool Deadline::IsOver() const {
  // Three frames of 0.1 s must be enough for 0.3 s, whatever their rounded sum is.
  constexpr double tolerance = 0.0001;
  return due <= Now(kind) + tolerance;
}

void Alarm::Set(Deadline deadline) {
  _deadline = deadline;
  Join();
}

void Alarm::SetAgain(Duration period) {
  _deadline.due += period.amount;
  if (_deadline.IsOver()) _deadline = Deadline(period);
  Join();
}

void Alarm::Join() {
  Leave();
  Link& ring = AlarmsOf(_deadline.kind);
  Link* place = &ring;
  while (place->Previous() != &ring && static_cast<Alarm*>(place->Previous())->_deadline.due > _deadline.due) {
    place = place->Previous();
  }
  JoinBefore(*place);
}

void Alarm::RingDue() {
  Link due;
  for (const auto kind : allKinds) {
    Link& ring = AlarmsOf(kind);
    while (!ring.IsAlone() && static_cast<Alarm*>(ring.Next())->_deadline.IsOver()) ring.Next()->JoinBefore(due);
  }
  while (!due.IsAlone()) {
    const Running running;
    auto* alarm = static_cast<Alarm*>(due.Next());
    alarm->Leave();
    try {
      alarm->Ring();
    } catch (...) {
      Log::Exception(std::current_exception(), "timer");
    }
  }
}

void Alarm::StopAll() {
  for (const auto kind : allKinds) {
    while (!AlarmsOf(kind).IsAlone()) AlarmsOf(kind).Next()->Leave();
  }
}

}  // namespace engine
