// Draws on the screen, in the order of the calls. Coordinates are pixels from the lower left corner, y upwards, unless
// SetMap sets other units. Valid in the drawing step of a frame; see Screen::GetPainter.
//
//   painter.SetMap(Affine::Scale({2, 2}));
//   painter.DrawSliced(Panels::Round(12, 2), {10, 10, 200, 60}, Color::FromHex(0x14182b));
//   painter.Draw(label, {20, 20});
#pragma once

#include <memory>
#include <span>
#include <string_view>

#include "engine/base/enum_names.h"
#include "engine/graphics/affine.h"
#include "engine/graphics/sprite.h"

namespace engine {

class Font;
class TextLayout;

enum class Blend { Normal, Add };
constexpr auto NamesOf(Blend) {
  return std::to_array<EnumName<Blend>>({{Blend::Normal, "normal"}, {Blend::Add, "add"}});
}

struct Vertex {
  Vec2 position;
  Vec2 uv;  // as a fraction of the texture, from its lower left corner
  Pixel color{255, 255, 255, 255};
};

struct Light {
  Vec2 position;
  float radius = 1;
};

class Painter {
 public:
  Vec2 Size() const;  // of the screen, in pixels

  const Affine& Map() const { return _map; }
  void SetMap(const Affine& toPixels) { _map = toPixels; }
  void SetBlend(Blend blend) { _blend = blend; }

  // Clips drawing to an area until the matching PopClip; nested ones intersect. A turned area clips to its bounds.
  void PushClip(const Rect& area);
  void PopClip();
  std::size_t ClipCount() const;
  void DropClips(std::size_t left = 0);  // after an error: the inner ones, until this many are left

  void Fill(const Rect& area, const Color& color);
  void Draw(const Sprite& sprite, const Rect& area, const Color& tint = {});
  // The corners keep their size, edges and middle stretch. `borderScale` scales the borders.
  void DrawSliced(const Sprite& sprite, const Rect& area, const Color& tint = {}, float borderScale = 1);
  void DrawTiled(const Sprite& sprite, const Rect& area, const Color& tint = {});  // from the lower left corner
  void Draw(const TextLayout& text, Vec2 corner, const Color& tint = {});          // the lower left corner of its area

  // Three indices per triangle. Without a texture: plain colors.
  void DrawMesh(std::span<const Vertex> vertices, std::span<const int> triangles, const Texture* texture = nullptr);

  // Tints everything drawn so far with `unlit`, except in soft round holes, which get `lit`.
  void DrawDarkness(std::span<const Light> lights, const Color& unlit, const Color& lit = {});

 private:
  friend class Screen;
  struct Backend;

  explicit Painter(std::unique_ptr<Backend> backend);
  ~Painter();
  void DrawPart(const Sprite& sprite, const Rect& part, const Rect& area, const Color& tint);
  void DrawRun(const Font& font, std::string_view text, int size, int outline, Vec2 corner, const Color& color);

  std::unique_ptr<Backend> _backend;
  Affine _map;
  Blend _blend = Blend::Normal;
};

}  // namespace engine
