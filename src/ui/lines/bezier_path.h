// A smooth path through points: a chain of cubic curves. The handles between two anchors bend the curve.
//
//   BezierPath path;
//   path.BuildSmooth(stations, 0.3f);
//   line.SetPoints(path.Adaptive());
#pragma once

#include <span>
#include <vector>

#include "engine/base/vec.h"

namespace ui {

class BezierPath {
 public:
  using Points = std::vector<engine::Vec2>;

  int Resolution = 10;               // points per curve, for Uniform
  float MinDistance = 0.01f;         // squared; Adaptive does not divide shorter pieces
  float StraightThreshold = -0.99f;  // nor straighter ones: the cosine of the angle at their middle

  // An anchor, then for each curve two handles and the next anchor.
  void SetPoints(Points points) { _points = std::move(points); }
  const Points& ControlPoints() const { return _points; }
  int SegmentCount() const { return _points.empty() ? 0 : (static_cast<int>(_points.size()) - 1) / 3; }

  // Passes through all anchors. `smoothing` is how far the handles reach towards the neighbours: 0 gives straight
  // lines, 0.3 soft ones.
  void BuildSmooth(std::span<const engine::Vec2> anchors, float smoothing);
  // The same for a hand-drawn line, from its end to its start, with fewer anchors: a point is kept only if the next one
  // is farther than `least` from it, and farther than `most` from the last one kept. Both are squared distances.
  void FitSampledPoints(std::span<const engine::Vec2> samples, float least, float most, float smoothing);

  static engine::Vec2 CubicPoint(float t, engine::Vec2 p0, engine::Vec2 p1, engine::Vec2 p2, engine::Vec2 p3);
  engine::Vec2 PointOnCurve(int curve, float t) const;

  Points Uniform() const;   // the same number on each curve
  Points Adaptive() const;  // more where it bends

 private:
  void Refine(int curve, float from, float to, Points& points) const;

  Points _points;
};

}  // namespace ui
