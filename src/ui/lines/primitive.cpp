/*
 * Gives lines their shared parts: a quad along one segment with its strip of the sprite, and the
 * texture, preferred size and hit test that follow from the sprite. All of them ask
 * ActiveSprite(), so an override applies everywhere at once, and each has an answer for having no
 * sprite.
 */
#include "ui/lines/primitive.h"

#include "engine/base/errors.h"
#include "engine/base/log.h"

namespace ui {

using namespace engine;

UiPrimitiveBase::Quad UiPrimitiveBase::BuildQuad(Vec2 start, Vec2 end, float thickness, float fromColumn,
                                                 float toColumn) const {
  const Vec2 way = (end - start).Normalized();
  // The direction turned a quarter to the left: a way of (1, 0) with thickness 2 gives (0, 1).
  const Vec2 left = Vec2{-way.y, way.x} * (thickness / 2);
  const auto sprite = ActiveSprite();
  const Rect uv = sprite ? sprite->UvArea() : Rect{0, 0, 1, 1};
  const auto at = [&](float column, float row) { return uv.Low() + uv.Size() * Vec2{column, row}; };
  return {{{start - left, at(fromColumn, 0)},
           {start + left, at(fromColumn, 1)},
           {end + left, at(toColumn, 1)},
           {end - left, at(toColumn, 0)}}};
}

const Texture* UiPrimitiveBase::GetTexture() const {
  const auto sprite = ActiveSprite();
  return sprite ? &sprite->GetTexture() : nullptr;
}

Vec2 UiPrimitiveBase::PreferredSize() const {
  const auto sprite = ActiveSprite();
  return sprite ? sprite->Area().Size() : Vec2();
}

bool UiPrimitiveBase::Accepts(Vec2 point) const {
  const auto sprite = ActiveSprite();
  if (_alphaHitThreshold >= 1 || !sprite) return true;
  const Rect area = GetRect().Area(), uv = sprite->UvArea();
  const Vec2 share{InverseLerp(area.x, area.x + area.width, point.x),
                   InverseLerp(area.y, area.y + area.height, point.y)};
  try {
    // Goes through the sprite's own area, as that may be just a part of the texture.
    return sprite->GetTexture().Sample(uv.Low() + uv.Size() * share).a >= _alphaHitThreshold;
  } catch (const InvalidOperationError& error) {
    Log::Error("\"{}\" takes hits everywhere: {}", Name(), error.what());
    return true;
  }
}

}  // namespace ui
