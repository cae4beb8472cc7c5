// Renderers for what has no picture of its own: lines, meshes, and the dark with its lights.
#pragma once

#include <vector>

#include "engine/graphics/renderer.h"

namespace engine {

// A line through points, with smooth edges.
class LineRenderer final : public Renderer {
 public:
  static auto Fields() {
    return FieldList(Renderer::Fields(), Field("points", &LineRenderer::_points), Field("width", &LineRenderer::_width),
                     Field("startColor", &LineRenderer::_startColor), Field("endColor", &LineRenderer::_endColor),
                     Field("inWorld", &LineRenderer::_isInWorld));
  }

  const std::vector<Vec2>& Points() const { return _points; }
  void SetPoints(std::vector<Vec2> points) { _points = std::move(points); }
  void SetWidth(float width) { _width = width; }
  void SetColors(const Color& start, const Color& end) { _startColor = start, _endColor = end; }
  void SetInWorld(bool isInWorld) { _isInWorld = isInWorld; }  // else the points are its object's

  Rect Bounds() const override;
  void Draw(Painter& painter) override;

 private:
  std::vector<Vec2> _points;
  float _width = 0.1f;
  Color _startColor, _endColor;
  bool _isInWorld = true;
};

// Triangles, in units of its object. They are made at run time: files and copies leave them out.
class MeshRenderer final : public Renderer {
 public:
  void SetMesh(std::vector<Vertex> vertices, std::vector<int> triangles, std::shared_ptr<Texture> texture = nullptr);

  Rect Bounds() const override;
  void Draw(Painter& painter) override;

 private:
  std::vector<Vertex> _vertices;
  std::vector<int> _triangles;
  std::shared_ptr<Texture> _texture;
  Rect _area;
};

// Darkens what is drawn behind it, everywhere but around its lights. They stand in its own values or in its material:
// LightCount, and Lights with (x, y, -, radius) each, in the world.
class Darkness final : public Renderer {
 public:
  static constexpr const char* LightCount = "lightCount";
  static constexpr const char* Lights = "lights";

  static auto Fields() {
    return FieldList(Renderer::Fields(), Field("color", &Darkness::_color), Field("litColor", &Darkness::_litColor));
  }

  void SetColor(const Color& unlit) { _color = unlit; }  // what unlit places keep; alpha is how dark it is at all

  void SetLitColor(const Color& lit) { _litColor = lit; }  // what places in full light keep: all, by itself

  Rect Bounds() const override;
  void Draw(Painter& painter) override;

 private:
  Color _color = Color::FromHex(0x141830), _litColor;
  std::vector<Light> _lights;
};

}  // namespace engine
