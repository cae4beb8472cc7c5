// The player's currencies and rewards. Strong colors and one clear outline each, to be distinguishable at 32 pixels.
#include "picture.h"

namespace pictures {
namespace {

constexpr Look Polished{.round = 10, .light = 0.5f, .shade = 0.4f, .rim = 3};

// The size is half the length of the spot: 8 gives an ellipse 16 long and 7.2 wide.
void DrawShine(Brush& b, Vec2 at, float size, float degrees = 40) {
  b.Fill(Ellipse(at, {size, size * 0.45f}).Turned(degrees, at), Cream.WithAlpha(0.85f));
}

const Picture coin("amounts/coin", {96, 96}, [](Brush& b) {
  b.Solid(Circle(b.Middle(), 42), Amber, Polished);
  b.Fill(Circle(b.Middle(), 31), Mix(Amber, Ember, 0.4f));
  // The face is 1.5 smaller than the groove beneath it and sits 1.5 lower. So the groove shows 3
  // wide at the top and closes at the bottom, where both end at 17.
  b.Solid(Circle(b.Middle() - Vec2{0, 1.5f}, 29.5f), Mix(Amber, Lamp, 0.45f),
          {.round = 5, .light = 0.1f, .shade = 0.1f, .rim = 0});
  const Shape flame = Melted(Circle({48, 41}, 11), Drop({48, 44}, 8, {51, 68}, 1), 6);  // the mark of the lamp
  // A darker copy, shifted right and down, serves as the shadow of the flame and must be painted
  // before it.
  b.Fill(flame.Moved({1, -2}), Mix(Amber, Ember, 0.5f));
  b.Fill(flame, Cream);
  b.Fill(Drop({48, 39}, 5, {49, 50}, 1), Amber);
  DrawShine(b, {25, 69}, 8);
});

const Picture energy("amounts/energy", {96, 96}, [](Brush& b) {
  const Shape bolt = Polygon({{57, 84}, {24, 44}, {45, 43}, {36, 12}, {72, 55}, {50, 56}}, 5);
  b.Solid(bolt, Sky, {.round = 9, .light = 0.6f, .shade = 0.45f, .rim = 3});
  b.Inside(bolt, [&] { b.Fill(Polygon({{57, 84}, {24, 44}, {45, 43}, {50, 56}}, 0), Cream.WithAlpha(0.4f)); });
});

// A cut gem; each facet has its own light.
const Picture gem("amounts/gem", {96, 96}, [](Brush& b) {
  // The points mirror each other around x = 48, and neighbouring facets share them, so that no
  // gaps open between facets.
  const Vec2 left{9, 57}, upperLeft{27, 81}, upperRight{69, 81}, right{87, 57}, tip{48, 11};
  const Vec2 innerLeft{32, 57}, innerRight{64, 57}, top{48, 81};
  const Shape whole = Polygon({left, upperLeft, upperRight, right, tip}, 4);
  // The dark shape stays visible as an outline, because the facets are clipped 2.5 inside its
  // edge.
  b.Fill(whole, Mix(Rose, Ink, 0.35f));
  b.Inside(whole.Grown(-2.5f), [&] {
    // The middle facet below the girdle has no polygon of its own and keeps this color.
    b.Fill(Everywhere(), Rose);
    b.Fill(Polygon({left, upperLeft, innerLeft}), Mix(Rose, Cream, 0.5f));
    b.Fill(Polygon({upperLeft, top, innerLeft}), Mix(Rose, Cream, 0.28f));
    b.Fill(Polygon({top, innerRight, innerLeft}), Mix(Rose, Cream, 0.62f));
    b.Fill(Polygon({upperRight, innerRight, top}), Mix(Rose, Cream, 0.14f));
    b.Fill(Polygon({right, innerRight, upperRight}), Mix(Rose, Ink, 0.12f));
    b.Fill(Polygon({left, innerLeft, tip}), Mix(Rose, Cream, 0.2f));
    b.Fill(Polygon({innerRight, right, tip}), Mix(Rose, Ink, 0.28f));
  });
  DrawShine(b, {26, 70}, 5);
});

const Picture key("amounts/key", {96, 96}, [](Brush& b) {
  const Shape bow = Circle({32, 64}, 22) - Circle({32, 64}, 9.5f);
  const Shape shaft = Stroke({{45, 51}, {79, 17}}, 11);
  // The teeth start on the middle line of the shaft, where x + y = 96, and stand at right angles
  // to it.
  const Shape teeth = Stroke({{66, 30}, {77, 41}}, 9) | Stroke({{78, 18}, {87, 27}}, 9);
  // The parts are joined before they are painted, so that one outline runs around the whole key.
  b.Solid((bow | shaft | teeth), Lamp, {.round = 7, .light = 0.5f, .shade = 0.5f, .rim = 3});
  DrawShine(b, {19, 74}, 5);
});

void DrawStar(Brush& b, bool isWon) {
  const Shape star = Star({64, 60}, 56, 30, 5, 9);
  if (isWon) {
    b.Solid(star, Lamp, {.round = 18, .light = 0.45f, .shade = 0.35f, .rim = 4});
    b.Inside(star.Grown(-8), [&] { b.Glow({50, 78}, 46, Cream.WithAlpha(0.75f)); });
    b.Fill(Ellipse({44, 76}, {9, 4}).Turned(45, {44, 76}), Cream);
  } else {  // an empty place for a star
    b.Fill(star, Mix(Night, Ink, 0.4f));
    // The overlap with a copy moved down by 3 leaves a dark strip below the upper edges, which
    // makes the place look sunken.
    b.Fill(star.Grown(-4).Moved({0, -3}) & star.Grown(-4), Mix(Deep, Slate, 0.3f));
    b.Fill(star.Rim(3), Slate);
  }
}
const Picture starWon("amounts/star", {128, 128}, [](Brush& b) { DrawStar(b, true); });
const Picture starOpen("amounts/star_open", {128, 128}, [](Brush& b) { DrawStar(b, false); });

}  // namespace
}  // namespace pictures
