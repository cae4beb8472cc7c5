/*
 * Keeps a distance along the path for each follower and turns it into a position on every tick.
 * Followers are sorted into two rows, one moved per frame and one per physics step, with the same
 * logic for both. AddFollower and Shift prepare the rows, and Start fixes them. From then on a
 * tick advances a row by the current speed and shows it.
 */
#include "world/mechanics/path_mover.h"

#include <algorithm>

#include "engine/base/clock.h"
#include "foundation/ticks/startup_services.h"

namespace world {

using foundation::StartupServices;

void PathMover::AddFollower(PathFollower& follower, float distance) {
  if (_isStarted) return;
  (follower.IsPhysical() ? _physicsFollowers : _frameFollowers).Places.push_back({follower, distance});
}

void PathMover::Shift(float way) {
  if (_isStarted) return;
  for (Row* row : {&_frameFollowers, &_physicsFollowers}) {
    // On a path of 4, a shift of -0.5 from the start is reflected to 0.5.
    Advance(*row, way);
    row->IsBackwards = false;  // whatever the shift, it starts forwards
  }
}

void PathMover::Start() {
  if (std::exchange(_isStarted, true)) return;
  Start(_frameFollowers, StartupServices::UpdateTick2());
  Start(_physicsFollowers, StartupServices::FixedTick2());
}

void PathMover::TurnBack() {
  if (_mode == PathMotionMode::Loop) return;
  // Distances stay as they are; GoThereAndBack works out the rest from this flag.
  for (Row* row : {&_frameFollowers, &_physicsFollowers}) row->IsBackwards = !row->IsBackwards;
}

void PathMover::Start(Row& row, const foundation::TickScheduler& tick) {
  if (row.Places.empty()) return;
  for (Place& place : row.Places) place.HasJumped = true;
  Show(row, 0);
  tick.SubscribeGuarded(_ticks, [this, &row] {
    const float seconds = engine::Clock::GameDelta();
    // Cleared before Advance, so that a follower teleports only in the tick in which it starts
    // over.
    for (Place& place : row.Places) place.HasJumped = false;
    Advance(row, _speed.Value() * seconds);
    Show(row, seconds);
  });
}

void PathMover::Show(Row& row, float seconds) const {
  for (const Place& place : row.Places) {
    if (!place.Follower) continue;
    const engine::Vec3 target = _anchor + _path.GetPointAtDistance(place.Distance);
    if (place.HasJumped) {
      place.Follower->Teleport(target);
    } else {
      place.Follower->MoveTo(target, seconds);
    }
  }
}

void PathMover::Advance(Row& row, float way) const {
  if (row.Places.empty() || _path.Length() <= 0) return;
  if (_mode == PathMotionMode::Loop) {
    GoRound(row, way);
  } else {
    GoThereAndBack(row, way);
  }
}

void PathMover::GoRound(Row& row, float way) const {
  for (Place& place : row.Places) {
    place.Distance += way;
    if (place.Distance >= 0 && place.Distance <= _path.Length()) continue;
    // On a length of 4, 4.3 becomes 0.3 and -0.5 becomes 3.5.
    place.Distance = engine::Repeat(place.Distance, _path.Length());
    // Moving there instead would send a body across the level at great speed.
    place.HasJumped = true;
  }
}

// All move by the same distance, or each turn would bring them a little closer together.
void PathMover::GoThereAndBack(Row& row, float way) const {
  const auto [first, last] = std::ranges::minmax_element(row.Places, {}, &Place::Distance);
  const float from = first->Distance;
  const float room = _path.Length() - (last->Distance - from);
  // A row as long as the path cannot move.
  if (room <= 0) return;
  // There and back is one round; its second half runs backwards.
  const float round = engine::Repeat((row.IsBackwards ? 2 * room - from : from) + way, 2 * room);
  row.IsBackwards = round > room;
  const float to = row.IsBackwards ? 2 * room - round : round;
  for (Place& place : row.Places) place.Distance += to - from;
}

}  // namespace world
