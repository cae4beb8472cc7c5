/*
 * Awake collects the zone, an animator if there is one, and the first tiled sprite below the
 * object. A command of the zone leads to Vanish, which disables the zone and then hands the
 * dispatcher a sequence chosen by whether there is a door.
 */
#include "world/world_object_base.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "world/update_dispatcher.h"

namespace world {

REGISTER_COMPONENT(WorldObjectBase);

void WorldObjectBase::Awake() {
  _zone = &Get<StateZone>();
  _zone->Command.Subscribe(*this, [this] { Vanish(); });
  _door = Find<engine::Animator>();
  const auto sprites = GetObject().FindAllInChildren<engine::SpriteRenderer>();
  const auto tiled = std::ranges::find(sprites, engine::SpriteMode::Tiled, &engine::SpriteRenderer::Mode);
  if (tiled != sprites.end()) _doorway = *tiled;
}

void WorldObjectBase::Despawn() {
  _zone->Enabled.Set(false);
  WorldEntity::Despawn();
}

void WorldObjectBase::Vanish() {
  _zone->Enabled.Set(false);
  if (_door) {
    _dispatcher->Run(TriggerSequenceParams{.Animator = *_door, .Sprite = _doorway});
  } else {
    _dispatcher->Run(FlagParams());
  }
}

}  // namespace world
