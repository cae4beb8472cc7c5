/*
 * Brings the character into the level, through the door that Awake looks for or, without one, by
 * placing it at this object's position. Awake must run before Play and Close, which both choose by
 * that door.
 */
#include "gameplay/mechanics/effect_trigger.h"

#include <algorithm>

#include "engine/assets/component_type.h"

namespace gameplay {

REGISTER_COMPONENT(EffectTrigger);

void EffectTrigger::Awake() {
  _target = Find<engine::Animator>();
  const auto sprites = GetObject().FindAllInChildren<engine::SpriteRenderer>();
  const auto tiled = std::ranges::find(sprites, engine::SpriteMode::Tiled, &engine::SpriteRenderer::Mode);
  if (tiled != sprites.end()) _tiledRenderer = *tiled;
}

void EffectTrigger::Play(std::function<void()> onComplete) {
  const auto entering =
      _target ? _dispatcher->Run(world::SlowTriggerSequenceParams{.Animator = _target, .Sprite = _tiledRenderer})
              : _dispatcher->Run(world::PlaceParams{.Position = GetTransform().Position()});
  // An empty function is not subscribed, since calling it would throw.
  if (onComplete) entering->Completed().Subscribe(*this, [done = std::move(onComplete)] { done(); });
}

void EffectTrigger::Close() const {
  if (_target) _target->SetTrigger("close");
}

}  // namespace gameplay
