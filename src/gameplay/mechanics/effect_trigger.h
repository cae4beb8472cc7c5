// The entry of a level. The character comes in through its door, which is an Animator on this object, in front of the
// first tiled sprite below it. Without a door, the character simply stands there.
#pragma once

#include <functional>

#include "engine/animation/animator.h"
#include "engine/graphics/sprite_renderer.h"
#include "world/deeds/update_dispatcher.h"
#include "world/placing/upright_object.h"

namespace gameplay {

class EffectTrigger final : public world::UprightObject {
 public:
  void Construct(world::UpdateDispatcher& dispatcher) { _dispatcher = &dispatcher; }

  void Awake() override;

  // Calls back once the character is in, unless the level is destroyed first.
  void Play(std::function<void()> onComplete = nullptr);
  // For a character that is already there: only closes the door behind it.
  void Close() const;

 private:
  engine::Ref<engine::Animator> _target;
  engine::Ref<engine::SpriteRenderer> _tiledRenderer;
  world::UpdateDispatcher* _dispatcher = nullptr;
};

}  // namespace gameplay
