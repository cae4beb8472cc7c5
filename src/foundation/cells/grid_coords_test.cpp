/*
 * Pins down the rounding, the map projection and the order in which cells are listed. Many inputs
 * lie on or close to a cell border, where a small change to the offsets in the conversions would
 * show first. Lists are compared in order, so the tests also fix where new cells are appended.
 * Exact float comparisons are used for the map, except in the round trip, where rounding to a cell
 * absorbs small errors.
 */
#include "foundation/cells/grid_coords.h"

#include <gmock/gmock.h>

#include <unordered_set>

namespace foundation {

// Compares all three values, and prints them on failure.
struct ExactCell : CellCoord {
  // Takes the kind as a number to keep the lists below short: 1 is Anchor, 2 Covered and 3 Solid.
  ExactCell(int kind, int x, int y) : CellCoord(static_cast<CellKind>(kind), x, y) {}
  friend bool operator==(const CellCoord& a, const ExactCell& b) { return Same(a, static_cast<const CellCoord&>(b)); }
};
// GoogleTest finds this through the namespace of CellCoord, so it has to stay outside the unnamed
// one below.
void PrintTo(const CellCoord& cell, std::ostream* out) { *out << ToText(cell); }

namespace {

using engine::Vec2;
using engine::Vec2Int;
using engine::Vec3;
using testing::ElementsAre;
using testing::IsEmpty;
using Cells = GridCoords::Cells;

constexpr auto Covered = CellKind::Covered;

TEST(CellCoord, ComparesOnlyThePosition) {
  // Halves go to the even number, so 2.5 becomes 2 and 3.5 becomes 4: the same cell as the first.
  const CellCoord free(Vec2Int{2, 4}), solid(CellKind::Solid, Vec2{2.5f, 3.5f});
  EXPECT_EQ(free, solid);
  EXPECT_THAT((std::unordered_set<CellCoord>{free, solid}), testing::SizeIs(1));
  EXPECT_FLOAT_EQ(CellCoord::Distance(free, free + Vec2Int{3, -4}), 5);
}

TEST(GridCoords, FindsTheCellOfAPoint) {
  EXPECT_EQ(GridCoords::ToCell({0.5f, 1.5f}), (Vec2Int{0, 2}));
  EXPECT_EQ(GridCoords::ToCell({-0.5f, -1.5f}), (Vec2Int{0, -2}));
  EXPECT_EQ(GridCoords::ToCell({2.5f, 2.49f}), (Vec2Int{2, 2}));
}

TEST(GridCoords, DrawsTheMapAsDiamonds) {
  EXPECT_EQ(GridCoords::CellToIso({1, 0}), (Vec3{0.5f, 0.26527777f, 0}));
  EXPECT_EQ(GridCoords::ToIsoWorld({1, 1}), (Vec3{0, 0.53055555f, 0}));
  for (int x = -60; x <= 60; x += 7) {
    for (int y = -60; y <= 60; y += 11) {
      EXPECT_EQ(GridCoords::IsoToCell(GridCoords::ToIsoWorld({x, y}).XY()), (Vec2Int{x, y}));
    }
  }
  // The corners keep the order of the flat rectangle, which on the map reads bottom, left, top,
  // right.
  EXPECT_THAT(GridCoords::GetIsoRectCorners({0, 0, 1, 1}),
              ElementsAre(Vec2{0, 0}, Vec2{-0.5f, 0.26527777f}, Vec2{0, 0.53055555f}, Vec2{0.5f, 0.26527777f}));
}

TEST(GridCoords, CountsCellsRowByRow) {
  EXPECT_EQ(GridCoords::CellToIndex({10, 5}, {3, 2}), 23);
  EXPECT_EQ(GridCoords::IndexToCell({10, 5}, 23), (Vec2Int{3, 2}));
  // Without a width there is no division, and the whole index becomes the column.
  EXPECT_EQ(GridCoords::IndexToCell({0, 5}, 7), (Vec2Int{7, 0}));
}

TEST(GridCoords, KeepsCellsAndPointsInside) {
  EXPECT_EQ(GridCoords::ClampCell({-3, 12}, {10, 10}), (Vec2Int{0, 9}));
  EXPECT_EQ(GridCoords::ClampCell({-3, 12}), (Vec2Int{0, 12}));
  // In an empty grid the upper limit is -1, so the result is no valid cell and callers have to
  // check the size.
  EXPECT_EQ(GridCoords::ClampCell({5, -5}, {0, 0}), (Vec2Int{-1, 0}));
  EXPECT_EQ(GridCoords::ClampPosition({-1, 9.5f}, {10, 10}), (Vec2{-0.4f, 9.4f}));
  EXPECT_EQ(GridCoords::ClampPosition({-1, 9.5f}), (Vec2{-0.4f, 9.5f}));
}

TEST(GridCoords, ListsWhatARectangleCovers) {
  const auto cover = [](float from, float to) {
    Cells cells;
    // The rectangle has no height, yet it covers row 0, since the rows run from floor(0.51) to
    // ceil(0.49).
    GridCoords::PlaceOnGrid(Covered, cells, {}, {from, 0, to - from, 0});
    return cells;
  };
  EXPECT_THAT(cover(0, 1), ElementsAre(ExactCell(2, 0, 0), ExactCell(2, 1, 0)));
  EXPECT_THAT(cover(0, 0.5f), ElementsAre(ExactCell(2, 0, 0)));
  EXPECT_THAT(cover(0.5f, 1), ElementsAre(ExactCell(2, 1, 0)));
  // A negative width gives a range from 1 to 0, which is empty.
  EXPECT_THAT(cover(1, -1), IsEmpty());

  // Cell (3, 2) is inside the bounds too, but stays first and is not added again.
  Cells cells{{CellKind::Solid, 3, 2}};
  GridCoords::PlaceBoundsOnGrid(Covered, cells, {2, 1, 1, 1});
  EXPECT_THAT(cells, ElementsAre(ExactCell(3, 3, 2), ExactCell(2, 2, 1), ExactCell(2, 2, 2), ExactCell(2, 3, 1)));
}

TEST(GridCoords, ListsTheCellsAroundAPointOnce) {
  Cells cells;
  GridCoords::PlaceOnGridAtPoint(Covered, cells, {0, 0}, {0, 0});
  EXPECT_THAT(cells, ElementsAre(ExactCell(2, 0, 0)));
  // The square reaches from 0.35 to 0.55 and so into cell 1; the second pass finds both cells
  // listed.
  for (int i = 0; i < 2; ++i) GridCoords::PlaceOnGridAtPoint(Covered, cells, {0, 0}, {0.45f, 0});
  EXPECT_THAT(cells, ElementsAre(ExactCell(2, 0, 0), ExactCell(2, 1, 0)));
}

TEST(GridCoords, ClosesStraightGaps) {
  Cells column{{Covered, 0, 0}, {Covered, 0, 3}};
  GridCoords::FillStraightGaps(column);
  EXPECT_THAT(column, ElementsAre(ExactCell(2, 0, 0), ExactCell(2, 0, 3), ExactCell(2, 0, 1), ExactCell(2, 0, 2)));

  Cells diagonal{{Covered, 0, 0}, {Covered, 2, 2}};
  GridCoords::FillStraightGaps(diagonal);
  EXPECT_THAT(diagonal, testing::SizeIs(2));

  // The cells between go from left to right, whichever end is listed first.
  Cells row{{CellKind::Anchor, 4, 1}, {CellKind::Solid, 1, 1}};
  GridCoords::FillStraightGaps(row);
  EXPECT_THAT(row, ElementsAre(ExactCell(1, 4, 1), ExactCell(3, 1, 1), ExactCell(1, 2, 1), ExactCell(1, 3, 1)));
}

TEST(GridSnap, SnapsToFractionsOfACell) {
  // Half steps: 0.74 / 0.5 is 1.48, which rounds to 1 step. The 0 stands for whole cells, and 1.5
  // goes to the even 2.
  EXPECT_EQ(GridSnap::Snap({2, 0}, {0.74f, 1.5f}), (Vec2{0.5f, 2}));
  EXPECT_EQ(GridSnap::Snap({2, 4}, {0.76f, 0.8f}), (Vec2{1, 0.75f}));
}

}  // namespace
}  // namespace foundation
