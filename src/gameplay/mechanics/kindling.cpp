/*
 * Moves the strength of one light between a glimmer and full burning. Awake dims it and starts
 * listening to the character's body, and Update asks in every frame whether the character has
 * passed, until Kindle sets `_isBurning`. A body that starts leaving goes through SayGoodbye
 * instead, which ends in Kindle or FlareUp. All of this depends on `_character`; while it is null,
 * the light stays as it was built.
 */
#include "gameplay/mechanics/kindling.h"

#include <array>
#include <cmath>

#include "engine/assets/component_type.h"
#include "engine/physics/physics.h"
#include "engine/streams/timer.h"
#include "engine/tween/tween.h"
#include "flow/requests/result_window_model.h"
#include "gameplay/character_context.h"

namespace gameplay {

REGISTER_COMPONENT(Kindling);

void Kindling::Construct(CharacterContext& character, flow::ResultWindowModel* ending) {
  // `ending` only tells whether this is a real level; it is not kept.
  if (ending) _character = &character;
}

void Kindling::Awake() {
  constexpr float Glimmer = 0.22f;
  if (!_character) return;
  _flame->Strength = Glimmer;
  _lit->SetActive(false);
  _character->Body.Subscribe(*this, [this](const std::shared_ptr<CharacterBody>& body) {
    // There may be no body at the moment.
    if (!body) return;
    body->AnimationKind.Where([](MotionKind kind) { return kind == MotionKind::Leaving; }).Subscribe(*this, [this] {
      SayGoodbye();
    });
  });
}

void Kindling::SayGoodbye() {
  constexpr float InSight = 10, SecondsPerCell = 0.1f;
  const float way = Distance(_character->Position.Value(), GetTransform().Position().XY());
  if (way > InSight) return;
  // A lamp 5 cells away waits half a second, one at 10 cells a full one. Whether it burns is asked
  // only when the time is up, since it may have been lit meanwhile.
  engine::Timer(way * SecondsPerCell).Subscribe(*this, [this] { _isBurning ? FlareUp() : Kindle(); });
}

void Kindling::Update() {
  if (_character && !_isBurning && _character->Playing.Value() && IsPassed()) Kindle();
}

bool Kindling::IsPassed() const {
  constexpr float Height = 8;
  const engine::Vec2 lamp = GetTransform().Position().XY(), visitor = _character->Position.Value();
  // The box is checked first, so rays are cast only when the character is near.
  if (std::abs(visitor.x - lamp.x) > _reach || std::abs(visitor.y - lamp.y) > Height) return false;
  static const engine::LayerMask ground = engine::Layers::Mask({"default"});
  // Room for one hit is enough: any ground in between hides the lamp.
  std::array<engine::CastHit, 1> hits;
  return engine::Physics::CastLine(lamp, visitor, hits, {.layers = ground, .hasTriggers = false}) == 0;
}

void Kindling::Kindle() {
  _isBurning = true;
  _lit->SetActive(true);
  if (_sounds) _sounds->Events.PlayId.Publish(app::SoundId::SwitchOn);
  if (_spark) _spark->Play();
  // OutBack shoots a little past 1 before it settles there.
  ChangeStrength(1, 0.7f).SetEase(engine::Ease::OutBack);
}

void Kindling::FlareUp() {
  if (_spark) _spark->Play();
  engine::NewSequence(*this)
      .Append(ChangeStrength(1.8f, 0.2f).SetEase(engine::Ease::OutSine))
      .Append(ChangeStrength(1, 1.2f).SetEase(engine::Ease::InOutSine));
}

engine::Tween& Kindling::ChangeStrength(float end, float seconds) {
  auto& lamp = *_flame;
  return engine::TweenTo<float>(
      *this, [&lamp] { return lamp.Strength; }, [&lamp](float strength) { lamp.Strength = strength; }, end, seconds);
}

}  // namespace gameplay
