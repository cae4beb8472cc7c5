/*
 * Loads one level by its index in the loader's list, hands it to the tile view, and turns taps on
 * cells into strikes on their blocks. Construct has to run before Start, because ShowAsync uses
 * the view and the loader.
 */
#include "game/level_preview.h"

#include "app/content/tile_content_library.h"
#include "engine/assets/component_type.h"
#include "engine/streams/waits.h"

namespace game {

using board::DigDirection;
using engine::Vec2;
using engine::Vec2Int;

REGISTER_COMPONENT(LevelPreview);

void LevelPreview::Construct(board::TileWorldView& view, engine::Named<app::AreaLoader, "Tutorial"> levels) {
  _view = &view;
  _loader = &*levels;
  view.Signals().CellTapped.Subscribe(*this, [this](Vec2Int cell) { Dig(cell); });
}

engine::Task<> LevelPreview::ShowAsync() {
  const auto levels = co_await _loader->ListAreas();
  const auto area = co_await _loader->LoadArea(levels.at(static_cast<std::size_t>(_level)).Id, true);
  co_await area->GetConfig()->LoadAsync();
  _view->Signals().Load.Execute({area});
}

void LevelPreview::Dig(Vec2Int cell) {
  const auto isOpen = [&](Vec2Int side) { return _view->GetModelAt(Vec2(cell + side))->IsPastStanding.Value(); };
  // Digs away from an open side: if the neighbour at x - 1 is open, the direction is Right. That
  // side is asked first, so it wins if both are open.
  const DigDirection direction = isOpen({-1, 0})  ? DigDirection::Right
                                 : isOpen({1, 0}) ? DigDirection::Left
                                                  : DigDirection::Down;
  const auto block = _view->GetModelAt(Vec2(cell));
  if (!block->Strike.Execute({static_cast<int>(direction), 0.2f, 0.8f})) block->Act.Execute();
}

}  // namespace game
