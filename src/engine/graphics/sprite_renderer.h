// Draws a sprite at its object's place.
#pragma once

#include <memory>

#include "engine/base/maths.h"
#include "engine/graphics/renderer.h"
#include "engine/objects/fadable.h"

namespace engine {

enum class SpriteMode { Simple, Tiled };  // tiled: fills the renderer's own size; stretched if it has borders
// Inside keeps what the masks cover, outside keeps the rest. Partly covered pixels become partly
// transparent in both.
enum class MaskInteraction { None, VisibleInside, VisibleOutside };
constexpr auto NamesOf(SpriteMode) {
  return std::to_array<EnumName<SpriteMode>>({{SpriteMode::Simple, "simple"}, {SpriteMode::Tiled, "tiled"}});
}
constexpr auto NamesOf(MaskInteraction) {
  return std::to_array<EnumName<MaskInteraction>>({{MaskInteraction::None, "none"},
                                                   {MaskInteraction::VisibleInside, "visibleInside"},
                                                   {MaskInteraction::VisibleOutside, "visibleOutside"}});
}

// Setters that can alter the bounds go through Change, which reports it. Color, blend and mask
// interaction leave the bounds alone and are simply stored for the next Draw.
class SpriteRenderer final : public Renderer, public Fadable {
 public:
  // The base class's fields come first, so that they are kept along with these.
  static auto Fields() {
    return FieldList(Renderer::Fields(), Field("sprite", &SpriteRenderer::_sprite),
                     Field("color", &SpriteRenderer::_color), Field("flipX", &SpriteRenderer::_flipX),
                     Field("flipY", &SpriteRenderer::_flipY), Field("mode", &SpriteRenderer::_mode, SavedAs<ByName>),
                     Field("size", &SpriteRenderer::_size),
                     Field("mask", &SpriteRenderer::_maskInteraction, SavedAs<ByName>),
                     Field("blend", &SpriteRenderer::_blend, SavedAs<ByName>));
  }

  // Having said that it tells of its bounds, the class must call BoundsChanged whenever they
  // change, apart from moves of the object.
  SpriteRenderer() : Renderer(TellsBounds::Yes) {}

  Ref<Sprite> GetSprite() const { return _sprite; }
  // Without a sprite nothing is drawn and the bounds are empty.
  void SetSprite(Ref<Sprite> sprite) { Change(_sprite, sprite); }
  const Color& GetColor() const { return _color; }
  void SetColor(const Color& color) { _color = color; }
  float Alpha() const override { return _color.a; }
  // Clamped to 0 to 1, while SetColor stores its alpha as given.
  void SetAlpha(float alpha) override { _color.a = Clamp01(alpha); }
  bool FlipX() const { return _flipX; }
  bool FlipY() const { return _flipY; }
  void SetFlip(bool x, bool y) {
    Change(_flipX, x);
    Change(_flipY, y);
  }
  SpriteMode Mode() const { return _mode; }
  void SetMode(SpriteMode mode) { Change(_mode, mode); }
  Vec2 Size() const;  // in units of its object; the sprite's own in simple mode
  // Kept in simple mode as well, but it has no effect until the mode is tiled.
  void SetSize(Vec2 size) { Change(_size, size); }
  MaskInteraction GetMaskInteraction() const { return _maskInteraction; }
  // Needs no notice, since the masked copy compares this value at the next Draw.
  void SetMaskInteraction(MaskInteraction interaction) { _maskInteraction = interaction; }
  void SetBlend(Blend blend) { _blend = blend; }  // Add for things that glow

  Rect Bounds() const override;
  void Draw(Painter& painter) override;

 private:
  struct Masked;
  // Lets the unique_ptr below hold a type that is incomplete here.
  struct DeleteMasked {
    void operator()(Masked* masked) const;
  };
  // Stores a new value and reports changed bounds. An equal value returns early, so setting the
  // same thing every frame causes no work elsewhere.
  template <class T>
  void Change(T& field, const T& value) {
    if (Same(field, value)) return;
    field = value;
    BoundsChanged();
  }
  Rect LocalArea() const;  // relative to the pivot
  Affine ToWorld() const;  // including flips
  // The result belongs to _masked, and a later call may replace it.
  const Sprite& MaskedSprite(const Sprite& sprite, const Rect& area);

  Ref<Sprite> _sprite;
  Color _color;
  bool _flipX = false, _flipY = false;
  SpriteMode _mode = SpriteMode::Simple;
  Vec2 _size{1, 1};
  MaskInteraction _maskInteraction = MaskInteraction::None;
  Blend _blend = Blend::Normal;

  // Mutable because Bounds is const but refreshes its cache.
  mutable Rect _bounds;  // valid while the three below are unchanged
  mutable std::uint32_t _boundsVersion = 0;
  mutable Rect _boundsArea;
  mutable int _boundsFlip = 0;
  // Empty until the first draw with a mask interaction, so other renderers pay only for a pointer.
  std::unique_ptr<Masked, DeleteMasked> _masked;
};

// Shows or hides parts of sprite renderers that interact with masks, with soft edges. Several masks act as one.
class SpriteMask final : public Component {
 public:
  static auto Fields() { return FieldList(Field("sprite", &SpriteMask::_sprite)); }

  Ref<Sprite> GetSprite() const { return _sprite; }
  // Renderers need no notice: they compare the sprite of each enabled mask when they draw.
  void SetSprite(Ref<Sprite> sprite) { _sprite = sprite; }

  // Adds this mask to the list that renderers read, and OnDisable removes it. The list holds a
  // plain pointer, so the two must stay paired.
  void OnEnable() override;
  void OnDisable() override;

 private:
  Ref<Sprite> _sprite;
};

}  // namespace engine
