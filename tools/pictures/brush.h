// Draws one picture. Solid shades everything in the game, for one consistent style: lit from the top left, with a
// darker rim, and an uneven grain where the material has one.
//
//   brush.Solid(Circle(brush.Middle(), 30), Amber);                       // a round thing
//   brush.Inside(body, [&] { brush.Fill(Stroke(lines, 2), Ink.WithAlpha(0.3f)); });
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "engine/graphics/texture.h"
#include "palette.h"
#include "shape.h"

namespace pictures {

struct Look {
  float round = 10;     // how far the rim bends away from the eye, in pixels; 0: flat as paper
  float light = 0.35f;  // how much the lit side brightens
  float shade = 0.45f;  // how much the other side darkens
  float rim = 2.5f;     // the darker line along the edge; 0: none
  float grain = 0;      // how uneven the color is
  Color shine = Cream;  // color of the lit side: Mist on cool things
};

class Brush {
 public:
  using Paint = std::function<Color(Vec2)>;  // a color for each point

  // The file has `density` pixels for each drawn pixel, in each direction.
  Brush(int width, int height, std::uint32_t seed, int variant = 1, int density = 1);

  int Variant() const { return _variant; }  // from 1 on
  Vec2 Size() const { return _size; }
  Vec2 Middle() const { return _size / 2; }
  Rect Area(float margin = 0) const { return {margin, margin, _size.x - 2 * margin, _size.y - 2 * margin}; }

  void Solid(const Shape& shape, const Color& color, const Look& look = {});
  void Fill(const Shape& shape, const Color& color);
  void Fill(const Shape& shape, const Paint& paint);
  void Soft(const Shape& shape, float blur, const Color& color);  // without an edge: shadows, haze
  void Glow(Vec2 centre, float radius, const Color& color);       // light, fading out towards the radius
  void Erase(const Shape& shape);
  void Veil(const Color& color);  // covers everything drawn so far, and nothing else
  // A thin, irregular crack, lit along its lower side.
  void Crack(Vec2 from, float degrees, float length, float width = 2);

  // Clips everything that `draw` paints to the shape.
  void Inside(const Shape& shape, const std::function<void()>& draw);
  // For pictures that tile: shapes that cross the left or right edge continue at the opposite one.
  void SetWrapping(bool isWrapping) { _isWrapping = isWrapping; }

  float Chance(float from, float to);  // random, but always the same for the same picture
  std::uint32_t Seed() { return _seed = _seed * 1664525u + 1013904223u; }

  void Finish(engine::Texture& picture) const;  // of the file's size

 private:
  static constexpr int Samples = 2;  // per pixel of the file, in each direction

  struct Sample {  // premultiplied
    float r = 0, g = 0, b = 0, a = 0;
  };

  float DistanceTo(const Shape& shape, Vec2 point) const;
  // Calls `touch` for all samples within `reach` of the shape.
  void ForSamples(const Shape& shape, float reach, const std::function<void(Sample&, Vec2, float distance)>& touch);
  static void Lay(Sample& sample, const Color& color, float cover);
  float Covered(float distance) const;

  int _width, _height;
  int _fine;  // samples per drawn pixel
  Vec2 _size;
  std::uint32_t _seed;
  int _variant;
  bool _isWrapping = false;
  std::vector<Shape> _limits;
  std::vector<Sample> _samples;
};

}  // namespace pictures
