// The triangles of a line through points, with smooth edges, joints and ends. All in pixels.
#pragma once

#include <span>
#include <vector>

#include "engine/graphics/painter.h"

namespace engine {

class LineShape {
 public:
  std::vector<Vec2> points;  // to be filled first; the line closes where the last is the first

  void Build(float width, const Color& from, const Color& to);
  std::span<const Vertex> Vertices() const { return _vertices; }
  std::span<const int> Triangles() const { return _triangles; }

 private:
  void AddSection(Vec2 middle, Vec2 across, const Color& color);

  float _halfWidth = 0;
  std::vector<Vertex> _vertices;
  std::vector<int> _triangles;
};

}  // namespace engine
