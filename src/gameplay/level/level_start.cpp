/*
 * Starts a level in two stages, each set off by a signal of the view. Load takes the character out
 * of the physics and notes in _isAgain whether the same area is shown again. Built then runs
 * Begin, which readies the objects, places the character and finally reports the screen as ready.
 * Begin uses what Load has stored, so Load has to come first.
 */
#include "gameplay/level/level_start.h"

#include "engine/physics/rigidbody.h"
#include "flow/screen_signals.h"
#include "gameplay/mechanics/effect_trigger.h"
#include "world/placing/cell_block_model.h"

namespace gameplay {

using engine::Vec2;
using engine::Vec2Int;

namespace {
void SetTouchable(CharacterContext& context, bool isTouchable) {
  if (const auto character = context.CharacterTransform.Value()) {
    auto& body = character->Get<engine::Rigidbody>();
    body.SetSimulated(isTouchable);
    body.SetVelocity({});  // it may have been running when the last attempt ended
  }
}
}  // namespace

LevelStart::LevelStart(flow::AreaScreenSignals& screen, board::TileWorldView& view, CharacterContext& character,
                       LevelResultHolder& results)
    : _screen(screen), _view(view), _character(character) {
  view.Signals().Load.Subscribe(*this, [this, &results](const board::LevelLoad& load) {
    // Compared before SetArea replaces the held area; afterwards every load would look like a
    // retry.
    _isAgain = results.Area.Value() == load.Area;
    results.SetArea(load.Area);
    SetTouchable(_character, false);
  });
  view.Signals().Built.Subscribe(*this, [this] { Begin(); });
}

void LevelStart::Begin() {
  const world::CellLookup cells = [this](Vec2 position) { return _view.GetModelAt(position); };
  ForEachObject([&](world::WorldEntity& object) { object.OnBoardCells(cells); });
  // Only now: OnBoardCells clears the cells where objects stand, which must not remove the objects themselves.
  ForEachObject([&](world::WorldEntity& object) { object.WatchSupportCells(cells); });

  // The first EffectTrigger in the list serves as the entry; further ones get neither Play nor
  // Close.
  EffectTrigger* entry = nullptr;
  ForEachObject([&](world::WorldEntity& object) {
    if (!entry) entry = dynamic_cast<EffectTrigger*>(&object);
  });
  _character.PlaceCommand.Execute(entry ? entry->WorldPosition().Value().XY() : FindFreePlace());
  // After the placing, so that physics does not act on the character at its old position.
  SetTouchable(_character, true);
  ForEachObject([](world::WorldEntity& object) { object.Activate(); });
  if (_isAgain) _character.ClearAction();
  if (entry) _isAgain ? entry->Close() : entry->Play();
  _screen.IsReady.Set(true);
}

void LevelStart::ForEachObject(const std::function<void(world::WorldEntity&)>& act) const {
  const auto objects = _view.Signals().Objects.Values();  // a copy: some may be destroyed in the meantime
  for (const auto& object : objects) {
    if (object) act(*object);
  }
}

// Searches column by column from (0, 0). Without a free cell it returns the middle, such as (2, 1)
// for 4 by 2 cells.
Vec2 LevelStart::FindFreePlace() const {
  const Vec2Int size = _view.Signals().Size.Value();
  for (int x = 0; x < size.x; ++x) {
    for (int y = 0; y < size.y; ++y) {
      const Vec2 place(Vec2Int{x, y});
      if (_view.GetModelAt(place)->IsPastStanding.Value()) return place;
    }
  }
  return Vec2(size) / 2;
}

}  // namespace gameplay
