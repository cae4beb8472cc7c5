/*
 * Makes parts of a prefab follow their object's orientation: one copies scale and rotation to its
 * transform, the other picks a sprite by variant.
 */
#include "world/placing/entity_part.h"

#include "engine/assets/component_type.h"
#include "engine/graphics/sprite_renderer.h"

namespace world {

using foundation::TileOrientation;

REGISTER_COMPONENT(TurningPart);
REGISTER_COMPONENT(ValuePart);

void TurningPart::BindOrientation(const engine::ReadOnlyProperty<TileOrientation>& orientation) {
  orientation.Subscribe(*this, [this](const TileOrientation& now) {
    GetTransform().SetLocalScale(now.GetScale().XY());
    GetTransform().SetLocalRotation(now.GetRotation());
  });
}

void ValuePart::BindOrientation(const engine::ReadOnlyProperty<TileOrientation>& orientation) {
  // The modulo below divides by the number of pictures, so an empty list must not get as far as
  // subscribing.
  if (_looks.empty()) return;
  orientation.Select([](const TileOrientation& now) { return now.Variant; })
      .DistinctUntilChanged()
      .Subscribe(*this, [this](int variant) {
        // A saved variant may no longer exist.
        const auto index = static_cast<unsigned>(variant) % _looks.size();
        // With 3 pictures, variant 4 shows the one at index 1. A negative variant turns into a
        // large unsigned number first, so the index stays in range.
        Get<engine::SpriteRenderer>().SetSprite(_looks[index]);
      });
}

}  // namespace world
