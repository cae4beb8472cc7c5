// Text broken into lines and positioned, ready to be drawn as often as needed.
//
//   TextLayout label("Pay <color=#ffd27a>20</color> <sprite=coin>", {.size = 28}, {300, 0}, canvasScale);
//   painter.Draw(label, corner);
//
// Tags: <color=#rrggbb> or <color=#rrggbbaa> up to </color>, and <sprite=name> for a picture as high as the letters.
// Anything else that looks like a tag is text.
#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/enum_names.h"
#include "engine/base/vec.h"
#include "engine/graphics/font.h"
#include "engine/graphics/sprite.h"

namespace engine {

struct TextLetter;

enum class TextAlign { Left, Centre, Right };
enum class TextPlace { Top, Middle, Bottom };  // of the lines in a taller area
constexpr auto NamesOf(TextAlign) {
  return std::to_array<EnumName<TextAlign>>(
      {{TextAlign::Left, "left"}, {TextAlign::Centre, "centre"}, {TextAlign::Right, "right"}});
}
constexpr auto NamesOf(TextPlace) {
  return std::to_array<EnumName<TextPlace>>(
      {{TextPlace::Top, "top"}, {TextPlace::Middle, "middle"}, {TextPlace::Bottom, "bottom"}});
}

struct TextStyle {
  Ref<Font> font{};  // absent: the default font
  float size = 32;
  float minSize = 0;  // text that does not fit its area shrinks down to this; 0: it keeps its size
  Color color{};
  TextAlign align = TextAlign::Left;
  TextPlace place = TextPlace::Top;
  bool wraps = true;     // at the area's width; "\n" always breaks
  float lineHeight = 1;  // times the font's own
  float outline = 0;     // 0: none
  Color outlineColor{0, 0, 0, 1};
  Vec2 shadow{};  // its offset; zero: none
  Color shadowColor{0, 0, 0, 0.5f};

  // Takes "outline", "outlineColor", "shadow" (x, y) and "shadowColor" from a material, if it has them.
  void TakeLook(const MaterialValues& look);
  bool operator==(const TextStyle&) const = default;
};

class TextLayout {
 public:
  TextLayout() = default;
  // Sizes are in units; letters are rendered for `pixelsPerUnit`, which keeps them sharp. A width or height of 0 means
  // no limit, and becomes that of the text.
  TextLayout(std::string_view text, const TextStyle& style, Vec2 area = {}, float pixelsPerUnit = 1);

  Vec2 Size() const { return _size; }  // of the lines alone
  Vec2 Area() const { return _area; }
  float FontSize() const { return _fontSize; }  // after shrinking
  int LineCount() const { return _lineCount; }
  bool IsEmpty() const { return _pieces.empty(); }

  // Finds the sprites that texts refer to. If there is none, the tag leaves a gap, and a warning is logged once.
  static void SetSpriteSource(std::function<Ref<Sprite>(std::string_view name)> source);

 private:
  friend class Painter;
  struct Piece {  // letters of one font and color, or a sprite
    Ref<const Font> font;
    std::string text;
    Ref<Sprite> sprite;
    Color color;
    Vec2 corner;  // upper left, in pixels right and down from the area's upper left
    Vec2 size;    // in pixels
  };

  struct Lines;
  void Place(const Lines& lines);
  float AddPiece(std::span<const TextLetter> run, Vec2 start);

  std::vector<Piece> _pieces;
  TextStyle _style;
  Vec2 _size, _area;
  float _fontSize = 0;
  int _pixelSize = 0;
  float _pixelsPerUnit = 1;
  int _lineCount = 0;
};

}  // namespace engine
