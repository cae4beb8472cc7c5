/*
 * Builds a chain of cubic curves from anchors or from a drawn line and samples it as points. Both
 * builders fill the same list of control points, from which PointOnCurve reads; Uniform and
 * Adaptive differ only in where they sample.
 */
#include "ui/lines/bezier_path.h"

#include <cmath>

namespace ui {

using namespace engine;

// At an inner anchor both handles lie on a line parallel to the one through its neighbours, so the
// path has no corner there. Three anchors give 7 points, that is two curves; fewer than two leave
// the path empty.
void BezierPath::BuildSmooth(std::span<const Vec2> anchors, float smoothing) {
  _points.clear();
  const std::size_t count = anchors.size();
  if (count < 2) return;
  _points = {anchors[0], anchors[0] + (anchors[1] - anchors[0]) * smoothing};
  for (std::size_t i = 1; i + 1 < count; ++i) {
    const Vec2 before = anchors[i - 1], anchor = anchors[i], next = anchors[i + 1];
    const Vec2 way = (next - before).Normalized() * smoothing;
    _points.insert(_points.end(),
                   {anchor - way * Distance(anchor, before), anchor, anchor + way * Distance(anchor, next)});
  }
  const Vec2 last = anchors[count - 1];
  _points.insert(_points.end(), {last + (anchors[count - 2] - last) * smoothing, last});
}

void BezierPath::FitSampledPoints(std::span<const Vec2> samples, float least, float most, float smoothing) {
  if (samples.size() < 2) return;
  Points kept{samples[0]};
  Vec2 candidate = samples[1];
  for (const Vec2 sample : samples.subspan(2)) {
    if ((candidate - sample).SquaredLength() > least && (kept.back() - sample).SquaredLength() > most) {
      kept.push_back(candidate);
    }
    candidate = sample;
  }
  if (kept.size() > 1) {
    // The last one kept may lie close to the end: move it towards the middle of its neighbours.
    Vec2& last = kept.back();
    const Vec2 before = kept[kept.size() - 2];
    // With the neighbours at 0 and 12 and the last one at 10, it moves by (10 - 2) / 2 = 4 to 6.
    last += (before - candidate).Normalized() * ((Distance(last, before) - Distance(candidate, last)) / 2);
  }
  kept.push_back(candidate);
  BuildSmooth(Points(kept.rbegin(), kept.rend()), smoothing);
}

Vec2 BezierPath::CubicPoint(float t, Vec2 p0, Vec2 p1, Vec2 p2, Vec2 p3) {
  const float u = 1 - t;
  return p0 * (u * u * u) + p1 * (3 * u * u * t) + p2 * (3 * u * t * t) + p3 * (t * t * t);
}

Vec2 BezierPath::PointOnCurve(int curve, float t) const {
  // Neighbouring curves share an anchor, so curve 1 uses the points 3 to 6.
  const Vec2* p = &_points[static_cast<std::size_t>(curve) * 3];
  return CubicPoint(t, p[0], p[1], p[2], p[3]);
}

BezierPath::Points BezierPath::Uniform() const {
  Points points;
  for (int curve = 0; curve < SegmentCount(); ++curve) {
    // Later curves skip their start, which is the end of the one before: three curves of 10 give
    // 31 points.
    for (int i = curve == 0 ? 0 : 1; i <= Resolution; ++i) {
      points.push_back(PointOnCurve(curve, static_cast<float>(i) / static_cast<float>(Resolution)));
    }
  }
  return points;
}

BezierPath::Points BezierPath::Adaptive() const {
  Points points;
  for (int curve = 0; curve < SegmentCount(); ++curve) {
    if (curve == 0) points.push_back(PointOnCurve(0, 0));
    Refine(curve, 0, 1, points);
    points.push_back(PointOnCurve(curve, 1));
  }
  return points;
}

// Adds what lies between the two ends, in order.
void BezierPath::Refine(int curve, float from, float to, Points& points) const {
  constexpr float Finest = 1 / 4096.f;  // huge curves would otherwise be divided until the precision runs out
  const Vec2 start = PointOnCurve(curve, from), end = PointOnCurve(curve, to);
  const float middle = (from + to) / 2;
  const Vec2 point = PointOnCurve(curve, middle);

  const bool isWhole = from == 0 && to == 1;  // an S is straight in its middle, and a loop ends where it began
  const bool isShort = to - from < Finest || (start - end).SquaredLength() < MinDistance;
  // The cosine is -1 when both ends lie in opposite directions from the middle, and rises as the
  // piece bends.
  const bool isStraight = Dot((start - point).Normalized(), (end - point).Normalized()) <= StraightThreshold;
  if (!isWhole && (isShort || isStraight)) return;
  Refine(curve, from, middle, points);
  points.push_back(point);
  Refine(curve, middle, to, points);
}

}  // namespace ui
