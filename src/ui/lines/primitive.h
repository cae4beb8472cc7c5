// Base of lines in windows: a strip of quads that a sprite runs along. Without a sprite it has a plain color.
#pragma once

#include <array>

#include "engine/ui/graphic.h"

namespace ui {

class UiPrimitiveBase : public engine::MeshGraphic {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Graphic::Fields(), Field("sprite", &UiPrimitiveBase::_sprite),
                             Field("alphaHitThreshold", &UiPrimitiveBase::_alphaHitThreshold));
  }

  void SetSprite(engine::Ref<engine::Sprite> sprite) { _sprite = sprite, SetDirty(); }
  void SetOverrideSprite(engine::Ref<engine::Sprite> sprite) { _override = sprite, SetDirty(); }  // while it lives
  engine::Ref<engine::Sprite> ActiveSprite() const { return _override ? _override : _sprite; }

  engine::Vec2 PreferredSize() const override;  // the sprite's, one unit per pixel

  // Below 1, the rectangle takes hits only where the sprite, stretched over it, is at least this opaque.
  void SetAlphaHitThreshold(float alpha) { _alphaHitThreshold = alpha; }
  bool Accepts(engine::Vec2 point) const override;

 protected:
  using Quad = std::array<engine::Vertex, 4>;  // left and right of the start, then of the end: 1 and 2 are on the left

  // From one point to the other, showing the sprite between two of its columns, which range from 0 to 1.
  Quad BuildQuad(engine::Vec2 start, engine::Vec2 end, float thickness, float fromColumn, float toColumn) const;
  const engine::Texture* GetTexture() const override;

 private:
  engine::Ref<engine::Sprite> _sprite, _override;
  float _alphaHitThreshold = 1;
};

}  // namespace ui
