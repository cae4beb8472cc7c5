// Moves a row of followers along a path, at a speed that may change at any time. On a loop, each of them starts over at
// the end; otherwise the whole row turns back when its first or last follower reaches an end of the path.
//
//   PathMover mover(PathMotionMode::PingPong, path, speed, anchor);
//   mover.AddFollower(*_follower, 0);
//   mover.Start();                     // until the mover is destroyed
#pragma once

#include <vector>

#include "engine/base/enum_names.h"
#include "engine/streams/property.h"
#include "foundation/cells/point_list.h"
#include "foundation/ticks/tick_scheduler.h"
#include "world/mechanics/path_follower.h"

namespace world {

enum class PathMotionMode { PingPong = 0, Loop = 1 };
constexpr auto NamesOf(PathMotionMode) {
  return std::to_array<engine::EnumName<PathMotionMode>>(
      {{PathMotionMode::PingPong, "there and back"}, {PathMotionMode::Loop, "round"}});
}

class PathMover {
 public:
  // The points of the path are relative to `anchor`. Later changes to the path are ignored.
  PathMover(PathMotionMode mode, const foundation::PointList& path, const engine::ReadOnlyProperty<float>& speed,
            engine::Vec3 anchor)
      : _mode(mode), _path(path), _speed(speed), _anchor(anchor) {}

  // The positions in the row, and how far the whole row has moved when it starts. After Start these do nothing.
  void AddFollower(PathFollower& follower, float distance);
  void Shift(float way);
  void Start();
  // From where it is now. Does nothing on a loop.
  void TurnBack();

 private:
  struct Place {
    engine::Ref<PathFollower> Follower;
    float Distance = 0;
    bool HasJumped = true;  // it teleports to its place instead of moving there
  };
  struct Row {
    std::vector<Place> Places;
    bool IsBackwards = false;
  };

  void Start(Row& row, const foundation::TickScheduler& tick);
  void Show(Row& row, float seconds) const;
  void Advance(Row& row, float way) const;
  void GoRound(Row& row, float way) const;
  void GoThereAndBack(Row& row, float way) const;

  const PathMotionMode _mode;
  const foundation::PointList _path;
  const engine::ReadOnlyProperty<float> _speed;
  const engine::Vec3 _anchor;
  bool _isStarted = false;
  Row _frameFollowers, _physicsFollowers;
  engine::Owner _ticks;
};

}  // namespace world
