// A cable that hangs between two points.
//
//   CableCurve cable{.Start = {0, 300}, .End = {400, 200}, .Slack = 80};
//   line.SetPoints(cable.Points());
#pragma once

#include <vector>

#include "engine/base/vec.h"

namespace ui {

struct CableCurve {
  engine::Vec2 Start{0, 1}, End{1, 1};
  float Slack = 0.5f;  // how much longer it is than the straight line
  int Steps = 20;      // the number of points, at least 2

  // From end to end; (0, 0) twice for one that hangs straight down, which has no curve.
  std::vector<engine::Vec2> Points() const;
  engine::Vec2 MidPoint() const;
};

}  // namespace ui
