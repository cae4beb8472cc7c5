/*
 * Draws a line in which only the two ends show the sides of the sprite. Build() places the points
 * in the rectangle, inserts one near each end, and makes a quad for each segment plus a filler at
 * each inner point.
 */
#include "ui/lines/textured_line.h"

#include "engine/assets/component_type.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(UiTexturedLine);

void UiTexturedLine::Build(Mesh& mesh, const Rect& area) {
  constexpr float EndLength = 24;  // of the picture's ends
  constexpr float Middle = 0.5f;   // its column
  if (_points.size() < 2) _points = {{0, 0}, {1, 1}};

  // Half of the margin lies on each side, so shares from 0 to 1 span what is left between.
  const Vec2 scale = _hasRelativeSize ? area.Size() - _margin : Vec2{1, 1};
  std::vector<Vec2> points;
  for (const Vec2 point : _points) points.push_back(area.Low() + _margin / 2 + point * scale);

  const auto towards = [](Vec2 from, Vec2 to) {
    return from + (to - from).Normalized() * Min(EndLength, Distance(from, to) / 2);
  };
  // Both are found before either is inserted, since inserting shifts the neighbours they are
  // measured against.
  const Vec2 afterStart = towards(points[0], points[1]);
  const Vec2 beforeEnd = towards(points.back(), points[points.size() - 2]);
  points.insert(points.begin() + 1, afterStart);
  points.insert(points.end() - 1, beforeEnd);

  const std::size_t last = points.size() - 1;
  Quad previous;
  for (std::size_t i = 1; i <= last; ++i) {
    const Quad quad = BuildQuad(points[i - 1], points[i], _thickness, i == 1 ? 0 : Middle, i == last ? 1 : Middle);
    if (i > 1) mesh.AddQuad(previous[3], previous[2], quad[1], quad[0]);  // fills the corner
    mesh.AddQuad(quad[0], quad[1], quad[2], quad[3]);
    previous = quad;
  }
}

}  // namespace ui
