// Rounded areas for windows and buttons, computed for their exact size in pixels, so that they are sharp at every
// scale.
//
//   DrawPanel(painter, area, {.color = night, .radius = 16, .edge = 4, .shadow = 12, .pixelsPerUnit = scale});
//
// or as white sprites, to be sliced and tinted. Ask for these in each frame: unused ones are destroyed.
#pragma once

#include "engine/graphics/painter.h"

namespace engine {

struct Panels {
  // Lengths are in units of `pixelsPerUnit` pixels, as in the sprites.
  static Sprite& Round(float radius, float pixelsPerUnit = 1);
  static Sprite& Frame(float radius, float thickness, float pixelsPerUnit = 1);  // only the border
  static Sprite& Shadow(float radius, float blur, float pixelsPerUnit = 1);      // extends by `blur` beyond the radius
};

struct PanelLook {
  Color color{};
  float radius = 16;
  float edge = 0;               // height of the darker edge below; a pressed button has none and sits lower
  Color edgeColor{0, 0, 0, 0};  // transparent: a darker `color`
  float shadow = 0;             // how far it reaches; 0: none
  Color shadowColor{0, 0, 0, 0.35f};
  float pixelsPerUnit = 1;  // the permanent scale of the painter's map; that of a tween may be left out
};

// In units of the painter's map; the radius shrinks in small areas. The edge lies inside the area, the shadow outside.
void DrawPanel(Painter& painter, const Rect& area, const PanelLook& look);

}  // namespace engine
