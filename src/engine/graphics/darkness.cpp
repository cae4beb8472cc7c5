/*
 * Passes the lights found in the values on to the painter, which draws the darkness around them.
 */
#include "engine/graphics/darkness.h"

#include "engine/assets/component_type.h"

namespace engine {

REGISTER_COMPONENT(Darkness);

Rect Darkness::Bounds() const {
  // Large enough to overlap any ordinary view, wherever the object stands.
  constexpr float Everywhere = 1e9f;
  return Rect::Around({}, {Everywhere, Everywhere});
}

void Darkness::Draw(Painter& painter) {
  const auto lights = ValuesWith(Lights).GetVectors(Lights);
  const auto count = ToInteger<std::size_t>(ValuesWith(LightCount).GetFloat(LightCount));
  _lights.clear();
  // The smaller number wins, so a count beyond the array reads nothing past its end.
  for (const auto& light : lights.first(Min(count, lights.size()))) _lights.push_back({{light.x, light.y}, light.w});
  painter.DrawDarkness(_lights, _color, _litColor);
}

}  // namespace engine
