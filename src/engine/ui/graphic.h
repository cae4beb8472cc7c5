// The look of a control. An object has at most one graphic; its children are drawn on top of it.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/graphics/panel.h"
#include "engine/graphics/text_layout.h"
#include "engine/objects/fadable.h"
#include "engine/ui/rect_transform.h"

namespace engine {

class Graphic : public Component, public Fadable {
 public:
  static auto Fields() { return FieldList(Field("color", &Graphic::_color), Field("takesHits", &Graphic::_takesHits)); }

  const Color& GetColor() const { return _color; }
  void SetColor(const Color& color) { _color = color; }
  float Alpha() const override { return _color.a; }
  void SetAlpha(float alpha) override { _color.a = Clamp01(alpha); }
  bool TakesHits() const { return _takesHits; }
  void SetTakesHits(bool takesHits) { _takesHits = takesHits; }
  RectTransform& GetRect() const { return Get<RectTransform>(); }

  // The painter's units are the rectangle's; `tint` is the color with the groups' alpha.
  virtual void Draw(Painter& painter, const Rect& area, const Color& tint) = 0;
  // The size it takes in a layout, unless a LayoutElement says otherwise. Zero: its rectangle keeps its size.
  virtual Vec2 PreferredSize() const { return {}; }
  // An offset for its children, as on a pressed button.
  virtual Vec2 ChildShift() const { return {}; }
  // May refuse a point inside its rectangle.
  virtual bool Accepts(Vec2 /*point*/) const { return true; }

 private:
  Color _color;
  bool _takesHits = true;
};

enum class ImageMode { Simple, Sliced, Tiled, FilledRight, FilledUp, FilledRound };
constexpr auto NamesOf(ImageMode) {
  return std::to_array<EnumName<ImageMode>>({{ImageMode::Simple, "simple"},
                                             {ImageMode::Sliced, "sliced"},
                                             {ImageMode::Tiled, "tiled"},
                                             {ImageMode::FilledRight, "filledRight"},
                                             {ImageMode::FilledUp, "filledUp"},
                                             {ImageMode::FilledRound, "filledRound"}});
}

// A picture, or without one a plain area.
class Image final : public Graphic {
 public:
  static auto Fields() {
    return FieldList(Graphic::Fields(), Field("sprite", &Image::_sprite), Field("mode", &Image::_mode, SavedAs<ByName>),
                     Field("keepsShape", &Image::_keepsShape), Field("fill", &Image::_fill));
  }

  Ref<Sprite> GetSprite() const { return _sprite; }
  void SetSprite(Ref<Sprite> sprite) { _sprite = sprite; }
  void SetMode(ImageMode mode) { _mode = mode; }
  float FillAmount() const { return _fill; }
  void SetFillAmount(float share) { _fill = Clamp01(share); }  // for the filled modes

  void Draw(Painter& painter, const Rect& area, const Color& tint) override;

 private:
  void DrawSprite(Painter& painter, const Rect& area, const Color& tint) const;

  Ref<Sprite> _sprite;
  ImageMode _mode = ImageMode::Simple;
  bool _keepsShape = false;
  float _fill = 1;
};

// A rounded area in the color of the panel.
class Panel final : public Graphic {
 public:
  static auto Fields() {
    return FieldList(Graphic::Fields(), Field("radius", &Panel::_radius), Field("edge", &Panel::_edge),
                     Field("shadow", &Panel::_shadow));
  }

  void SetLook(float radius, float edge = 0, float shadow = 0) { _radius = radius, _edge = edge, _shadow = shadow; }
  void SetPressed(bool isPressed) { _isPressed = isPressed; }  // sinks onto its lower edge, with its children
  void SetLit(bool isLit) { _isLit = isLit; }                  // a little brighter: the mouse is over it
  Vec2 ChildShift() const override { return {0, _isPressed ? -_edge : 0}; }

  void Draw(Painter& painter, const Rect& area, const Color& tint) override;

 private:
  float _radius = 16, _edge = 0, _shadow = 0;
  bool _isPressed = false, _isLit = false;
};

// A text.
class Label final : public Graphic {
 public:
  static auto Fields() {
    return FieldList(Graphic::Fields(), Field("text", &Label::_text), Field("font", &Label::_font),
                     Field("size", &Label::_size), Field("minSize", &Label::_minSize),
                     Field("align", &Label::_align, SavedAs<ByName>), Field("place", &Label::_place, SavedAs<ByName>),
                     Field("wraps", &Label::_wraps), Field("outline", &Label::_outline),
                     Field("outlineColor", &Label::_outlineColor));
  }

  Label() { SetTakesHits(false); }

  const std::string& Text() const { return _text; }
  void SetText(const std::string& text);  // does nothing if the text is the same
  Ref<Font> GetFont() const { return _font; }
  void SetFont(Ref<Font> font) { _font = font; }
  Ref<Material> GetMaterial() const { return _material; }
  void SetMaterial(Ref<Material> material) { _material = material; }
  float FontSize() const { return _size; }
  void SetFontSize(float size) { _size = size; }
  void SetAlign(TextAlign align, TextPlace place = TextPlace::Middle) { _align = align, _place = place; }

  Vec2 TextSize(float width = 0) const;  // that the text needs; within a width it wraps

  void Draw(Painter& painter, const Rect& area, const Color& tint) override;

 private:
  TextStyle Style() const;

  std::string _text;
  Ref<Font> _font;
  Ref<Material> _material;
  float _size = 28, _minSize = 0;
  TextAlign _align = TextAlign::Centre;
  TextPlace _place = TextPlace::Middle;
  bool _wraps = true;
  float _outline = 0;
  Color _outlineColor{0.043f, 0.051f, 0.09f, 1};

  struct Laid {  // a layout, and what it was made for
    std::string text;
    TextStyle style;
    Vec2 area;
    float pixelsPerUnit = 0;
    TextLayout layout;
  };
  // Recomputed only if something has changed since the last call.
  const TextLayout& LayOut(std::unique_ptr<Laid>& last, Vec2 area, float pixelsPerUnit) const;

  std::unique_ptr<Laid> _drawn;
  mutable std::unique_ptr<Laid> _measured;
};

// A graphic made of triangles: lines, curves, rings. Build runs at most once per frame, after SetDirty or when the
// rectangle's size has changed.
class MeshGraphic : public Graphic {
 public:
  struct Mesh {
    std::vector<Vertex> vertices;
    std::vector<int> triangles;

    void AddQuad(const Vertex& a, const Vertex& b, const Vertex& c, const Vertex& d);  // in order around it
  };

  void SetDirty() { _isDirty = true; }
  void Draw(Painter& painter, const Rect& area, const Color& tint) override;

 protected:
  virtual void Build(Mesh& mesh, const Rect& area) = 0;
  virtual const Texture* GetTexture() const { return nullptr; }

 private:
  Mesh _mesh, _tinted;
  Rect _builtFor;
  bool _isDirty = true;
};

}  // namespace engine
