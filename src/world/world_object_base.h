// The way out of a level: used once, it takes the character with it.
#pragma once

#include "engine/animation/animator.h"
#include "engine/graphics/sprite_renderer.h"
#include "world/state_zone.h"
#include "world/world_entity.h"

namespace world {

class UpdateDispatcher;

class WorldObjectBase final : public WorldEntity {
 public:
  void Construct(UpdateDispatcher* dispatcher) { _dispatcher = dispatcher; }  // editors have none

  void Awake() override;
  void Activate() override { _zone->Enabled.Set(true); }
  void Despawn() override;

 private:
  void OnInitialized() override { BindOrientation(); }
  void Vanish();

  UpdateDispatcher* _dispatcher = nullptr;
  StateZone* _zone = nullptr;
  engine::Animator* _door = nullptr;  // an exit may have none
  engine::Ref<engine::SpriteRenderer> _doorway;
};

}  // namespace world
