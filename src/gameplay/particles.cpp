/*
 * Emits short-lived objects, each a picture that drifts outwards and up while it changes size and
 * fades. Play gives a burst at once and, if there is a rate, lets Update add more until Stop. Once
 * emitted, a particle is run by its own tweens and removes itself.
 */
#include "gameplay/particles.h"

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/tween/fade.h"
#include "engine/tween/transform_tweens.h"

namespace gameplay {

using engine::Random;
using engine::Vec2;

REGISTER_COMPONENT(Particles);

void Particles::Play() {
  for (int i = 0; i < _burst; ++i) Emit();
  _isPlaying = _rate > 0;
}

void Particles::Update() {
  if (!_isPlaying) return;
  // The fraction is carried over: at 20 a second and frames of 0.02 s, 0.4 are due per frame, so
  // the third emits one and keeps 0.2.
  _due += _rate * engine::Clock::GameDelta();
  for (; _due >= 1; --_due) Emit();
}

void Particles::Emit() {
  auto& object = engine::GameObject::Create("particle");
  auto& transform = object.GetTransform();
  // Used for both the start and the direction, so that what starts on the right flies to the
  // right.
  const float side = Random::Range(-1.f, 1.f);
  transform.SetPosition(GetTransform().Position().XY() + Vec2{side, Random::Range(-1.f, 1.f)} * _area);
  transform.SetLocalScale(Vec2{1, 1} * (_startScale * Random::Range(0.7f, 1.3f)));
  auto& picture = object.Add<engine::SpriteRenderer>();
  picture.SetSprite(_pictures.at(static_cast<std::size_t>(Random::Range(0, static_cast<int>(_pictures.size())))));
  picture.SetColor(_color);
  picture.SetSortingOrder(_order);

  const float seconds = _seconds * Random::Range(0.6f, 1.2f);
  const Vec2 way = Vec2{side, Random::Range(0.2f, 1.f)} * _way;
  engine::LocalMoveTo(transform, transform.LocalPosition() + way, seconds).SetEase(engine::Ease::OutCubic);
  engine::ScaleTo(transform, _endScale * Random::Range(0.7f, 1.3f), seconds);
  engine::FadeTo(picture, 0, seconds).OnComplete([&object] { object.Destroy(); });
}

}  // namespace gameplay
