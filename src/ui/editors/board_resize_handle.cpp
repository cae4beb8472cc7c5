/*
 * Places two buttons beside one side of the board that add or remove a row or column there.
 * Construct binds them to the editor's resize command and ties the handle's position to the
 * board's size through PlaceBeside. LateUpdate then keeps the handle in the free part of the
 * screen, or hides its buttons.
 */
#include "ui/editors/board_resize_handle.h"

#include <cmath>

#include "engine/assets/component_type.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(BoardResizeHandle);

void BoardResizeHandle::Construct(AreaEditorModel& editor, board::TileWorldSignals& level, CameraRig& cameras) {
  const bool isUpright = _side == BoardSide::Top || _side == BoardSide::Bottom;
  const bool isFar = _side == BoardSide::Top || _side == BoardSide::Right;
  const Vec2Int row = isUpright ? Vec2Int{0, 1} : Vec2Int{1, 0};
  const auto change = [&](Button& button, Vec2Int delta) {
    // The first part changes the left or bottom side, the second the right or top. Growing at the
    // top sends {0, 0} and {0, 1}; shrinking at the left sends {-1, 0} and {0, 0}.
    const std::pair first(isFar ? Vec2Int() : delta, isFar ? delta : Vec2Int());
    button.Bind(*this, editor.ResizeCommand, first);
  };
  change(*_growButton, row);
  change(*_shrinkButton, row * -1);
  Bind(level.Size.Select([this](Vec2Int size) { return PlaceBeside(size); }), cameras);
}

// Beside the part of its side that is in view. When there is none, it would lie over cells that one wants to paint.
void BoardResizeHandle::LateUpdate() {
  constexpr Vec2 Low{76, 210}, High{76, 190};  // what other controls leave free
  constexpr Vec2 Spare{15, 45};                // between the cells and the buttons
  auto& rect = Get<RectTransform>();
  const Vec2 half = rect.Parent()->FullSize() / 2, place = rect.Position();
  // For a parent of 800 by 600, x stays within -324 to 324 and y within -90 to 110.
  const Vec2 inside{Clamp(place.x, Low.x - half.x, half.x - High.x), Clamp(place.y, Low.y - half.y, half.y - High.y)};
  const bool isUpright = _side == BoardSide::Top || _side == BoardSide::Bottom;
  // Only the shift away from the side counts. A handle at the top may slide along its row by any
  // distance, but is hidden once it is pushed more than 45 up or down.
  const bool isSeen = isUpright ? std::abs(inside.y - place.y) <= Spare.y : std::abs(inside.x - place.x) <= Spare.x;
  for (const auto& button : {_growButton, _shrinkButton}) button->GetObject().SetActive(isSeen);
  if (!Same(place, inside)) rect.SetPosition(inside);
}

Vec3 BoardResizeHandle::PlaceBeside(Vec2Int size) const {
  // Cells have their centers at whole numbers: 5 columns reach from -0.5 to 4.5, with the middle
  // at 2. The handle lies 1 beyond the edge, here at -1.5 or 5.5.
  const Vec2 middle = Vec2(size) / 2 - Vec2{0.5f, 0.5f};
  switch (_side) {
    case BoardSide::Top:
      return {middle.x, static_cast<float>(size.y) + 0.5f, 0};
    case BoardSide::Right:
      return {static_cast<float>(size.x) + 0.5f, middle.y, 0};
    case BoardSide::Bottom:
      return {middle.x, -1.5f, 0};
    default:
      return {-1.5f, middle.y, 0};
  }
}

}  // namespace ui
