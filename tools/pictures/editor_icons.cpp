// Signs of the editors. They are of the family in icons.cpp.
#include "engine/base/maths.h"
#include "picture.h"

namespace pictures {
namespace {

constexpr float Pen = 11;
constexpr Vec2Int Size{96, 96};
constexpr Vec2 Middle{48, 48};

Shape Line(std::vector<Vec2> points) { return Stroke(std::move(points), Pen); }

const Picture plus("icons/plus", Size,
                   [](Brush& b) { b.Fill(Line({{20, 48}, {76, 48}}) | Line({{48, 20}, {48, 76}}), Cream); });
const Picture minus("icons/minus", Size, [](Brush& b) { b.Fill(Line({{20, 48}, {76, 48}}), Cream); });

const Picture trash("icons/trash", Size, [](Brush& b) {
  const Shape bin = Polygon({{25, 62}, {71, 62}, {66, 14}, {30, 14}}, 6);
  b.Fill(bin - Stroke({{41, 24}, {40, 52}}, 5) - Stroke({{55, 24}, {56, 52}}, 5), Cream);
  b.Fill(Stroke({{20, 71}, {76, 71}}, 8) | Stroke({{40, 79}, {56, 79}}, 8), Cream);
});

const Picture mirrorX("icons/mirror_x", Size, [](Brush& b) {
  b.Fill(Polygon({{12, 22}, {39, 22}, {39, 74}}, 5) | Polygon({{84, 22}, {57, 22}, {57, 74}}, 5), Cream);
});
const Picture mirrorY("icons/mirror_y", Size, [](Brush& b) {
  b.Fill(Polygon({{22, 12}, {22, 39}, {74, 39}}, 5) | Polygon({{22, 84}, {22, 57}, {74, 57}}, 5), Cream);
});

const Picture pencil("icons/pencil", Size, [](Brush& b) {
  const Shape body = Box({38, 34, 20, 34}, 2) | Box({38, 72, 20, 13}, 5) | Polygon({{38, 30}, {58, 30}, {48, 10}}, 3);
  b.Fill(body.Turned(-40, Middle), Cream);
});

const Picture tag("icons/tag", Size, [](Brush& b) {
  const Shape card = Polygon({{14, 48}, {34, 70}, {82, 70}, {82, 26}, {34, 26}}, 6);
  b.Fill(card - Circle({34, 48}, 6) - Stroke({{50, 56}, {72, 56}}, 5) - Stroke({{50, 42}, {66, 42}}, 5), Cream);
});

const Picture share("icons/share", Size, [](Brush& b) {
  b.Fill(Stroke({{28, 48}, {70, 72}}, 7) | Stroke({{28, 48}, {70, 24}}, 7), Cream);
  for (const Vec2 end : {Vec2{26, 48}, Vec2{70, 73}, Vec2{70, 23}}) b.Fill(Circle(end, 12), Cream);
});

// Where ground was.
const Picture noGround("icons/no_ground", Size, [](Brush& b) {
  const Shape gaps = Box({36, 0, 24, 96}) | Box({0, 36, 96, 24});
  b.Fill(Box({12, 12, 72, 72}, 12).Rim(9) - gaps, Cream);
});

const Picture move("icons/move", Size, [](Brush& b) {
  Shape arrows = Stroke({{48, 22}, {48, 74}}, 8) | Stroke({{22, 48}, {74, 48}}, 8);
  for (int i = 0; i < 4; ++i) {
    arrows = arrows | Polygon({{34, 74}, {62, 74}, {48, 91}}, 3).Turned(90.f * static_cast<float>(i), Middle);
  }
  b.Fill(arrows, Cream);
});

}  // namespace
}  // namespace pictures
