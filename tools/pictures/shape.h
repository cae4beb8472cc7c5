// Shapes to be filled, defined by a point's distance from the rim, negative inside. Positions are in pixels from the
// lower left corner.
//
//   const Shape moon = Circle({48, 48}, 30) - Circle({60, 54}, 26);
//   const Shape leaf = Ellipse({}, {8, 20}).Turned(30).Moved({48, 48});
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "engine/base/vec.h"

namespace pictures {

using engine::Rect;
using engine::Vec2;

class Shape {
 public:
  template <class F>
    requires std::is_invocable_r_v<float, F, Vec2>
  Shape(F distance) : _distance(std::move(distance)) {}

  float operator()(Vec2 point) const { return _distance(point); }

  Shape Moved(Vec2 by) const;
  Shape Turned(float degrees, Vec2 about = {}) const;  // counter-clockwise
  Shape Scaled(float factor, Vec2 about = {}) const;
  Shape Grown(float by) const;                                  // rounds corners; below 0 it shrinks
  Shape Rim(float width) const;                                 // a band along the inside of the rim
  Shape Rough(float by, float size, std::uint32_t seed) const;  // uneven, in waves of that size

 private:
  std::function<float(Vec2)> _distance;
};

Shape operator|(Shape a, Shape b);               // the union
Shape operator&(Shape a, Shape b);               // the intersection
Shape operator-(Shape a, Shape b);               // the first without the second
Shape Melted(Shape a, Shape b, float softness);  // both, with a soft joint

Shape Everywhere();
Shape Circle(Vec2 centre, float radius);
Shape Ellipse(Vec2 centre, Vec2 radii);
Shape Box(const Rect& area, float radius = 0);
Shape Polygon(std::vector<Vec2> points, float radius = 0);         // the radius rounds its corners and grows it
Shape Drop(Vec2 from, float fromRadius, Vec2 to, float toRadius);  // two circles and the area between them
Shape Stroke(std::vector<Vec2> points, float width);               // with round ends
Shape Arc(Vec2 centre, float radius, float fromDegrees, float toDegrees, float width);
Shape Star(Vec2 centre, float radius, float inner, int points, float round);

std::vector<Vec2> Bend(Vec2 from, Vec2 control, Vec2 to);  // points of a soft curve, for Stroke

// Smooth noise between 0 and 1, the same for the same seed; `size` is the width of its waves.
float Noise(Vec2 point, float size, std::uint32_t seed);
float Clouds(Vec2 point, float size, std::uint32_t seed);  // with several levels of detail

}  // namespace pictures
