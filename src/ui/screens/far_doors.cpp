/*
 * Puts a light on each tile that holds a StatBoardObject, whenever the board is built. Show()
 * clears the lights of the last board and picks the tiles; Light() copies the pattern, fades it in
 * and removes it once its cell is no longer hidden.
 */
#include "ui/screens/far_doors.h"

#include "engine/assets/component_type.h"
#include "engine/assets/instantiate.h"
#include "engine/graphics/sprite_renderer.h"
#include "engine/tween/fade.h"
#include "foundation/cells/grid_coords.h"

namespace ui {

using namespace engine;
using foundation::CellState;

REGISTER_COMPONENT(FarDoors);

void FarDoors::Construct(board::BoardSignals& board) {
  _pattern->SetActive(false);
  board.Built.Subscribe(*this, [this, &board] { Show(board); });
}

void FarDoors::Show(const board::BoardSignals& board) {
  for (const auto& light : std::exchange(_lights, {})) {
    // A light may be gone already, destroyed when its cell was revealed.
    if (light) light->Destroy();
  }
  for (const auto& tile : board.Tiles.Values()) {
    const bool hasDoor = std::ranges::any_of(tile->Occupants.Values(), [](const auto& thing) {
      return dynamic_cast<const board::StatBoardObject*>(thing.Get()) != nullptr;
    });
    if (hasDoor) Light(*tile);
  }
}

void FarDoors::Light(const board::TileModel& tile) {
  constexpr float Patience = 1.5f;  // what the player has reached comes to light meanwhile
  GameObject& light = Instantiate(*_pattern, &GetTransform());
  light.GetTransform().SetPosition(foundation::GridCoords::ToIsoWorld(tile.CellPosition.Value()));
  light.SetActive(true);
  _lights.emplace_back(light);
  for (auto* const sprite : light.FindAllInChildren<SpriteRenderer>()) {
    // Each sprite fades back to the alpha it has in the pattern, so that is read before it is set
    // to 0.
    const float alpha = sprite->Alpha();
    sprite->SetAlpha(0);
    FadeTo(*sprite, alpha, 1).SetDelay(Patience);
  }
  // Bound to the light itself, because the callback holds a reference to it and Show() may destroy
  // it earlier.
  tile.CellState.Where([](CellState state) { return state != CellState::Hidden; })
      .Take(1)
      .Subscribe(light.GetTransform(), [&light] { light.Destroy(); });
}

}  // namespace ui
