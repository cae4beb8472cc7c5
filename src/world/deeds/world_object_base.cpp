/*
 * Turns the use of the object's StateZone into a behaviour that lets the character leave. Activate
 * enables the zone, its command calls Vanish, and Vanish queues the behaviour for an exit with or
 * without a door, which may first have to wait for others with the same tags.
 */
#include "world/deeds/world_object_base.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/base/log.h"
#include "world/deeds/update_dispatcher.h"
#include "world/placing/cell_block_model.h"

namespace world {

REGISTER_COMPONENT(WorldObjectBase);

void WorldObjectBase::Awake() {
  Get<StateZone>().Command.Subscribe(*this, [this] { Vanish(); });
}

void WorldObjectBase::OnBoardCells(const CellLookup& cells) { cells(Position.Value())->NotifyChanged(); }

void WorldObjectBase::Despawn() {
  Get<StateZone>().Enabled.Set(false);
  WorldEntity::Despawn();
}

void WorldObjectBase::Vanish() {
  engine::Log::Message("{}: the character leaves", Name());
  // Comes first, so that the exit cannot be used again while the behaviour waits or runs.
  Get<StateZone>().Enabled.Set(false);
  auto* const door = Find<engine::Animator>();
  if (!door) {
    _dispatcher->Run(FlagParams());
    return;
  }
  const auto sprites = GetObject().FindAllInChildren<engine::SpriteRenderer>();
  const auto doorway = std::ranges::find(sprites, engine::SpriteMode::Tiled, &engine::SpriteRenderer::Mode);
  _dispatcher->Run(TriggerSequenceParams{.Animator = door, .Sprite = doorway == sprites.end() ? nullptr : *doorway});
}

}  // namespace world
