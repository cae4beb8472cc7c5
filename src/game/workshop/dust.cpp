/*
 * Scatters small sprites to both sides of a place, where each drifts outwards, grows, fades and
 * then destroys its own object, so the caller has nothing to keep. Strength scales the opacity and
 * the drift, but not the number of clouds or their duration.
 */
#include "game/workshop/dust.h"

#include <fmt/format.h>

#include "engine/assets/assets.h"
#include "engine/base/random.h"
#include "engine/graphics/sprite_renderer.h"
#include "engine/tween/fade.h"
#include "engine/tween/transform_tweens.h"

namespace game {

using namespace engine;

void RaiseDust(Vec2 place, float strength) {
  constexpr int Clouds = 14, Order = 60;
  const Color color = Lerp(Color::FromHex(0x8fa1b8), Color::FromHex(0xfff4dc), 0.3f);
  for (int i = 0; i < Clouds; ++i) {
    auto& object = GameObject::Create("dust");
    auto& transform = object.GetTransform();
    // Even clouds go left and odd ones right, so 14 make 7 on each side.
    const float side = i % 2 == 0 ? -1.f : 1.f;
    transform.SetPosition(place + Vec2{side * Random::Range(0.1f, 0.5f), 0.06f});
    transform.SetLocalScale(Vec2{1, 1} * Random::Range(0.2f, 0.45f));
    auto& picture = object.Add<SpriteRenderer>();
    picture.SetSprite(Assets::Find<Sprite>(fmt::format("pictures/effects/dust_{}", i % 3 + 1)));
    picture.SetColor(color.WithAlpha(0.5f * strength));
    picture.SetSortingOrder(Order);

    const float seconds = Random::Range(0.45f, 0.9f);
    const Vec2 way = Vec2{side * Random::Range(0.15f, 0.6f), Random::Range(0.02f, 0.3f)} * strength;
    LocalMoveTo(transform, transform.LocalPosition() + way, seconds).SetEase(Ease::OutCubic);
    ScaleTo(transform, Random::Range(0.5f, 0.9f), seconds);
    // The captured reference leads to the object itself, not to the loop's variable, so it still
    // holds after this function has returned.
    FadeTo(picture, 0, seconds).OnComplete([&object] { object.Destroy(); });
  }
}

}  // namespace game
