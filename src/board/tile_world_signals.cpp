/*
 * Tells which cells belong to the level, and cuts rectangles down to the level and its border.
 */
#include "board/tile_world_signals.h"

namespace board {

bool TileWorldSignals::IsInside(engine::Vec2Int cell) const {
  const engine::Vec2Int size = Size.Value();
  return cell.x >= 0 && cell.y >= 0 && cell.x < size.x && cell.y < size.y;
}

engine::Rect TileWorldSignals::Bound(const engine::Rect& area) const {
  // Cells are centred on whole numbers: for size (3, 2) the limits are -1.5 to 3.5 and -1.5 to
  // 2.5.
  const engine::Vec2 end = engine::Vec2(Size.Value()) + engine::Vec2{0.5f, 0.5f};
  const auto low = [](float from, float end) { return engine::Clamp(from, -1.5f, end); };
  const engine::Vec2 from{low(area.x, end.x), low(area.y, end.y)};
  // Never below from, so the size cannot become negative.
  const engine::Vec2 to{engine::Clamp(area.High().x, from.x, end.x), engine::Clamp(area.High().y, from.y, end.y)};
  return engine::Rect::FromCorners(from, to);
}

}  // namespace board
