/*
 * Each physics step records where the parent is before it moves; each frame then shifts this
 * object back by the part of the movement that is still to be shown.
 */
#include "world/bodies/step_smoother.h"

#include <cmath>

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/objects/stage.h"

namespace world {

REGISTER_COMPONENT(StepSmoother);

void StepSmoother::NoteStep() {
  const engine::Transform& body = *GetTransform().Parent();
  _place = body.Position();
  _angle = body.Rotation();
  _stepTime = engine::Clock::GameTime();
}

void StepSmoother::Update() {
  constexpr float Jump = 1;  // cells; nothing moves that fast, so the body was teleported
  const engine::Transform& body = *GetTransform().Parent();
  const engine::Vec3 way = body.Position() - _place;
  // The shorter way round: from 359 to 1 degree is a turn of 2, not -358.
  const float turn = std::remainder(body.Rotation() - _angle, 360.f);
  const float share = static_cast<float>(engine::Clock::GameTime() - _stepTime) / engine::Stage::FixedStep;
  // Halfway through a step, half of the movement is missing. After a teleport nothing is, so the
  // picture does not glide across the level.
  const float missing = way.XY().Length() > Jump ? 0 : 1 - engine::Clamp01(share);
  GetTransform().SetLocalPosition(body.ToLocal(body.Position() - way * missing));
  GetTransform().SetLocalRotation(-turn * missing);
}

}  // namespace world
