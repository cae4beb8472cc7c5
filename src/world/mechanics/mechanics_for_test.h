// The game's own mechanisms among blocks of ground that can give way.
#pragma once

#include <fmt/format.h>

#include <map>

#include "engine/assets/assets.h"
#include "engine/assets/instantiate.h"
#include "world/bodies/bodies_for_test.h"
#include "world/hits/hit_receiver.h"
#include "world/placing/cell_block_model.h"
#include "world/world_mechanic.h"

namespace world {

// Lets tests place real mechanisms on simple blocks without loading a level. Blocks are added to a
// map by cell, and mechanisms look up their surroundings through a function that reads this map. A
// mechanism gets its hub first, then its definition and record, and the cells last. Add the blocks
// it is to find before placing it.
struct MechanicsTest : BodiesTest {
  using Blocks = std::map<std::pair<int, int>, std::shared_ptr<CellBlockModel>>;

  // Places an object of content/level_parts/objects/ as a level does.
  template <class T>
  T& Place(const std::string& key, app::PlacedObjectRecord record) {
    auto& definition = *engine::Assets::Find<app::WorldObjectDefinition>("level_parts/objects/" + key);
    return Place(engine::Instantiate(*definition.Prefab).Get<T>(), definition, std::move(record));
  }
  template <class T>
  T& Place(T& mechanic, app::WorldObjectDefinition& definition, app::PlacedObjectRecord record) {
    mechanic.Construct(hub);
    mechanic.Initialize(definition, std::move(record), definition, nullptr);
    mechanic.OnBoardCells(cells);
    mechanic.WatchSupportCells(cells);
    return mechanic;
  }

  CellBlockModel& AddBlock(engine::Vec2Int cell, foundation::BlockKind kind = foundation::BlockKind::Earth) {
    auto& object =
        Make(fmt::format(R"({{"name": "block", "position": [{}, {}], "BoxCollider": {{}}}})", cell.x, cell.y));
    const auto block = ModelOf<CellBlockModel>(object);
    block->State.Set({.Phase = foundation::BlockPhase::Standing, .Kind = kind, .Cell = cell});
    // Stands in for whatever clears blocks in a level: either stream marks the block as cleared at
    // once and takes its collider out of play. The state is copied first, so its kind and cell are
    // kept.
    engine::Merge(block->Act.AsUnit(), block->Changed).Subscribe(object, [&object, &model = *block] {
      auto state = model.State.Value();
      state.Phase = foundation::BlockPhase::Cleared;
      model.State.Set(state);
      object.SetActive(false);
    });
    // The map shares ownership, which keeps the returned reference valid until the entry is
    // replaced by another block in the same cell.
    return *(blocks[{cell.x, cell.y}] = block);
  }
  static bool Stands(const CellBlockModel& block) { return !block.IsPastStanding.Value(); }

  MessageHub hub;
  Blocks blocks;
  CellLookup cells = [this](engine::Vec2 place) {
    // Cells are centred on whole numbers, so 1.4 belongs to cell 1. A place without a block counts
    // as cleared instead of giving null.
    const auto found = blocks.find({engine::RoundToInt(place.x), engine::RoundToInt(place.y)});
    return found == blocks.end() ? CellBlockModel::Cleared() : found->second;
  };
};

}  // namespace world
