// The game's own things, placed around the real character.
#pragma once

#include "board/object_state_registry.h"
#include "board/tile_edge_renderer.h"
#include "board/tile_world_signals.h"
#include "flow/turn_queue.h"
#include "gameplay/character_behaviours.h"
#include "gameplay/character_for_test.h"
#include "gameplay/mechanics/world_effect_player.h"
#include "ui/framework/keyed_handlers.h"
#include "ui/gestures/camera_rig.h"
#include "world/deeds/update_dispatcher.h"
#include "world/light/runtime_material_quad.h"
#include "world/message_hub.h"
#include "world/placing/entity_spawner.h"

namespace gameplay {

// Gives the container what placed things ask for when they are created. The constructor's body
// runs after the members at the end are built, so it can bind them by reference.
struct MechanicsTest : CharacterTest {
  MechanicsTest() {
    level.Size.Set({30, 20});
    container.Bind<world::MessageHub>().From(hub);
    container.Bind<flow::TurnQueue>().From(turns);
    container.Bind<ui::KeyedHandlerHost>().From(screen);
    container.Bind<board::TileWorldSignals>().From(level);
    container.Bind<board::LevelObjectStates>().From(states);
    container.Bind<world::FactoryHolder>().From(*factories);
    container.Bind<world::BehaviourResets>().From(resets);
    // A copy of the renderer in the real level view, so that it comes with its settings.
    container.Bind<board::TileEdgeRenderer>().From(engine::Instantiate(
        *engine::Assets::Find<engine::GameObject>("level_parts/view")->FindInChildren<board::TileEdgeRenderer>(true)));
    container.Bind<WorldEffectPlayer>();
    container.Bind<world::UpdateDispatcher>();
    container.Bind<board::ObjectCollectionTracker>();
    container.Bind<ui::CameraRig>();
    container.Bind<engine::Camera>().Named("World").From(engine::GameObject::Create("camera").Add<engine::Camera>());
    container.Bind<world::RuntimeMaterialQuad>().OnlyAs<world::LightRegistry>();
  }

  // The blocks make room for things.
  void Build(std::vector<std::string> rows) {
    CharacterTest::Build(std::move(rows));
    for (const auto& [cell, box] : blocks) {
      // Once a cell reports a change, its collider is switched off for good. `box` is captured as
      // a copy because the loop's own name ends with each round.
      BlockAt(cell.first, cell.second).Changed.Subscribe(*box, [box = box] { box->SetEnabled(false); });
    }
  }

  // Walks until the character is on the other side of `x`, so it ends slightly past it. It gives
  // up silently after 500 steps of 0.02 seconds, which is 10 seconds; tests have to check the
  // position if it matters.
  void WalkTo(float x) {
    const bool isRight = x > Place().x;
    Steer(isRight ? Direction::Right : Direction::Left);
    for (int i = 0; i < 500 && (Place().x < x) == isRight; ++i) Run(0.02f);
    Steer(Direction::None);
    Run(0.1f);
  }

  using CharacterTest::Place;
  // Places a thing from content/level_parts/objects/ and starts the level for it.
  template <class T>
  T& Place(const std::string& key, app::PlacedObjectRecord record, bool isActive = true) {
    auto& definition = *engine::Assets::Find<app::WorldObjectDefinition>("level_parts/objects/" + key);
    // The thing learns about the cells before it is activated. With `isActive` false it stays as
    // it is in the editor. A `T` that does not fit the definition throws std::bad_cast at the end.
    auto& entity = world::EntitySpawner(container).Create(definition, record, definition, nullptr);
    entity.OnBoardCells(cells);
    entity.WatchSupportCells(cells);
    if (isActive) entity.Activate();
    return dynamic_cast<T&>(entity);
  }

  static world::StateZone& ZoneOf(const world::WorldEntity& entity, int number = 0) {
    // Counts inactive zones too, and throws if there is no zone of that number.
    return *entity.GetObject().FindAllInChildren<world::StateZone>(true).at(static_cast<std::size_t>(number));
  }
  // Acts on the zone directly, wherever the character is. The result is false if the thing
  // refuses, such as a coin that is already taken.
  static bool Use(const world::WorldEntity& entity, int number = 0) { return ZoneOf(entity, number).Command.Execute(); }
  world::CellBlockModel& BlockAt(int x, int y) const {
    // Throws for a cell where the test has built no block.
    return *foundation::ZerrelExtensions::ForComponentGameObject<world::CellBlockModel>(*blocks.at({x, y}));
  }

  world::MessageHub hub;
  flow::TurnQueue turns;
  ui::KeyedHandlerHost screen;
  board::TileWorldSignals level;
  board::LevelObjectStates states;
  engine::Subject<engine::Unit> reset;
  // Takes the subject above twice, which therefore has to be declared first.
  world::BehaviourResets resets{reset, reset};
  std::unique_ptr<world::FactoryHolder> factories =
      MakeCharacterBehaviours(context, *engine::Assets::Single<MotionSettings>());
  // Looks up the nearest cell, so {4.85, 5.87} is cell {5, 6}. Cells without a block count as
  // cleared. The blocks are searched anew at each call, so ones that are added later are found.
  world::CellLookup cells = [this](engine::Vec2 place) {
    const auto found = blocks.find({engine::RoundToInt(place.x), engine::RoundToInt(place.y)});
    return found == blocks.end()
               ? world::CellBlockModel::Cleared()
               : foundation::ZerrelExtensions::ForComponentGameObject<world::CellBlockModel>(*found->second);
  };
};

}  // namespace gameplay
