#include "screens/editors/board_resize_handle.h"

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
    const std::pair first(isFar ? Vec2Int() : delta, isFar ? delta : Vec2Int());
    button.Bind(*this, editor.ResizeCommand, first);
  };
  change(*_growButton, row);
  change(*_shrinkButton, row * -1);
  level.Size.Subscribe(*this, [this, row](Vec2Int size) {
    const auto can = [size](Vec2Int delta) { return board::AreaResizeRequest(size, delta, {}).FirstDelta == delta; };
    _growButton->SetInteractable(can(row));
    _shrinkButton->SetInteractable(can(row * -1));
  });
  Bind(level.Size.Select([this](Vec2Int size) { return PlaceBeside(size); }), cameras);
}

// Stays next to the visible part of its side. If there is none, the buttons are hidden: they would cover cells to
// paint.
void BoardResizeHandle::LateUpdate() {
  const bool isUpright = _side == BoardSide::Top || _side == BoardSide::Bottom;
  // The room taken by other controls. The left and right buttons are one above the other.
  const Vec2 low = isUpright ? Vec2{76, 210} : Vec2{42, 210}, high = isUpright ? Vec2{76, 135} : Vec2{42, 170};
  constexpr float Spare = 15;  // this much of a cell may be covered
  auto& rect = Get<RectTransform>();
  const Vec2 half = rect.Parent()->FullSize() / 2, place = rect.Position();
  const Vec2 inside{Clamp(place.x, low.x - half.x, half.x - high.x), Clamp(place.y, low.y - half.y, half.y - high.y)};
  const bool isSeen = std::abs(isUpright ? inside.y - place.y : inside.x - place.x) <= Spare;
  for (const auto& button : {_growButton, _shrinkButton}) button->GetObject().SetActive(isSeen);
  if (isSeen && !Same(place, inside)) rect.SetPosition(inside);
}

Vec3 BoardResizeHandle::PlaceBeside(Vec2Int size) const {
  const Vec2 middle = Vec2(size) / 2 - Vec2{0.5f, 0.5f};
  switch (_side) {
    case BoardSide::Top:
      return {middle.x, static_cast<float>(size.y), 0};
    case BoardSide::Right:
      return {static_cast<float>(size.x), middle.y, 0};
    case BoardSide::Bottom:
      return {middle.x, -1, 0};
    default:
      return {-1, middle.y, 0};
  }
}

}  // namespace ui
