// The last few velocities of a body, newest first. Landings and impacts show in how they differ, whatever the body has
// touched.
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
  // Also tells how deep something has fallen that moves as the fastest downward one here; 0 when none goes down.
  float PushAndFallHeight(engine::Vec2 velocity);
  void Clear() { _samples.clear(); }
  int Count() const { return static_cast<int>(_samples.size()); }

  // 0 while it is empty.
  float MinX() const;
  float MaxX() const;
  float MinY() const;
  float MaxY() const;
  float MaxAbsX() const;

  // How many times the least velocity is the largest one: 1 for a steady motion, infinite when the body has stopped or
  // turned. Sideways turns count as the way between both.
  float RatioX() const;
  float RatioY() const;

  // It fell, and has lost more than two thirds of its speed.
  bool HasLanded() const { return MinY() < -1 && RatioY() > 3; }

 private:
  std::size_t _capacity;
  std::vector<engine::Vec2> _samples;
};

}  // namespace world
