// A small text on a cell of a level that says what its ground is; for whoever builds levels. It stands on a canvas in
// the world.
#pragma once

#include <string>

#include "app/pools/pooled_object.h"
#include "board/ground_edges.h"
#include "engine/ui/graphic.h"

namespace ui {

class CellStateLabel final : public app::PooledObject {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("text", &CellStateLabel::_text)); }

  // Follows the cell, and goes with its block. Once for each time that the label is spawned.
  void Bind(engine::Vec2Int cell, const board::CellStateMap& cells);

  static std::string FormatState(const foundation::CellBlockState& state);

 private:
  engine::Ref<engine::Label> _text;
};

}  // namespace ui
