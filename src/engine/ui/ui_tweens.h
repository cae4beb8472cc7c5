// Shortcuts for tweens that move controls and change their color.
#pragma once

#include "engine/tween/fade.h"
#include "engine/ui/graphic.h"

namespace engine {

Tween& MoveTo(RectTransform& rect, Vec2 position, float seconds);
Tween& ColorTo(Graphic& graphic, const Color& color, float seconds);

}  // namespace engine
