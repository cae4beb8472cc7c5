/*
 * Gives lines, meshes and darkness their bounds in the world and passes their shapes to the
 * painter. None of them tells its bounds, so these are asked for in each frame and the setters
 * need not report changes.
 */
#include "engine/graphics/shape_renderers.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/objects/transform.h"

namespace engine {
namespace {

Rect Around(std::span<const Vec2> points) {
  if (points.empty()) return {};
  // Starting from a point, not from zero, keeps the origin out of the box unless the points reach
  // it.
  Vec2 low = points.front(), high = low;
  for (const Vec2 p : points) {
    low = {Min(low.x, p.x), Min(low.y, p.y)};
    high = {Max(high.x, p.x), Max(high.y, p.y)};
  }
  return Rect::FromCorners(low, high);
}

REGISTER_COMPONENT(LineRenderer);
REGISTER_COMPONENT(MeshRenderer);
REGISTER_COMPONENT(Darkness);

}  // namespace

Rect LineRenderer::Bounds() const {
  Rect area = Around(_points);
  area = {area.x - _width, area.y - _width, area.width + 2 * _width, area.height + 2 * _width};  // and its joints
  return _isInWorld ? area : Affine::Of(GetTransform()).Bounds(area);
}

void LineRenderer::Draw(Painter& painter) {
  // Leads from object units through the world to pixels. The map need not be restored, since it is
  // set again before each renderer.
  if (!_isInWorld) painter.SetMap(painter.Map() * Affine::Of(GetTransform()));
  painter.DrawLine(_points, _width, _startColor, _endColor);
}

void MeshRenderer::SetMesh(std::vector<Vertex> vertices, std::vector<int> triangles, std::shared_ptr<Texture> texture) {
  _vertices = std::move(vertices);
  _triangles = std::move(triangles);
  _texture = std::move(texture);
  std::vector<Vec2> points(_vertices.size());
  std::ranges::transform(_vertices, points.begin(), &Vertex::position);
  _area = Around(points);
}

Rect MeshRenderer::Bounds() const { return Affine::Of(GetTransform()).Bounds(_area); }

void MeshRenderer::Draw(Painter& painter) {
  painter.SetMap(painter.Map() * Affine::Of(GetTransform()));
  painter.DrawMesh(_vertices, _triangles, _texture.get());
}

Rect Darkness::Bounds() const {
  constexpr float Everywhere = 1e9f;
  return Rect::Around({}, {Everywhere, Everywhere});
}

void Darkness::Draw(Painter& painter) {
  const auto lights = ValuesWith(Lights).GetVectors(Lights);
  // Each name is looked up separately, so the count may be the renderer's own while the lights are
  // the material's. With 8 lights, a count of 3 takes the first three and 12 takes all 8.
  const auto count = ToInteger<std::size_t>(ValuesWith(LightCount).GetFloat(LightCount));
  _lights.clear();
  for (const auto& light : lights.first(Min(count, lights.size()))) _lights.push_back({{light.x, light.y}, light.w});
  painter.DrawDarkness(_lights, _color, _litColor);
}

}  // namespace engine
