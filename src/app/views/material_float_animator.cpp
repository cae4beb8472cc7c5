/*
 * Sets the named renderer value to the curve at time times speed, multiplied by the amplitude;
 * time counts from Start(), so each object begins at the curve's start.
 */
#include "app/views/material_float_animator.h"

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/graphics/renderer.h"

namespace app {

using namespace engine;

void MaterialFloatAnimator::Start() { _startedAt = Clock::GameTime(); }

void MaterialFloatAnimator::Update() {
  const auto time = static_cast<float>(Clock::GameTime() - _startedAt);
  Get<Renderer>().Values().SetFloat(_value, _curve.At(time * _speed) * _amplitude);
}

REGISTER_COMPONENT(MaterialFloatAnimator);

}  // namespace app
