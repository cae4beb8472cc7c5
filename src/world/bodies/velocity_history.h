// The last few velocities of a body, newest first. Landings and impacts show as differences between them, whatever the
// body has touched.
//
//   VelocityHistory history(3);
//   const float height = history.PushAndFallHeight(body.Velocity());   // in each physics step
//   if (history.HasLanded()) Land(height);
#pragma once

#include <vector>

#include "engine/base/vec.h"

namespace world {

class VelocityHistory {
 public:
  explicit VelocityHistory(int capacity) : _capacity(static_cast<std::size_t>(capacity)) {}

  void Push(engine::Vec2 velocity);
  // Also returns the height of a fall that ends at the fastest downward velocity in the history; 0 if there is none.
  float PushAndFallHeight(engine::Vec2 velocity);
  void Clear() { _samples.clear(); }
  int Count() const { return static_cast<int>(_samples.size()); }

  // 0 if the history is empty.
  float MinX() const;
  float MaxX() const;
  float MinY() const;
  float MaxY() const;
  float MaxAbsX() const;

  // The largest velocity divided by the smallest: 1 for steady motion, infinite if the body has stopped. A reversal is
  // infinite for RatioY; for RatioX, the difference between the two velocities counts.
  float RatioX() const;
  float RatioY() const;

  // It was falling, and has lost more than two thirds of its speed.
  bool HasLanded() const { return MinY() < -1 && RatioY() > 3; }

 private:
  std::size_t _capacity;
  std::vector<engine::Vec2> _samples;
};

}  // namespace world
