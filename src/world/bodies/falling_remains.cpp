/*
 * Moves the children of the object to a new object in its place, where they fall, fade and lose
 * their light for half a second until that object destroys itself. The tweens work on the new
 * object and what it holds, so they do not depend on the old one.
 */
#include "world/bodies/falling_remains.h"

#include "engine/animation/animator.h"
#include "engine/assets/component_type.h"
#include "engine/graphics/sprite_renderer.h"
#include "engine/tween/fade.h"
#include "engine/tween/transform_tweens.h"
#include "world/light/flickering_light.h"

namespace world {

using engine::Ease;

REGISTER_COMPONENT(FallingRemains);

void FallingRemains::Leave() {
  constexpr float Seconds = 0.5f, Depth = 1.2f;  // as far as everything falls in that time
  auto& remains = engine::GameObject::Create(Name(), GetTransform().Parent());
  auto& place = remains.GetTransform();
  place.SetPosition(GetTransform().Position());
  // Goes through a copy, because SetParent() changes the list of children.
  for (engine::Transform* child : std::vector(GetTransform().Children())) child->SetParent(&place);
  if (auto* const animator = Find<engine::Animator>()) animator->SetEnabled(false);  // it has lost its parts

  // The children have moved by now, so the pictures and lights have to be looked for in the
  // remains.
  for (auto* picture : remains.FindAllInChildren<engine::SpriteRenderer>()) {
    // The fade starts slowly: after half the time an opaque picture still has three quarters of
    // its alpha.
    FadeTo(*picture, 0, Seconds).SetEase(Ease::InQuad);
  }
  for (auto* light : remains.FindAllInChildren<FlickeringLight>()) {
    engine::TweenTo<float>(
        *light, [light] { return light->Strength; }, [light](float strength) { light->Strength = strength; }, 0.f,
        Seconds);
  }
  // The quadratic ease is that of a free fall: after 0.25 seconds the parts are only 0.3 of the
  // 1.2 units down.
  MoveYTo(place, place.Position().y - Depth, Seconds).SetEase(Ease::InQuad).OnComplete([&remains] {
    remains.Destroy();
  });
}

}  // namespace world
