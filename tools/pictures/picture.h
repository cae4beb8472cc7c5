// A picture of the game: its address below content/pictures/, its size in pixels, and how it is drawn.
//
//   static const Picture coin("amounts/coin", {64, 64}, [](Brush& b) {
//     b.Solid(Circle(b.Middle(), 27), Lamp);
//   });
//
// See docs/pictures.md for how to add one, and for the style.
#pragma once

#include <string>
#include <vector>

#include "brush.h"
#include "engine/graphics/sprite.h"

namespace pictures {

using engine::Vec2Int;

// Pixels per cell of the world.
inline constexpr float Cell = 96;

struct More {
  int variants = 1;  // "blocks/earth" with 4 gives earth_1 to earth_4, each with its own random values
  engine::Sprite::Cut cut{.pixelsPerUnit = Cell};
  bool wraps = false;  // left and right edges fit together
};

class Picture {
 public:
  using Draw = void (*)(Brush& brush);

  Picture(std::string address, Vec2Int size, Draw draw, More more = {});
  static const std::vector<const Picture*>& All();

  const std::string& Address() const { return _address; }
  std::vector<std::string> Files() const;  // addresses, with the numbers of the variants
  void Save(const std::string& folder) const;

 private:
  std::string _address;
  Vec2Int _size;
  Draw _draw;
  More _more;
};

}  // namespace pictures
