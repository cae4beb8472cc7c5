// The one place that converts between the world and the cells of the grid.
//
//   GridCoords::ToCell({2.4f, 0.6f});        // (2, 1): a cell extends half a unit around its centre
//   GridCoords::CellToIndex(size, cell);     // its index in a list of all cells, row by row
//   GridCoords::ToIsoWorld(cell);            // where the map draws it
//
// Levels are flat, with one unit per cell. The map is seen from above at an angle: its cells are diamonds, one unit
// wide.
#pragma once

#include <array>
#include <limits>
#include <vector>

#include "foundation/cells/cell_coord.h"

namespace foundation {

class GridCoords {
 public:
  using Cell = engine::Vec2Int;  // column and row

  static constexpr Cell UnboundedSize{std::numeric_limits<int>::max(), std::numeric_limits<int>::max()};

  // --- Levels.
  static Cell ToCell(engine::Vec2 point);
  static engine::Vec3 ToWorld(Cell cell) { return engine::Vec2(cell); }

  // --- The map.
  static engine::Vec3 ToIsoWorld(Cell cell);
  static engine::Vec3 CellToIso(engine::Vec2 cell);
  static engine::Vec2 IsoToCellFloat(engine::Vec2 point);
  static Cell IsoToCell(engine::Vec2 point) { return ToCell(IsoToCellFloat(point)); }

  // --- Both. None of these checks that a cell lies inside the grid.
  static int CellToIndex(Cell size, Cell cell) { return cell.y * size.x + cell.x; }
  static Cell IndexToCell(Cell size, int index);
  static Cell ClampCell(Cell cell, Cell size = UnboundedSize);
  // Keeps a small distance from the outer border.
  static engine::Vec2 ClampPosition(engine::Vec2 point, Cell size = UnboundedSize);

  // Lower left, upper left, upper right, lower right.
  static std::array<engine::Vec2, 4> GetRectCorners(const engine::Rect& rect);
  static std::array<engine::Vec2, 4> GetIsoRectCorners(const engine::Rect& rect);

  // --- These append cells to a list, column by column, and skip those that it has already, of whatever kind.
  using Cells = std::vector<CellCoord>;

  // All cells that the rectangle overlaps by more than 0.01.
  static void PlaceOnGrid(CellKind kind, Cells& cells, engine::Vec2 offset, const engine::Rect& rect);
  static void PlaceOnGridAtPoint(CellKind kind, Cells& cells, engine::Vec2 offset, engine::Vec2 point);
  static void PlaceBoundsOnGrid(CellKind kind, Cells& cells, const engine::Rect& bounds);
  // All cells between two listed ones in the same row or column.
  static void FillStraightGaps(Cells& cells);
};

class GridSnap {
 public:
  // Rounds to the nearest of `divisions` steps per cell, halves to even; 0 counts as 1.
  static engine::Vec2 Snap(engine::Vec2Int divisions, engine::Vec2 point);
};

}  // namespace foundation
