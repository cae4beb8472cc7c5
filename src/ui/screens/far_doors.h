// Doors that the player has not reached yet glimmer in the dark of the map: they say where it is worth to dig.
//
//   {"name": "far doors", "FarDoors": {"pattern": "#glimmer"}, "children": [{"name": "glimmer", ...}]}
#pragma once

#include "board/board_signals.h"

namespace ui {

class FarDoors final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("pattern", &FarDoors::_pattern)); }

  void Construct(board::BoardSignals& board);

 private:
  void Show(const board::BoardSignals& board);
  void Light(const board::TileModel& tile);

  engine::Ref<engine::GameObject> _pattern;  // with sprites
  std::vector<engine::Ref<engine::GameObject>> _lights;
};

}  // namespace ui
