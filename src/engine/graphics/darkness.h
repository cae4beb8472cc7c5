// Darkens what is drawn behind it, everywhere but around its lights. They stand in its own values or in its material:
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

  void SetColor(const Color& unlit) { _color = unlit; }    // what unlit places keep; alpha is how dark it is at all
  void SetLitColor(const Color& lit) { _litColor = lit; }  // what places in full light keep: all, by itself

  Rect Bounds() const override;
  void Draw(Painter& painter) override;

 private:
  Color _color = Color::FromHex(0x141830), _litColor;
  std::vector<Light> _lights;
};

}  // namespace engine
