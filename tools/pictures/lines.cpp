// Textures for lines in windows. White, to be tinted.
#include "picture.h"

namespace pictures {
namespace {

constexpr Color White{1, 1, 1, 1};

const Picture stroke("lines/stroke", {48, 16}, [](Brush& b) { b.Fill(Box(b.Area(1), 7), White); },
                     {.cut = {.pixelsPerUnit = Cell, .borders = {.left = 8, .right = 8}}});

// Each end is as long as the picture is high.
const Picture arrow("lines/arrow", {48, 24}, [](Brush& b) {
  b.Fill(Stroke({{6, 12}, {34, 12}}, 6) | Circle({8, 12}, 7) | Polygon({{32, 5}, {42, 12}, {32, 19}}, 3), White);
});

}  // namespace
}  // namespace pictures
