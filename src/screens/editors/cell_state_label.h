// A small text on a cell of a level that names its ground, for level authors. Must be on a canvas in the world.
#pragma once

#include <string>

#include "app/pools/pooled_object.h"
#include "board/ground_edges.h"
#include "engine/ui/graphic.h"

namespace ui {

class CellStateLabel final : public app::PooledObject {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("text", &CellStateLabel::_text)); }

  // Follows the cell, and disappears with its block. To be called once each time the label is spawned.
  void Bind(engine::Vec2Int cell, const board::CellStateMap& cells);

  static std::string FormatState(const foundation::CellBlockState& state);

 private:
  engine::Ref<engine::Label> _text;
};

}  // namespace ui
