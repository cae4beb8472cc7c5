/*
 * Converts between flat cells, the diamonds of the map and list indices, and lists the cells under
 * rectangles. All functions are static and keep no state; the listing ones work on the caller's
 * vector. Rectangles and points all pass through PlaceCorners, and cells are appended through
 * AddOnce, which keeps the list free of new duplicates.
 */
#include "foundation/cells/grid_coords.h"

#include <algorithm>

namespace foundation {

using engine::Rect;
using engine::Vec2;
using engine::Vec2Int;
using engine::Vec3;

namespace {

constexpr float IsoHeight = 0.53055555f;  // of a map cell, which is 1 wide

// Cells compare by position only, so a cell that is listed already keeps its kind and its place.
void AddOnce(GridCoords::Cells& cells, const CellCoord& cell) {
  if (std::ranges::find(cells, cell) == cells.end()) cells.push_back(cell);
}

// The range is half-open. From 0 to 0.5 it runs from floor(0.51) = 0 to ceil(0.99) = 1, which is
// cell 0 alone; cell 1 is only touched.
void PlaceCorners(CellKind kind, GridCoords::Cells& cells, Vec2 low, Vec2 high) {
  const Vec2Int first{engine::FloorToInt(low.x + 0.51f), engine::FloorToInt(low.y + 0.51f)};
  const Vec2Int end{engine::CeilToInt(high.x + 0.49f), engine::CeilToInt(high.y + 0.49f)};
  for (int x = first.x; x < end.x; ++x) {
    for (int y = first.y; y < end.y; ++y) AddOnce(cells, {kind, x, y});
  }
}

float SnapTo(int divisions, float value) {
  const float step = divisions != 0 ? 1 / static_cast<float>(divisions) : 1;
  return engine::Round(value / step) * step;
}

}  // namespace

Vec2Int GridCoords::ToCell(Vec2 point) { return {engine::RoundToInt(point.x), engine::RoundToInt(point.y)}; }

Vec3 GridCoords::ToIsoWorld(Vec2Int cell) {
  return {static_cast<float>(cell.x - cell.y) * 0.5f, static_cast<float>(cell.x + cell.y) * 0.5f * IsoHeight, 0};
}

Vec3 GridCoords::CellToIso(Vec2 cell) { return {(cell.x - cell.y) * 0.5f, (cell.x + cell.y) * 0.5f * IsoHeight, 0}; }

// Solves CellToIso for the cell: y / IsoHeight is half the sum of column and row, and x is half
// their difference, so subtracting leaves the row.
Vec2 GridCoords::IsoToCellFloat(Vec2 point) {
  const float row = point.y / IsoHeight - point.x;
  return {point.x + point.x + row, row};
}

Vec2Int GridCoords::IndexToCell(Vec2Int size, int index) {
  const int row = size.x != 0 ? index / size.x : 0;
  return {index - size.x * row, row};
}

Vec2Int GridCoords::ClampCell(Vec2Int cell, Vec2Int size) {
  return {engine::Clamp(cell.x, 0, size.x - 1), engine::Clamp(cell.y, 0, size.y - 1)};
}

// With 10 columns the last cell ends at 9.5 and the limit is 9.4, as far inside as -0.4 is from
// -0.5.
Vec2 GridCoords::ClampPosition(Vec2 point, Vec2Int size) {
  const Vec2 end(size);
  return {engine::Clamp(point.x, -0.4f, end.x - 0.6f), engine::Clamp(point.y, -0.4f, end.y - 0.6f)};
}

std::array<Vec2, 4> GridCoords::GetRectCorners(const Rect& rect) {
  const Vec2 high = rect.High();
  return {Vec2{rect.x, rect.y}, Vec2{rect.x, high.y}, high, Vec2{high.x, rect.y}};
}

std::array<Vec2, 4> GridCoords::GetIsoRectCorners(const Rect& rect) {
  auto corners = GetRectCorners(rect);
  for (Vec2& corner : corners) corner = CellToIso(corner).XY();
  return corners;
}

void GridCoords::PlaceOnGrid(CellKind kind, Cells& cells, Vec2 offset, const Rect& rect) {
  PlaceCorners(kind, cells, offset + rect.Low(), offset + rect.High());
}

void GridCoords::PlaceOnGridAtPoint(CellKind kind, Cells& cells, Vec2 offset, Vec2 point) {
  // The small square lets a point near a border take both cells: 0.45 reaches to 0.55, past the
  // border at 0.5.
  PlaceOnGrid(kind, cells, offset, {point.x - 0.1f, point.y - 0.1f, 0.2f, 0.2f});
}

void GridCoords::PlaceBoundsOnGrid(CellKind kind, Cells& cells, const Rect& bounds) {
  PlaceCorners(kind, cells, bounds.Low(), bounds.High());
}

void GridCoords::FillStraightGaps(Cells& cells) {
  // The count is taken before anything is appended, so only the original cells are paired.
  const std::size_t count = cells.size();
  for (std::size_t i = 0; i < count; ++i) {
    for (std::size_t j = i + 1; j < count; ++j) {
      // These are copies because AddOnce may reallocate the vector. The filled cells take the kind
      // of the one listed first.
      const CellCoord a = cells[i], b = cells[j];
      if (a.X == b.X) {
        for (int y = std::min(a.Y, b.Y) + 1; y < std::max(a.Y, b.Y); ++y) AddOnce(cells, {a.Kind, a.X, y});
      }
      if (a.Y == b.Y) {
        for (int x = std::min(a.X, b.X) + 1; x < std::max(a.X, b.X); ++x) AddOnce(cells, {a.Kind, x, a.Y});
      }
    }
  }
}

Vec2 GridSnap::Snap(Vec2Int divisions, Vec2 point) {
  return {SnapTo(divisions.x, point.x), SnapTo(divisions.y, point.y)};
}

}  // namespace foundation
