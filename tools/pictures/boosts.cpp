// What helps the player out: made in the workshop, of brass and iron, each with one strong colour.
#include "picture.h"
#include "wood_and_iron.h"

namespace pictures {
namespace {

const Color Brass = Mix(Amber, Lamp, 0.4f);
constexpr Look Polished{.round = 11, .light = 0.5f, .shade = 0.45f, .rim = 2.8f};

const Picture bomb("boosts/bomb", {96, 96}, [](Brush& b) {
  b.Solid(Stroke(Bend({52, 74}, {56, 88}, {72, 84}), 5), Mix(Lamp, Wood, 0.45f), {.round = 3, .rim = 1});
  b.Glow({74, 84}, 17, Lamp.WithAlpha(0.8f));
  b.Fill(Star({74, 84}, 9, 4, 6, 1), Cream);
  const Shape body = Ellipse({44, 38}, {35, 46}) & Box({9, 5, 70, 66}, 8);
  b.Solid(body, Ember, {.round = 20, .light = 0.4f, .shade = 0.5f, .rim = 3});
  b.Inside(body, [&] {
    for (const float y : {15.f, 59.f}) {
      b.Solid(Stroke(Bend({4, y + 2}, {44, y - 6}, {84, y + 2}), 8), Iron, Metal);
    }
  });
  b.Solid(Circle({44, 37}, 13), Cream, {.round = 5, .light = 0.1f, .shade = 0.25f, .rim = 1.4f});
  b.Fill(Melted(Circle({44, 34}, 6), Drop({44, 34}, 4.5f, {45, 46}, 0.6f), 3), Ember);
});

const Picture spring("boosts/spring", {96, 96}, [](Brush& b) {
  for (int i = 0; i < 3; ++i) {  // the coils, the lowest first
    const float y = 10 + 9 * static_cast<float>(i);
    b.Solid(Stroke({{30, y}, {66, y + 5}}, 6.5f), Mix(Mist, Cream, 0.25f),
            {.round = 4, .light = 0.5f, .shade = 0.5f, .rim = 1.6f, .shine = Cream});
  }
  const Shape boot = Melted(Box({30, 40, 28, 48}, 7), Box({30, 38, 52, 22}, 11), 5);
  b.Solid(boot, Moss, Polished);
  b.Solid(Box({26, 34, 58, 9}, 4), Mix(Wood, Ink, 0.2f), {.round = 4, .rim = 1.6f});
  b.Solid(Box({26, 78, 36, 12}, 5), Mix(Leaf, Cream, 0.25f), {.round = 5, .rim = 1.8f});
  for (const float y : {58.f, 67.f}) b.Fill(Stroke({{47, y}, {57, y + 1}}, 3), Cream.WithAlpha(0.8f));
});

const Picture jet("boosts/jet", {96, 96}, [](Brush& b) {
  for (const float x : {31.f, 65.f}) {  // steam
    b.Fill(Drop({x, 21}, 9, {x, 6}, 3), Sky.WithAlpha(0.85f));
    b.Fill(Drop({x, 22}, 5, {x, 12}, 1.5f), Cream);
  }
  for (const float x : {31.f, 65.f}) {
    b.Solid(Polygon({{x - 6, 32}, {x + 6, 32}, {x + 9, 22}, {x - 9, 22}}, 1), Iron, Metal);
    b.Solid(Box({x - 14, 30, 28, 56}, 14), Teal, Polished);
    b.Solid(Box({x - 14, 40, 28, 7}, 2), Brass, {.round = 3, .rim = 1.2f});
  }
  b.Solid(Box({38, 60, 20, 9}, 3), Iron, Metal);
  b.Solid(Circle({48, 64}, 12), Cream, {.round = 4, .light = 0.1f, .shade = 0.2f, .rim = 2.4f});
  b.Fill(Stroke({{48, 63}, {54, 69}}, 2.6f), Ember);  // the pressure
  b.Fill(Circle({48, 63}, 2.4f), Ink);
});

// Points up before it is turned.
void DrawRocket(Brush& b, const Color& color, bool hasDrill, float degrees) {
  const auto turn = [&](const Shape& shape) { return shape.Turned(degrees, b.Middle()); };
  b.Fill(turn(Drop({48, 22}, 10, {48, 5}, 2)), Amber);
  b.Fill(turn(Drop({48, 23}, 6, {48, 13}, 1.5f)), Cream);
  for (const float side : {-1.f, 1.f}) {
    b.Solid(turn(Polygon({{48 + side * 12, 46}, {48 + side * 27, 24}, {48 + side * 12, 27}}, 3)),
            Mix(color, Ink, 0.25f), {.round = 5, .rim = 2});
  }
  b.Solid(turn(Box({33, 24, 30, 44}, 9)), color, Polished);
  if (hasDrill) {
    const Shape drill = turn(Polygon({{33, 64}, {63, 64}, {48, 90}}, 2));
    b.Solid(drill, Mix(Mist, Cream, 0.2f), {.round = 8, .light = 0.5f, .shade = 0.5f, .rim = 2});
    b.Inside(drill, [&] {
      for (const float y : {64.f, 72.f, 80.f}) b.Fill(turn(Stroke({{30, y}, {66, y + 8}}, 2.4f)), Ink.WithAlpha(0.4f));
    });
  } else {
    b.Solid(turn(Drop({48, 66}, 15, {48, 88}, 3)), Mix(color, Cream, 0.55f), Polished);
  }
  b.Solid(turn(Circle({48, 50}, 8.5f)), Sky, {.round = 5, .light = 0.6f, .shade = 0.3f, .rim = 2.6f});
}
const Picture rocket("boosts/rocket", {96, 96}, [](Brush& b) { DrawRocket(b, Rose, false, -90); });
const Picture rocketUp("boosts/rocket_up", {96, 96}, [](Brush& b) { DrawRocket(b, Violet, false, 0); });
const Picture rocketDown("boosts/rocket_down", {96, 96}, [](Brush& b) { DrawRocket(b, Amber, true, 180); });

}  // namespace
}  // namespace pictures
