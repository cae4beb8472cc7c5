// Building materials: planks, nails and iron.
#pragma once

#include "brush.h"

namespace pictures {

inline constexpr Color Iron = Mix(Stone, Deep, 0.35f);
inline constexpr Look Metal{.round = 5, .light = 0.5f, .shade = 0.5f, .rim = 1.6f, .shine = Mist};
inline constexpr Look Timber{.round = 6, .light = 0.32f, .shade = 0.4f, .rim = 2, .grain = 0.05f};

// A plank with its grain along the longer side.
inline void DrawPlank(Brush& b, const Rect& area, const Color& color, float radius = 3) {
  // The grain is computed along and across the plank, and the function at turns this into x and y,
  // so one loop serves both directions.
  const Shape plank = Box(area, radius);
  b.Solid(plank, color, Timber);
  const bool isUpright = area.height > area.width;
  const float length = isUpright ? area.height : area.width, breadth = isUpright ? area.width : area.height;
  b.Inside(plank.Grown(-2), [&] {
    // Lines keep 4 from the near edge and more than 2 from the far one. A plank 14 across gets
    // two, one 6 across gets none.
    for (float across = 4; across < breadth - 2; across += b.Chance(4, 7)) {
      // A line may run past the plank's end, up to 1.2 times its length; Inside cuts it.
      const float from = b.Chance(0, length * 0.5f), to = from + b.Chance(length * 0.2f, length * 0.7f);
      const float bend = b.Chance(-2, 2);
      const auto at = [&](float along, float aside) {
        return area.Low() + (isUpright ? Vec2{across + aside, along} : Vec2{along, across + aside});
      };
      b.Fill(Stroke(Bend(at(from, 0), at((from + to) / 2, bend), at(to, 0)), 1.3f), Ink.WithAlpha(0.2f));
    }
  });
}

inline void DrawNail(Brush& b, Vec2 at, float radius = 2.2f) {
  // The shadow lies to the lower right and must come before the head.
  b.Fill(Circle(at + Vec2{0.6f, -0.8f}, radius + 0.6f), Ink.WithAlpha(0.4f));
  b.Solid(Circle(at, radius), Iron, {.round = 2, .light = 0.8f, .rim = 0.6f});
}

}  // namespace pictures
