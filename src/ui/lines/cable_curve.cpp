/*
 * Samples a hanging chain whose length is the straight distance plus the slack. Points() reduces
 * length, width and rise to one equation, has SolveWidth find its root by bisection, and derives
 * the parameters of the cosh from that. MidPoint() works on the same samples.
 */
#include "ui/lines/cable_curve.h"

#include <cmath>

namespace ui {

using namespace engine;

namespace {

// The z > 0 with sinh(z) / z = ratio, for ratio > 1.
double SolveWidth(double ratio) {
  // sinh(z) / z grows with z, so the test flips once and halving the range closes in on the root.
  const auto isAbove = [&](double z) { return std::sinh(z) > ratio * z; };
  double low = 0, high = 1;
  while (high < 700 && !isAbove(high)) low = high, high *= 2;  // beyond that sinh is infinite
  for (int i = 0; i < 60; ++i) {
    const double middle = (low + high) / 2;
    (isAbove(middle) ? high : low) = middle;
  }
  // Not `low`, which can still be 0; Points() divides by the result.
  return high;
}

}  // namespace

std::vector<Vec2> CableCurve::Points() const {
  const int count = Max(Steps, 2);
  const double width = std::abs(End.x - Start.x), rise = End.y - Start.y;
  if (!(width > 0)) return {{}, {}};

  // y = lowest + a * cosh((x - middle) / a), fitted to the given length and ends.
  const double length = std::hypot(width, rise) + Max(0.0001f, Slack);
  // The least slack of 0.0001 keeps the ratio above 1, also where Slack is negative.
  const double z = SolveWidth(std::sqrt(length * length - rise * rise) / width);
  const double a = width / 2 / z;
  const double middle = (width - a * std::log((length + rise) / (length - rise))) / 2;
  const double lowest = (Start.y + End.y - length / std::tanh(z)) / 2;

  std::vector<Vec2> points;
  for (int i = 0; i < count; ++i) {
    const float part = static_cast<float>(i) / static_cast<float>(count - 1);
    const double height = lowest + a * std::cosh((width * part - middle) / a);
    points.push_back({Lerp(Start.x, End.x, part), static_cast<float>(height)});
  }
  return points;
}

Vec2 CableCurve::MidPoint() const {
  const auto points = Points();
  // With 21 points both indices are 10; with 20 they are 9 and 10, and the average lies between.
  return (points[(points.size() - 1) / 2] + points[points.size() / 2]) / 2;
}

}  // namespace ui
