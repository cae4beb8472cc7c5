// Icons of the editors, in the style of icons.cpp.
#include "picture.h"

namespace pictures {
namespace {

// Draws each icon from a few flat cream shapes on a canvas of 96 by 96, without light or rim.
// Shapes are joined with | and cut with - before they are filled, so that a cut is a real hole
// that shows the background. Plus and minus share the thick pen of Line; strokes elsewhere are
// thinner, to leave room for detail. The two marks at the end go through DrawMark and are white
// instead.
constexpr float Pen = 11;
constexpr Vec2Int Size{96, 96};
constexpr Vec2 Middle{48, 48};

Shape Line(std::vector<Vec2> points) { return Stroke(std::move(points), Pen); }

const Picture plus("icons/plus", Size,
                   [](Brush& b) { b.Fill(Line({{20, 48}, {76, 48}}) | Line({{48, 20}, {48, 76}}), Cream); });
const Picture minus("icons/minus", Size, [](Brush& b) { b.Fill(Line({{20, 48}, {76, 48}}), Cream); });

const Picture trash("icons/trash", Size, [](Brush& b) {
  // Narrower at the bottom, 36 pixels against 46; the two slots lean the same way as the walls.
  const Shape bin = Polygon({{25, 62}, {71, 62}, {66, 14}, {30, 14}}, 6);
  b.Fill(bin - Stroke({{41, 24}, {40, 52}}, 5) - Stroke({{55, 24}, {56, 52}}, 5), Cream);
  b.Fill(Stroke({{20, 71}, {76, 71}}, 8) | Stroke({{40, 79}, {56, 79}}, 8), Cream);
});

const Picture mirrorX("icons/mirror_x", Size, [](Brush& b) {
  b.Fill(Polygon({{12, 22}, {39, 22}, {39, 74}}, 5) | Polygon({{84, 22}, {57, 22}, {57, 74}}, 5), Cream);
});
// The points of mirrorX with x and y swapped; change both together.
const Picture mirrorY("icons/mirror_y", Size, [](Brush& b) {
  b.Fill(Polygon({{22, 12}, {22, 39}, {74, 39}}, 5) | Polygon({{22, 84}, {22, 57}, {74, 57}}, 5), Cream);
});

const Picture pencil("icons/pencil", Size, [](Brush& b) {
  // Drawn upright with gaps of 4 pixels between its parts, then turned as a whole, which keeps the
  // coordinates simple.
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

// Removed ground.
const Picture noGround("icons/no_ground", Size, [](Brush& b) {
  // Two bands, each from 36 to 60, cut the middle out of all four sides, so that only the corners
  // remain.
  const Shape gaps = Box({36, 0, 24, 96}) | Box({0, 36, 96, 24});
  b.Fill(Box({12, 12, 72, 72}, 12).Rim(9) - gaps, Cream);
});

const Picture move("icons/move", Size, [](Brush& b) {
  Shape arrows = Stroke({{48, 22}, {48, 74}}, 8) | Stroke({{22, 48}, {74, 48}}, 8);
  for (int i = 0; i < 4; ++i) {
    // One arrowhead, turned by 0, 90, 180 and 270 degrees about the middle. The shafts cross at
    // the same point, so each head meets the end of one.
    arrows = arrows | Polygon({{34, 74}, {62, 74}, {48, 91}}, 3).Turned(90.f * static_cast<float>(i), Middle);
  }
  b.Fill(arrows, Cream);
});

const Picture sliders("icons/sliders", Size, [](Brush& b) {
  for (const Vec2 knob : {Vec2{62, 72}, Vec2{34, 48}, Vec2{56, 24}}) {
    // Cutting with 15 and then adding 10 leaves a gap of 5 pixels around the knob. In the other
    // order the cut would remove the knob too.
    b.Fill((Stroke({{16, knob.y}, {80, knob.y}}, 8) - Circle(knob, 15)) | Circle(knob, 10), Cream);
  }
});

const Picture turn("icons/turn", Size, [](Brush& b) {
  b.Fill(Arc(Middle, 28, 110, 400, 9) | Polygon({{46, 62}, {46, 90}, {24, 76}}, 3), Cream);
});

const Picture undo("icons/undo", Size, [](Brush& b) {
  // The half circle ends at (50, 63) and (50, 21), where the two strokes go on to the left.
  b.Fill(Arc({50, 42}, 21, -90, 90, 9) | Stroke({{50, 63}, {36, 63}}, 9) | Stroke({{50, 21}, {34, 21}}, 9), Cream);
  b.Fill(Polygon({{38, 82}, {38, 44}, {16, 63}}, 3), Cream);
});

// An empty sheet: start over.
const Picture sheet("icons/new_sheet", Size, [](Brush& b) {
  b.Fill(Polygon({{22, 13}, {22, 83}, {54, 83}, {74, 63}, {74, 13}}, 4).Rim(9), Cream);
  b.Fill(Polygon({{53, 83}, {53, 62}, {74, 62}}, 2), Cream);
  b.Fill(Stroke({{48, 25}, {48, 49}}, 8) | Stroke({{36, 37}, {60, 37}}, 8), Cream);
});

// An area with its handles.
const Picture area("icons/area", Size, [](Brush& b) {
  b.Fill(Box({22, 22, 52, 52}).Rim(6), Cream);
  for (const Vec2 corner : {Vec2{22, 22}, Vec2{74, 22}, Vec2{22, 74}, Vec2{74, 74}}) b.Fill(Circle(corner, 12), Cream);
});

// --- Marks on the cells that a thing occupies, in a level and on a map. White, to be tinted.

void DrawMark(Brush& b, const Shape& cell) {
  constexpr Color White{1, 1, 1};
  // The faint filling lets the thing below show through; the rim marks the cell's border.
  b.Fill(cell, White.WithAlpha(0.12f));
  b.Fill(cell.Rim(4), White);
}
const Picture cellMark("marks/cell", Size, [](Brush& b) { DrawMark(b, Box({3, 3, 90, 90}, 14)); });
const Picture mapCellMark("marks/map_cell", {96, 51},
                          [](Brush& b) { DrawMark(b, Polygon({{4, 25.5f}, {48, 49}, {92, 25.5f}, {48, 2}}, 3)); });

}  // namespace
}  // namespace pictures
