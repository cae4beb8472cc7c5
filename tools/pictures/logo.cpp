// The word mark, written with one round pen. The dot of the i is the lamp.
#include "engine/base/maths.h"
#include "picture.h"

namespace pictures {
namespace {

constexpr float Pen = 27, Round = 39, Base = 84, Tall = 128;

// Letters begin at x = 0 and stand on the base line; each gives its shape and how far the next one is.
struct Letter {
  Shape shape;
  float width;
};
Shape Line(std::vector<Vec2> points) {
  for (Vec2& p : points) p.y += Base;
  return Stroke(std::move(points), Pen);
}
Shape Ring(float x, float from = 0, float to = 360) { return Arc({x, Base + Round}, Round, from, to, Pen); }

Letter Write(char letter) {
  switch (letter) {
    case 'C':
      return {Arc({62, Base + Tall / 2}, 62, 46, 314, Pen + 2), 147};
    case 'e':
      return {Ring(Round, 0, 290) | Line({{0, Round}, {2 * Round, Round}}), 121};
    case 'l':
      return {Line({{0, 0}, {0, Tall}}), 43};
    case 'a':
      return {Ring(Round) | Line({{2 * Round, 0}, {2 * Round, 2 * Round}}), 121};
    case 'r':
      return {Line({{0, 0}, {0, 2 * Round}}) | Arc({33, Base + 2 * Round - 33}, 33, 62, 180, Pen), 91};
    case 'i':
      return {Line({{0, 0}, {0, 2 * Round}}), 43};
    case 'g':
      return {
          Ring(Round) | Line({{2 * Round, 2 * Round}, {2 * Round, -8}}) | Arc({Round, Base - 8}, Round, -150, 0, Pen),
          121};
    case 'h':
      return {Line({{0, 0}, {0, Tall}}) | Arc({35, Base + 2 * Round - 35}, 35, 0, 180, Pen) | Line({{70, 0}, {70, 43}}),
              113};
    default:  // t
      return {Line({{14, 112}, {14, 24}}) | Arc({38, Base + 24}, 24, 180, 285, Pen) | Line({{-6, 78}, {42, 78}}), 60};
  }
}

const Picture logo("logo", {1072, 328}, [](Brush& b) {
  const std::string word = "Cellarlight";
  Vec2 pen{46, 0}, lamp;
  std::vector<Shape> letters;
  for (const char c : word) {
    const Letter letter = Write(c);
    letters.push_back(letter.shape.Moved(pen));
    if (c == 'i') lamp = pen + Vec2{0, Base + Tall - 3};
    pen.x += letter.width;
  }
  b.Glow(lamp, 112, Amber.WithAlpha(0.45f));
  for (const Shape& letter : letters) b.Soft(letter.Grown(3).Moved({0, -7}), 9, Ink.WithAlpha(0.55f));
  for (const Shape& letter : letters) b.Fill(letter.Grown(5), Mix(Night, Ink, 0.4f));
  for (const Shape& letter : letters) {
    b.Fill(letter, [&](Vec2 p) {  // lit by the lamp
      const float near = engine::Clamp01(1 - Distance(p, lamp) / 560);
      return Mix(Mix(Cream, Amber, 0.42f), Cream, near);
    });
    b.Inside(letter,
             [&] { b.Fill(letter - letter.Grown(-1).Moved({0, 3.5f}), Mix(Amber, Ember, 0.3f).WithAlpha(0.5f)); });
  }
  const Shape cap = Polygon({lamp + Vec2{-14, 17}, lamp + Vec2{14, 17}, lamp + Vec2{5, 27}, lamp + Vec2{-5, 27}}, 3);
  const Shape hook = Arc(lamp + Vec2{0, 33}, 6, 0, 180, 4);
  const Shape glass = Box(Rect::Around(lamp, {32, 34}), 12);
  b.Fill((cap | hook | glass).Grown(5), Mix(Night, Ink, 0.4f));
  b.Solid(glass, Lamp, {.round = 12, .light = 0.6f, .shade = 0.15f, .rim = 0});
  b.Glow(lamp + Vec2{0, -1}, 17, Cream);
  b.Fill(cap | hook, Mix(Amber, Ember, 0.2f));
});

}  // namespace
}  // namespace pictures
