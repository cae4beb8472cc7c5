/*
 * Fills a scene's container with what a level needs, after the base installer has added its own
 * bindings. The tile view, its signals, the edge renderer and the motion settings are bound as
 * instances that are at hand already. The other bindings name a type, or a function whose
 * parameters are what it depends on.
 */
#include "game/level_installer.h"

#include "board/tile_world_view.h"
#include "engine/assets/assets.h"
#include "flow/scenes/scene_load_state.h"
#include "flow/turn_queue.h"
#include "gameplay/character_behaviours.h"
#include "gameplay/mechanics/world_effect_player.h"
#include "ui/framework/keyed_handlers.h"
#include "world/light/runtime_material_quad.h"
#include "world/message_hub.h"

namespace game {

using namespace engine;

void LevelInstaller::Install(Container& container) {
  SceneInstallerBase::Install(container);
  auto& view = Get<board::TileWorldView>();
  container.Bind<board::TileWorldView>().From(view);
  container.Bind<board::TileWorldSignals>().From(view.Signals());
  // Needs a TileEdgeRenderer among the children of this object, since the result is dereferenced
  // at once.
  container.Bind<board::TileEdgeRenderer>().From(*GetObject().FindInChildren<board::TileEdgeRenderer>());

  container.Bind<world::MessageHub>();
  container.Bind<flow::TurnQueue>();
  container.Bind<ui::KeyedHandlerHost>();
  container.Bind<gameplay::WorldEffectPlayer>();
  // Bound under LightRegistry alone, so users ask for that type and not for the quad.
  container.Bind<world::RuntimeMaterialQuad>().OnlyAs<world::LightRegistry>();
  container.Bind<gameplay::CharacterContext>();
  container.Bind<gameplay::MotionSettings>().From(*Assets::Single<gameplay::MotionSettings>());
  container.Bind<world::FactoryHolder>().From(
      [](gameplay::CharacterContext& character, gameplay::MotionSettings& settings) {
        return gameplay::MakeCharacterBehaviours(character, settings);
      });
  container.Bind<world::UpdateDispatcher>();
  // Takes both sources of a reset: the start of the scene and the level's own Reset.
  container.Bind<world::BehaviourResets>().From([](flow::SceneLoadState& scene, board::LevelObjectStates& level) {
    return std::make_unique<world::BehaviourResets>(scene.Started(), level.Reset);
  });
  container.Bind<board::LevelObjectStates>();
  container.Bind<board::ObjectCollectionTracker>();
}

}  // namespace game
