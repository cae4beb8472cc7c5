// The real character on a small piece of ground, played step by step.
#pragma once

#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "engine/assets/assets.h"
#include "engine/context/inject.h"
#include "engine/objects/stage.h"
#include "engine/physics/collider.h"
#include "engine/streams/timer.h"
#include "gameplay/character_context.h"
#include "gameplay/motion_settings.h"
#include "world/placing/cell_block_model.h"

namespace gameplay {

// Builds a small level from text, puts the character into it and lets a test steer, gesture and
// advance time. Call Build first: the character is null until then, and Place and Body rely on it.
struct CharacterTest : testing::Test {
  CharacterTest() {
    engine::Layers::SetNames({"default", "character", "fallen"});
    container.Bind<foundation::ReactiveStateModel>().From(controls);
    container.Bind<CharacterContext>().From(context);
    container.Bind<MotionSettings>().From(*engine::Assets::Single<MotionSettings>());
  }

  void TearDown() override { stage.Quit(); }  // destroys the objects before their dependencies

  // Rows of letters, the top one first and the lowest at height 0: # stone, . earth, @ the character's place.
  void Build(std::vector<std::string> rows) {
    engine::Vec2 start;
    for (std::size_t row = 0; row < rows.size(); ++row) {
      for (std::size_t x = 0; x < rows[row].size(); ++x) {
        // Rows count from the top and cells from the bottom: of three rows, row 0 lies at height 2
        // and row 2 at height 0.
        const engine::Vec2Int cell{static_cast<int>(x), static_cast<int>(rows.size() - 1 - row)};
        const char sign = rows[row][x];
        if (sign == '@') start = engine::Vec2(cell);
        if (sign == '#') AddBlock(cell, foundation::BlockKind::Stone);
        if (sign == '.') AddBlock(cell, foundation::BlockKind::Earth);
      }
    }
    character =
        &engine::MakeObject(*engine::Assets::Find<engine::GameObject>("character/character"), nullptr, container);
    Run(0.1f);
    context.PlaceCommand.Execute(start);
  }

  void AddBlock(engine::Vec2Int cell, foundation::BlockKind kind) {
    auto& object = engine::GameObject::Create("block");
    object.GetTransform().SetPosition(engine::Vec2(cell));
    auto& box = object.Add<engine::BoxCollider>();
    const auto block = foundation::ZerrelExtensions::FromSingle<world::CellBlockModel>(object);
    block->State.Set({.Phase = foundation::BlockPhase::Standing, .Kind = kind, .Cell = cell});
    // Holds the timers of a strike; both handlers share it, so that Finish can cancel what Strike
    // began.
    const auto work = std::make_shared<engine::Scope>(box);
    // The block is busy for the first duration and loses its collider after another three quarters
    // of the total. With 0.2 and 0.4 seconds, it is free again at 0.2 and gone at 0.5.
    block->Strike.Subscribe(box, [&box, work, block = block.get()](const world::StrikeArguments& strike) {
      block->IsBusy.Set(true);
      engine::Timer(strike.FirstDuration).Subscribe(*work, [block] { block->IsBusy.Set(false); });
      engine::Timer(strike.FirstDuration + 0.75f * strike.TotalDuration).Subscribe(*work, [&box] {
        box.SetEnabled(false);
      });
    });
    // Digging that ends early leaves the block standing, because the timer that would switch its
    // collider off is cancelled.
    block->Finish.Subscribe(box, [work, block = block.get()] {
      work->Clear();
      block->IsBusy.Set(false);
    });
    blocks[{cell.x, cell.y}] = &box;
  }
  // A block that was dug away stays in the map with its collider off. A cell that never had a
  // block makes the lookup throw.
  bool IsThere(int x, int y) const { return blocks.at({x, y})->IsEnabled(); }

  void Run(float seconds) {
    // Rounded to whole steps, so less than half a step runs nothing.
    stage.Steps(engine::RoundToInt(seconds / engine::Stage::FixedStep), engine::Stage::FixedStep);
  }
  void Steer(Direction direction) { controls.Direction.Set(direction); }
  template <class Command>
  void Gesture() {
    // A new object each time, since a command that has been carried out does not count as pending
    // again.
    controls.Command.Set(std::make_shared<Command>());
  }

  engine::Vec2 Place() const { return character->GetTransform().Position().XY(); }
  MotionKind Kind() const { return context.Kind.Value(); }
  CharacterBody& Body() const { return *context.Body.Value(); }

  engine::Owner listener;
  foundation::ReactiveStateModel controls;
  CharacterContext context{controls};  // outlives the character
  engine::Stage stage;
  engine::Container container;
  engine::GameObject* character = nullptr;
  std::map<std::pair<int, int>, engine::BoxCollider*> blocks;
};

}  // namespace gameplay
