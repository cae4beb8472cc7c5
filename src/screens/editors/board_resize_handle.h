// Two buttons at one side of a level that add and remove a row of cells there.
#pragma once

#include "board/tile_world_signals.h"
#include "engine/base/enum_names.h"
#include "engine/ui/controls.h"
#include "screens/editors/object_choice_model.h"
#include "ui/gestures/world_anchored_element.h"

namespace ui {

enum class BoardSide { Top, Right, Bottom, Left };
constexpr auto NamesOf(BoardSide) {
  return std::to_array<engine::EnumName<BoardSide>>(
      {{BoardSide::Top, "top"}, {BoardSide::Right, "right"}, {BoardSide::Bottom, "bottom"}, {BoardSide::Left, "left"}});
}

class BoardResizeHandle final : public WorldAnchoredElement {
 public:
  static auto Fields() {
    using engine::Field;
    using B = BoardResizeHandle;
    return engine::FieldList(Field("side", &B::_side, engine::SavedAs<engine::ByName>), Field("grow", &B::_growButton),
                             Field("shrink", &B::_shrinkButton));
  }

  // Top and Right pass their change as the second delta of the resize, Bottom and Left as the
  // first. A button is disabled while the request would not grant its change in full.
  void Construct(AreaEditorModel& editor, board::TileWorldSignals& level, CameraRig& cameras);
  void LateUpdate() override;

 private:
  // Gives the middle of the side, one cell outside the level, in cell coordinates. For 10 by 6
  // cells, Top is at 4.5, 6 and Left at -1, 2.5.
  engine::Vec3 PlaceBeside(engine::Vec2Int size) const;

  BoardSide _side = BoardSide::Top;
  engine::Ref<engine::Button> _growButton, _shrinkButton;
};

}  // namespace ui
