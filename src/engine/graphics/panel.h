// Calm rounded areas for windows and buttons, computed for the exact size in pixels, so that they are sharp at every
// scale.
//
//   DrawPanel(painter, area, {.color = night, .radius = 16, .edge = 4, .shadow = 12, .pixelsPerUnit = scale});
//
// or as white sprites, to be sliced and tinted. Those that are asked for in each frame are kept; do not hold on to
// them.
#pragma once

#include "engine/graphics/painter.h"

namespace engine {

struct Panels {
  // Radius and the rest in units, of which one is so many pixels. The sprites' units are the same.
  static Sprite& Round(float radius, float pixelsPerUnit = 1);
  static Sprite& Frame(float radius, float thickness, float pixelsPerUnit = 1);  // only the rim
  static Sprite& Shadow(float radius, float blur, float pixelsPerUnit = 1);      // grows by `blur` beyond the radius
};

struct PanelLook {
  Color color{};
  float radius = 16;
  float edge = 0;               // height of the darker edge below; a pressed button has none and sits lower
  Color edgeColor{0, 0, 0, 0};  // without alpha: the color, darker
  float shadow = 0;             // how far it reaches; 0: none
  Color shadowColor{0, 0, 0, 0.35f};
  float pixelsPerUnit = 1;  // the steady scale of the painter's map; a passing one, as of a tween, need not count
};

// In units of the painter's map; the radius shrinks where the area is small. The edge lies within the area, the shadow
// outside.
void DrawPanel(Painter& painter, const Rect& area, const PanelLook& look);

}  // namespace engine
