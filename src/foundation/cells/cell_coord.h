// A cell of the grid and how it is occupied. Objects list the cells that they occupy.
#pragma once

#include <cmath>
#include <string>

#include "engine/base/vec.h"
#include "engine/data/fields.h"

namespace foundation {

// How an object occupies a cell.
enum class CellKind : int {
  None = 0,
  Anchor = 1,   // it stands here
  Covered = 2,  // it extends to here
  Solid = 3,    // it blocks the cell
};

struct CellCoord {
  CellKind Kind = CellKind::None;
  int X = 0;
  int Y = 0;

  constexpr CellCoord() = default;
  constexpr CellCoord(CellKind kind, int x, int y) : Kind(kind), X(x), Y(y) {}
  constexpr CellCoord(CellKind kind, engine::Vec2Int cell) : CellCoord(kind, cell.x, cell.y) {}
  // The cell whose centre is nearest, halves to even.
  CellCoord(CellKind kind, engine::Vec2 point)
      : CellCoord(kind, engine::RoundToInt(point.x), engine::RoundToInt(point.y)) {}
  constexpr explicit CellCoord(engine::Vec2Int cell) : CellCoord(CellKind::None, cell) {}

  static auto Fields() {
    return engine::FieldList(engine::Field("kind", &CellCoord::Kind), engine::Field("x", &CellCoord::X),
                             engine::Field("y", &CellCoord::Y));
  }

  static float Distance(const CellCoord& a, const CellCoord& b) { return (a.ToVector2() - b.ToVector2()).Length(); }
  constexpr engine::Vec2 ToVector2() const { return engine::Vec2(ToVector2Int()); }
  constexpr engine::Vec2Int ToVector2Int() const { return {X, Y}; }

  constexpr CellCoord operator+(engine::Vec2Int offset) const { return {Kind, X + offset.x, Y + offset.y}; }
  // The same cell, whatever occupies it.
  constexpr bool operator==(const CellCoord& other) const { return X == other.X && Y == other.Y; }
  // For stored values: compares everything.
  friend constexpr bool Same(const CellCoord& a, const CellCoord& b) { return a == b && a.Kind == b.Kind; }
};
std::string ToText(const CellCoord& cell);

}  // namespace foundation

template <>
struct std::hash<foundation::CellCoord> {
  std::size_t operator()(const foundation::CellCoord& cell) const {
    return std::hash<engine::Vec2Int>()(cell.ToVector2Int());
  }
};
