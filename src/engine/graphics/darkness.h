// Darkens everything that is drawn behind it, except around its lights. These are in its own values or its material:
// LightCount, and Lights with (x, y, -, radius) each, in the world.
#pragma once

#include <vector>

#include "engine/graphics/renderer.h"

namespace engine {

class Darkness final : public Renderer {
 public:
  static constexpr const char* LightCount = "lightCount";
  static constexpr const char* Lights = "lights";

  static auto Fields() {
    return FieldList(Renderer::Fields(), Field("color", &Darkness::_color), Field("litColor", &Darkness::_litColor));
  }

  void SetColor(const Color& unlit) { _color = unlit; }    // tints unlit places; alpha is the strength of the darkness
  void SetLitColor(const Color& lit) { _litColor = lit; }  // tints fully lit places; white by default

  Rect Bounds() const override;
  void Draw(Painter& painter) override;

 private:
  Color _color = Color::FromHex(0x141830), _litColor;
  std::vector<Light> _lights;
};

}  // namespace engine
