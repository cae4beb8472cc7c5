/*
 * Makes a registered light flicker by shrinking its radius, and the scale of an optional target,
 * in proportion to a level. Each tick moves the level towards a value from 0 to 1 that is drawn
 * anew every third frame.
 */
#include "world/flickering_light.h"

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "foundation/ticks/startup_services.h"
#include "world/light_registry.h"

namespace world {

using engine::Clock;

REGISTER_COMPONENT(FlickeringLight);

void FlickeringLight::Construct(LightRegistry& registry) {
  foundation::StartupServices::UpdateTick1().SubscribeGuarded(*this, [this] { Tick(); });
  registry.Register(*this, _source);
}

void FlickeringLight::Tick() {
  if (Clock::FrameCount() % 3 == 0) _target = NextFlicker();
  _level = engine::Lerp(_level, _target, Clock::GameDelta() * 8);
  _source.Position.Set((_anchor ? *_anchor : GetTransform()).Position().XY());
  _source.Radius.Set(Strength * _radius * (1 - _level * _radiusFlicker));
  if (!_scaleTarget) return;
  const float scale = Strength * (1 - _level * _scaleFlicker);
  _scaleTarget->SetLocalScale({scale, scale});
}

// Flames are restless: half of the draws give 1, and calm ones are drawn again, five times at most.
float FlickeringLight::NextFlicker() {
  constexpr int Steps = 15, Restless = 4 | 8;
  int draw = 0;
  // A draw of 2 has neither bit and is repeated; 6 is kept and gives 6 / 15 = 0.4; 20 is capped at
  // 15 and gives 1.
  for (int i = 0; i < 5 && (draw & Restless) == 0; ++i) draw = engine::Random::Range(0, 32);
  return static_cast<float>(engine::Min(draw, Steps)) / Steps;
}

}  // namespace world
