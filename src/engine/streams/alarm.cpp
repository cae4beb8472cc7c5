/*
 * Keeps the set alarms in one ring for each kind of time, sorted by deadline, so that the due ones
 * are at the front. Being linked into a ring is what makes an alarm set; leaving it stops the
 * alarm.
 */
#include "engine/streams/alarm.h"

#include "engine/base/log.h"

namespace engine {
namespace {

constexpr auto allKinds = {Duration::Kind::Game, Duration::Kind::Real, Duration::Kind::Frames};

Link& AlarmsOf(Duration::Kind kind) {
  static Link* const rings = new Link[3];  // never destroyed: alarms may outlast it at exit
  return rings[static_cast<int>(kind)];
}

}  // namespace

void Alarm::Set(Deadline deadline) {
  Leave();
  _deadline = deadline;
  Link& ring = AlarmsOf(deadline.Kind());
  Link* place = &ring;
  // Searches from the back and stops at an equal deadline: a new 2 goes behind 1, 2 and before 3.
  while (place->Previous() != &ring && deadline.IsBefore(static_cast<Alarm*>(place->Previous())->_deadline)) {
    place = place->Previous();
  }
  JoinBefore(*place);
}

void Alarm::SetAgain(Duration period) { Set(_deadline.Next(period)); }

void Alarm::RingDue() {
  Deadline::BeginTimerStep();
  Link due;
  for (const auto kind : allKinds) {
    Link& ring = AlarmsOf(kind);
    while (!ring.IsAlone() && static_cast<Alarm*>(ring.Next())->_deadline.IsOver()) ring.Next()->JoinBefore(due);
  }
  while (!due.IsAlone()) {
    const Running running;
    auto* alarm = static_cast<Alarm*>(due.Next());
    // Unlinked first, so that Ring() can set the alarm again; it is not touched after Ring().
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
