// The logo, written with one round pen. The dot of the i is the lamp.
#include "engine/base/maths.h"
#include "picture.h"

namespace pictures {
namespace {

// Builds the word from strokes and arcs and paints it in layers. Write gives the shape of one
// letter, Word sets the letters side by side and notes where the lamp belongs, and DrawLetters and
// DrawLamp paint them. The lit logo uses both; the dark one and the lamp are separate pictures.
// Coordinates follow the middle of the pen, so the ink reaches Pen / 2 = 13.5 further on each
// side.
constexpr float Pen = 27, Round = 39, Base = 84, Tall = 128;

// Letters start at x = 0 on the baseline; each gives its shape and its advance width.
struct Letter {
  Shape shape;
  float width;
};
// Adds the baseline itself, so its points count from 0; an Arc needs Base in its centre.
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
      // The width 43 is one pen, 27, plus a gap of 16. Other letters with an upright right side
      // add it to their last x: h has 70 + 43 = 113.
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
      // The arch ends at x = 70, y = 43, where the right leg starts.
      return {Line({{0, 0}, {0, Tall}}) | Arc({35, Base + 2 * Round - 35}, 35, 0, 180, Pen) | Line({{70, 0}, {70, 43}}),
              113};
    default:  // t
      // Also drawn for any character without a case of its own.
      return {Line({{14, 112}, {14, 24}}) | Arc({38, Base + 24}, 24, 180, 285, Pen) | Line({{-6, 78}, {42, 78}}), 60};
  }
}

// All letters in place, and the position of the lamp.
struct Word {
  Word() {
    Vec2 pen{69, 0};  // centres the word
    for (const char c : std::string("Cellarlight")) {
      const Letter letter = Write(c);
      letters.push_back(letter.shape.Moved(pen));
      // The i starts at x = 69 + 609 = 678, which puts the lamp at (678, 209).
      if (c == 'i') lamp = pen + Vec2{0, Base + Tall - 3};
      pen.x += letter.width;
    }
  }
  std::vector<Shape> letters;
  Vec2 lamp;
};

constexpr Vec2Int Size{1072, 328};
constexpr Color Outline = Mix(Night, Ink, 0.4f);

void DrawLetters(Brush& b, const Word& word, const Brush::Paint& paint, const Color& edge) {
  // One pass per layer for the whole word; otherwise a letter's shadow and outline would fall on
  // the face of the one before.
  for (const Shape& letter : word.letters) b.Soft(letter.Grown(3).Moved({0, -7}), 9, Ink.WithAlpha(0.55f));
  for (const Shape& letter : word.letters) b.Fill(letter.Grown(5), Outline);
  for (const Shape& letter : word.letters) {
    b.Fill(letter, paint);
    // The copy is shrunk by 1 and moved up by 3.5, so what remains is mainly a thin band along the
    // lower edges.
    b.Inside(letter, [&] { b.Fill(letter - letter.Grown(-1).Moved({0, 3.5f}), edge); });
  }
}

void DrawLamp(Brush& b, Vec2 at, bool isLit) {
  const Shape cap = Polygon({at + Vec2{-14, 17}, at + Vec2{14, 17}, at + Vec2{5, 27}, at + Vec2{-5, 27}}, 3);
  const Shape hook = Arc(at + Vec2{0, 33}, 6, 0, 180, 4);
  const Shape glass = Box(Rect::Around(at, {32, 34}), 12);
  b.Fill((cap | hook | glass).Grown(5), Outline);
  b.Solid(glass, isLit ? Lamp : Mix(Slate, Mist, 0.35f), {.round = 12, .light = 0.6f, .shade = 0.15f, .rim = 0});
  if (isLit) b.Glow(at + Vec2{0, -1}, 17, Cream);
  b.Fill(cap | hook, Mix(Amber, Ember, 0.2f));
}

const Picture logo("logo", Size, [](Brush& b) {
  const Word word;
  b.Glow(word.lamp, 112, Amber.WithAlpha(0.45f));
  const auto lit = [&](Vec2 p) {
    // 1 at the lamp, 0.5 at 280 pixels, 0 from 560 on: the letters turn paler towards the light.
    const float near = engine::Clamp01(1 - Distance(p, word.lamp) / 560);
    return Mix(Mix(Cream, Amber, 0.42f), Cream, near);
  };
  DrawLetters(b, word, lit, Mix(Amber, Ember, 0.3f).WithAlpha(0.5f));
  DrawLamp(b, word.lamp, true);
});

// For the title's opening: the letters without their lamp, and the lamp.
const Picture logoDark("logo_dark", Size, [](Brush& b) {
  // Same size and same Word as the lit logo, so the letters of both lie exactly on each other.
  DrawLetters(b, Word(), [](Vec2) { return Mix(Deep, Slate, 0.7f); }, Stone.WithAlpha(0.4f));
});
const Picture logoLamp("logo_lamp", {48, 68}, [](Brush& b) { DrawLamp(b, {24, 24}, false); });

}  // namespace
}  // namespace pictures
