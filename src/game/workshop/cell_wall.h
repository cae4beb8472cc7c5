// Walls and ground, built from rows of letters: one a cell, the top row first.
//
//   "CellWall": {"rows": ["####",
//                         "#  #",
//                         "#..#"]}
//
// # is stone, . earth, o ore, a space nothing. The object stands at the lower left corner. Blocks look as in the
// levels; everything solid has a collider.
#pragma once

#include <string>
#include <vector>

#include "board/ground_edges.h"

namespace game {

class CellWall final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("rows", &CellWall::_rows)); }

  void Awake() override;

 private:
  void AddBlock(engine::Vec2Int cell, char letter);
  void AddPicture(const app::TileContentSet::Sprites& variants, engine::Vec2Int cell, engine::Vec2 place);
  void AddColliders(int y);
  char At(int x, int y) const { return _rows[_rows.size() - 1 - static_cast<std::size_t>(y)][x]; }

  std::vector<std::string> _rows;
  board::CellStateMap _cells;
};

}  // namespace game
