// Short forms for controls that move, grow and change their color.
#pragma once

#include "engine/tween/fade.h"
#include "engine/ui/graphic.h"

namespace engine {

Tween& MoveTo(RectTransform& rect, Vec2 position, float seconds);
Tween& SizeTo(RectTransform& rect, Vec2 size, float seconds);
Tween& ColorTo(Graphic& graphic, const Color& color, float seconds);
Tween& FillTo(Image& image, float share, float seconds);

}  // namespace engine
