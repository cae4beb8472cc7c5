/*
 * Checks the curves as bare lists of points, without a mesh. BezierPath is filled in three ways,
 * from anchors to smooth, from control points and from sampled points, and then read back as
 * control points or as points along the curve. CableCurve is compared with the ends and the length
 * it was given.
 */
#include <gmock/gmock.h>

#include "ui/lines/bezier_path.h"
#include "ui/lines/cable_curve.h"

namespace ui {
namespace {

using namespace engine;
using testing::ElementsAre;

TEST(BezierPath, HandlesAreBesideTheirAnchors) {
  BezierPath path;
  path.BuildSmooth(std::vector<Vec2>{{0, 0}, {10, 0}}, 0.25f);
  EXPECT_THAT(path.ControlPoints(), ElementsAre(Vec2(0, 0), Vec2(2.5f, 0), Vec2(7.5f, 0), Vec2(10, 0)));

  path.BuildSmooth(std::vector<Vec2>{{0, 0}, {10, 10}, {20, 0}}, 0.5f);
  ASSERT_EQ(path.SegmentCount(), 2);
  // The neighbours are (0, 0) and (20, 0), so the handles lie level with the anchor. Each reaches
  // half of the sqrt(200) to its neighbour, about 7.07.
  const float reach = std::sqrt(200.f) / 2;
  EXPECT_EQ(path.ControlPoints()[2], Vec2(10 - reach, 10)) << "along the line between the neighbours";
  EXPECT_EQ(path.ControlPoints()[4], Vec2(10 + reach, 10));

  path.BuildSmooth(std::vector<Vec2>{{1, 1}}, 0.5f);
  EXPECT_THAT(path.Adaptive(), ElementsAre());
}

TEST(BezierPath, UniformPointsIncludeTheAnchors) {
  BezierPath path;
  // Seven points make two curves that share (10, 0); the eighth completes no curve and is ignored.
  path.SetPoints({{0, 0}, {0, 10}, {10, 10}, {10, 0}, {10, -10}, {20, -10}, {20, 0}, {99, 99}});
  const auto points = path.Uniform();
  // Ten steps for each of two curves, and the very first point.
  ASSERT_EQ(points.size(), 21u);
  EXPECT_EQ(points[0], Vec2(0, 0));
  // Halfway along the first curve: x = (3 * 10 + 10) / 8 = 5, y = (3 * 10 + 3 * 10) / 8 = 7.5.
  EXPECT_EQ(points[5], Vec2(5, 7.5f));
  EXPECT_EQ(points[10], Vec2(10, 0));
  EXPECT_EQ(points[20], Vec2(20, 0));
}

TEST(BezierPath, AdaptivePointsAreDenserInBends) {
  BezierPath path;
  path.SetPoints({{0, 0}, {10, 0}, {20, 0}, {30, 0}});
  EXPECT_THAT(path.Adaptive(), ElementsAre(Vec2(0, 0), Vec2(15, 0), Vec2(30, 0)));
  path.SetPoints({{0, 0}, {0, 40}, {10, 40}, {10, 0}});
  EXPECT_GT(path.Adaptive().size(), 8u);
  // Both ends coincide, so the straight way between them says nothing about the bend.
  path.SetPoints({{0, 0}, {40, 40}, {-40, 40}, {0, 0}});
  EXPECT_GT(path.Adaptive().size(), 8u) << "a loop";
  path.SetPoints({{0, 0}, {0, 1e12f}, {1e12f, 1e12f}, {1e12f, 0}});
  EXPECT_LE(path.Adaptive().size(), 4097u) << "ends, however large it is";
}

TEST(BezierPath, FewAnchorsFollowALineDrawnByHand) {
  BezierPath path;
  std::vector<Vec2> samples;
  for (int i = 0; i <= 100; ++i) samples.push_back({static_cast<float>(i), 0});
  path.FitSampledPoints(samples, 0.5f, 400, 0.3f);
  EXPECT_LT(path.SegmentCount(), 7);
  // The path runs against the order of the samples, from the last to the first.
  EXPECT_EQ(path.ControlPoints().front(), Vec2(100, 0));
  EXPECT_EQ(path.ControlPoints().back(), Vec2(0, 0));

  path.FitSampledPoints(std::vector<Vec2>{{0, 0}, {5, 0}}, 0.5f, 400, 0.3f);
  EXPECT_EQ(path.SegmentCount(), 1);
}

float LengthOf(const std::vector<Vec2>& points) {
  float length = 0;
  for (std::size_t i = 1; i < points.size(); ++i) length += Distance(points[i - 1], points[i]);
  return length;
}

TEST(CableCurve, HangsBetweenItsEndsWithItsLength) {
  struct Case {
    const char* rule;
    CableCurve cable;
  };
  const Case cases[] = {
      {"soft", {{0, 0}, {300, 100}, 200, 200}},
      {"to the left", {{300, 100}, {0, 0}, 200, 200}},
      {"taut", {{0, 0}, {10, 0}, 0, 200}},
      {"taut, and large", {{0, 50}, {1200, 0}, -1, 200}},
      {"nearly a loop", {{0, 0}, {1, 0}, 500, 20000}},
  };
  for (const auto& [rule, cable] : cases) {
    const auto points = cable.Points();
    EXPECT_LT(Distance(points.front(), cable.Start), 0.01f) << rule;
    EXPECT_LT(Distance(points.back(), cable.End), 0.01f) << rule;
    // Chords are a little shorter than the curve they span, hence the tolerance and the many
    // steps. A slack of -1 counts as 0.
    EXPECT_NEAR(LengthOf(points), Distance(cable.Start, cable.End) + Max(0.f, cable.Slack), 0.2f) << rule;
  }
}

TEST(CableCurve, HasAtLeastTwoPointsAndAMiddle) {
  // One step is raised to two, so the middle is the average of the two ends.
  CableCurve cable{{0, 0}, {10, 0}, 5, 1};
  EXPECT_EQ(cable.Points().size(), 2u);
  EXPECT_LT(Distance(cable.MidPoint(), {5, 0}), 0.001f);
  cable.Steps = 21;
  EXPECT_EQ(cable.MidPoint(), cable.Points()[10]);
  EXPECT_LT(cable.MidPoint().y, -3);
  cable.End.x = 0;
  EXPECT_EQ(cable.MidPoint(), Vec2()) << "straight down";
}

}  // namespace
}  // namespace ui
