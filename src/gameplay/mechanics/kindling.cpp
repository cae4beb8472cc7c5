#include "gameplay/mechanics/kindling.h"

#include <array>
#include <cmath>

#include "engine/assets/component_type.h"
#include "engine/physics/physics.h"
#include "engine/tween/tween.h"
#include "flow/requests/result_window_model.h"
#include "gameplay/character_context.h"

namespace gameplay {

REGISTER_COMPONENT(Kindling);

void Kindling::Construct(CharacterContext& character, flow::ResultWindowModel* ending) {
  if (ending) _character = &character;
}

void Kindling::Awake() {
  constexpr float Glimmer = 0.22f;
  if (!_character) return;
  Get<world::FlickeringLight>().Strength = Glimmer;
  _lit->SetActive(false);
}

void Kindling::Update() {
  if (_character && _character->Playing.Value() && IsPassed()) Kindle();
}

bool Kindling::IsPassed() const {
  constexpr float Height = 8;
  const engine::Vec2 lamp = GetTransform().Position().XY(), visitor = _character->Position.Value();
  if (std::abs(visitor.x - lamp.x) > _reach || std::abs(visitor.y - lamp.y) > Height) return false;
  static const engine::LayerMask ground = engine::Layers::Mask({"default"});
  std::array<engine::CastHit, 1> hits;
  return engine::Physics::CastLine(lamp, visitor, hits, {.layers = ground, .hasTriggers = false}) == 0;
}

void Kindling::Kindle() {
  _character = nullptr;
  _lit->SetActive(true);
  if (_sounds) _sounds->Events.PlayId.Publish(app::SoundId::SwitchOn);
  if (_spark) _spark->Play();
  auto& lamp = Get<world::FlickeringLight>();
  engine::TweenTo<float>(
      *this, [&lamp] { return lamp.Strength; }, [&lamp](float strength) { lamp.Strength = strength; }, 1.f, 0.7f)
      .SetEase(engine::Ease::OutBack);
}

}  // namespace gameplay
