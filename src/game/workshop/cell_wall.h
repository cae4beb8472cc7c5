// Walls and ground, built from rows of letters: one a cell, the top row first.
//
//   "CellWall": {"rows": ["####",
//                         "#  #",
//                         "#mm#"]}
//
// # is stone, . earth, o ore, a space nothing; m is stone with moss where it lies open. The object stands at the lower
// left corner. Neighbours get different pictures, borders to the air an edge, and everything solid a collider.
#pragma once

#include <string>
#include <vector>

#include "engine/data/fields.h"
#include "engine/objects/component.h"

namespace game {

class CellWall final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("rows", &CellWall::_rows)); }

  void Awake() override;

 private:
  char At(int x, int y) const;  // y from the bottom; outside the map as at its border
  bool IsSolid(int x, int y) const { return At(x, y) != ' '; }
  void AddBlock(int x, int y);
  void AddEdges(int x, int y);
  void AddPicture(const std::string& name, engine::Vec2 place, int order, bool isMirrored = false);
  void AddColliders(int y);

  std::vector<std::string> _rows;
};

}  // namespace game
