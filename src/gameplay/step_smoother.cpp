/*
 * Notes where the parent is at each fixed step and, in the frames between, shifts its own object
 * back along the way the parent has gone since.
 */
#include "gameplay/step_smoother.h"

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/objects/stage.h"

namespace gameplay {

REGISTER_COMPONENT(StepSmoother);

void StepSmoother::FixedUpdate() {
  _before = GetTransform().Parent()->Position().XY();
  _stepTime = engine::Clock::GameTime();
}

void StepSmoother::Update() {
  constexpr float Jump = 1;  // cells; nobody runs that fast, somebody has put it there
  const engine::Vec2 way = GetTransform().Parent()->Position().XY() - _before;
  const float share = static_cast<float>(engine::Clock::GameTime() - _stepTime) / engine::Stage::FixedStep;
  // A quarter into the step the offset is -0.75 of the way, so a quarter of it shows.
  GetTransform().SetLocalPosition(way.Length() > Jump ? engine::Vec2() : way * (engine::Clamp01(share) - 1));
}

}  // namespace gameplay
