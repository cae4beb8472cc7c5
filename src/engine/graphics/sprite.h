// A part of a texture, for use in the world or in a window, with its size in units, the pivot that it turns about, and
// the borders that keep their size when it is stretched.
//
//   Sprite lamp(Texture::Load("lamp.png"), {.pivot = {0.5f, 0}, .pixelsPerUnit = 96});
#pragma once

#include <memory>
#include <string>

#include "engine/data/fields.h"
#include "engine/graphics/texture.h"

namespace engine {

struct Borders {
  float left = 0, bottom = 0, right = 0, top = 0;

  static auto Fields() {
    return FieldList(Field("left", &Borders::left), Field("bottom", &Borders::bottom), Field("right", &Borders::right),
                     Field("top", &Borders::top));
  }
  constexpr bool AreAny() const { return left > 0 || bottom > 0 || right > 0 || top > 0; }
  constexpr Borders operator*(float f) const { return {left * f, bottom * f, right * f, top * f}; }
  constexpr bool operator==(const Borders&) const = default;
};

class Sprite final : public Object {
 public:
  struct Cut {
    Rect area{};             // in pixels of the texture, from its lower left corner; empty: all of it
    Vec2 pivot{0.5f, 0.5f};  // as a fraction of the area
    float pixelsPerUnit = 100;
    Borders borders{};  // in pixels

    static auto Fields() {
      return FieldList(Field("area", &Cut::area), Field("pivot", &Cut::pivot),
                       Field("pixelsPerUnit", &Cut::pixelsPerUnit), Field("borders", &Cut::borders));
    }
  };

  explicit Sprite(std::shared_ptr<Texture> texture);
  Sprite(std::shared_ptr<Texture> texture, const Cut& cut);  // throws ArgumentError if the area lies outside

  // A picture at 96 pixels per unit, with its pivot in the middle, unless a file beside it, "lamp.cut" for "lamp.png",
  // says otherwise: {"pivot": {"x": 0.5, "y": 0}, "borders": {"left": 12, ...}}, all of it optional.
  static std::shared_ptr<Sprite> Load(const std::filesystem::path& picture);
  static Sprite& White();  // for plain areas, 1 unit wide

  const std::string& Name() const { return _name; }  // initially the texture's
  void SetName(std::string name) { _name = std::move(name); }

  Texture& GetTexture() const { return *_texture; }
  const std::shared_ptr<Texture>& SharedTexture() const { return _texture; }
  const Rect& Area() const { return _cut.area; }
  Rect UvArea() const;  // the area as a fraction of the texture
  Vec2 Pivot() const { return _cut.pivot; }
  float PixelsPerUnit() const { return _cut.pixelsPerUnit; }
  const Borders& GetBorders() const { return _cut.borders; }

  Vec2 Size() const { return _cut.area.Size() / _cut.pixelsPerUnit; }                                 // in units
  Rect Bounds() const { return {-Size().x * Pivot().x, -Size().y * Pivot().y, Size().x, Size().y}; }  // about the pivot

 private:
  std::string _name;
  std::shared_ptr<Texture> _texture;
  Cut _cut;
};

}  // namespace engine
