/*
 * Keeps a short list of velocities and derives extremes and ratios from it on demand, so nothing
 * needs updating when a sample is added or dropped.
 */
#include "world/bodies/velocity_history.h"

#include <algorithm>
#include <limits>

#include "engine/physics/physics_util_2d.h"

namespace world {
namespace {

constexpr float Infinite = std::numeric_limits<float>::infinity();

float MinOf(const std::vector<engine::Vec2>& samples, float engine::Vec2::* axis) {
  // std::ranges::min and max must not be given an empty range.
  return samples.empty() ? 0 : std::ranges::min(samples, {}, axis).*axis;
}
float MaxOf(const std::vector<engine::Vec2>& samples, float engine::Vec2::* axis) {
  return samples.empty() ? 0 : std::ranges::max(samples, {}, axis).*axis;
}

}  // namespace

void VelocityHistory::Push(engine::Vec2 velocity) {
  // The oldest sample is at the back and makes room first, so the capacity is not exceeded.
  if (_samples.size() == _capacity) _samples.pop_back();
  _samples.insert(_samples.begin(), velocity);
}

float VelocityHistory::PushAndFallHeight(engine::Vec2 velocity) {
  Push(velocity);
  return engine::PhysicsUtil2D::FallDistance(MinY());
}

float VelocityHistory::MinX() const { return MinOf(_samples, &engine::Vec2::x); }
float VelocityHistory::MaxX() const { return MaxOf(_samples, &engine::Vec2::x); }
float VelocityHistory::MinY() const { return MinOf(_samples, &engine::Vec2::y); }
float VelocityHistory::MaxY() const { return MaxOf(_samples, &engine::Vec2::y); }
float VelocityHistory::MaxAbsX() const { return std::max(std::abs(MinX()), std::abs(MaxX())); }

float VelocityHistory::RatioX() const {
  if (Count() < 2) return 1;
  const float least = std::min(std::abs(MinX()), std::abs(MaxX()));
  // Speeds of 2 and 6 give (6 - 2 + 2) / 2 = 3, the plain quotient; -2 and 2 also give 3, because
  // the whole change counts.
  return least == 0 ? Infinite : (MaxX() - MinX() + least) / least;
}

float VelocityHistory::RatioY() const {
  if (Count() < 2) return 1;
  // Falling at -9 and then at -2 gives 4.5, which HasLanded takes as a landing.
  return MinY() * MaxY() <= 0 ? Infinite : MinY() / MaxY();
}

}  // namespace world
