#include "world/light/flickering_light.h"

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "foundation/ticks/startup_services.h"
#include "world/light/light_registry.h"

namespace world {

using engine::Clock;

REGISTER_COMPONENT(FlickeringLight);

void FlickeringLight::Construct(LightRegistry& registry) {
  foundation::StartupServices::UpdateTick1().SubscribeGuarded(*this, [this] { Tick(); });
  registry.Register(*this, _source);
  registry.VisibleSources().Subscribe(*this, [this](const std::vector<LightSource*>& sources) { FindRoom(sources); });
}

// Glows add up: a row of lamps would become one white spot.
void FlickeringLight::FindRoom(const std::vector<LightSource*>& sources) {
  constexpr float Enough = 3, MinRoom = 0.4f;  // a distance in cells, and a share of the glow
  float nearest = Enough;
  for (const LightSource* const other : sources) {
    const bool isLamp = other != &_source && other->Radius.Value() > _radius / 2;
    if (isLamp) nearest = engine::Min(nearest, Distance(other->Position.Value(), _source.Position.Value()));
  }
  _room = engine::Max(nearest / Enough, MinRoom);
}

void FlickeringLight::Tick() {
  if (Clock::FrameCount() % 3 == 0) _target = NextFlicker();
  _level = engine::Lerp(_level, _target, Clock::GameDelta() * 8);
  _source.Position.Set((_anchor ? *_anchor : GetTransform()).Position().XY());
  _source.Radius.Set(Strength * _radius * (1 - _level * _radiusFlicker));
  if (!_scaleTarget) return;
  _glow = engine::Lerp(_glow, _room, Clock::GameDelta() * 4);
  const float scale = Strength * _glow * (1 - _level * _scaleFlicker);
  _scaleTarget->SetLocalScale({scale, scale});
}

// Flames are restless: half of the draws give 1, and calm ones are repeated, up to five draws in all.
float FlickeringLight::NextFlicker() {
  constexpr int Steps = 15, Restless = 4 | 8;
  int draw = 0;
  for (int i = 0; i < 5 && (draw & Restless) == 0; ++i) draw = engine::Random::Range(0, 32);
  return static_cast<float>(engine::Min(draw, Steps)) / Steps;
}

}  // namespace world
