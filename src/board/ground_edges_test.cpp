/*
 * Builds small maps of stone blocks, lets the component follow them and reads back which sprites
 * are enabled and where. The sorting order tells the two groups apart: edges to the air are at 120
 * or above, joints between blocks below. Blocks are then changed in the map, and the sprites must
 * follow without another call.
 */
#include "board/ground_edges.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include "engine/assets/assets.h"
#include "engine/objects/stage.h"

namespace board {
namespace {

using namespace engine;
using foundation::BlockKind;
using foundation::BlockPhase;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

TEST(GroundEdges, AreBetweenGroundAndAirAndFollowTheDigging) {
  Stage stage;
  auto& edges = GameObject::Create("edges").Add<GroundEdges>();
  CellStateMap cells;
  // The cell is given twice because drawing goes by the one inside the state, which must match the
  // key.
  const auto set = [&](Vec2Int cell, BlockPhase phase) {
    cells.Set(cell, {.Phase = phase, .Kind = BlockKind::Stone, .Cell = cell});
  };
  const auto shown = [&] {
    std::vector<std::string> places;
    for (const auto* edge : edges.GetObject().FindAllInChildren<SpriteRenderer>()) {
      const Vec3 place = edge->GetTransform().Position();
      if (edge->IsEnabled() && edge->SortingOrder() >= 120)  // the others cover the borders between blocks
        places.push_back(fmt::format("{},{}{}", place.x, place.y, edge->FlipX() ? " mirrored" : ""));
    }
    return places;
  };
  // Two blocks side by side, with air above the second; everything around them is ground.
  set({0, 0}, BlockPhase::Standing);
  set({1, 0}, BlockPhase::Standing);
  set({1, 1}, BlockPhase::Cleared);
  edges.Follow(cells, [](BlockKind) { return Assets::Find<app::GroundEdgeSet>("level_parts/blocks/rubble_edges"); });
  // The top of {1, 0}, half a cell up. {0, 0} has nothing, since the unknown cell above it counts
  // as ground.
  EXPECT_THAT(shown(), UnorderedElementsAre("1,0.5"));

  set({1, 0}, BlockPhase::Struck);
  EXPECT_THAT(shown(), UnorderedElementsAre("1,0.5")) << "it disappears with the block, behind the mask";
  set({1, 0}, BlockPhase::Cleared);
  // The right side of {0, 0}, which now faces air: 0 + 0.5.
  EXPECT_THAT(shown(), UnorderedElementsAre("0.5,0"));
  set({0, 0}, BlockPhase::Cleared);
  EXPECT_THAT(shown(), IsEmpty());

  set({0, 0}, BlockPhase::Standing);
  set({-1, 0}, BlockPhase::Cleared);
  // {-1, 0} is new to the map and replaces nothing, so the map is followed afresh.
  edges.Follow(cells, [](BlockKind) { return Assets::Find<app::GroundEdgeSet>("level_parts/blocks/rubble_edges"); });
  EXPECT_THAT(shown(), UnorderedElementsAre("0.5,0", "-0.5,0 mirrored"));
}

TEST(GroundEdges, JointsCoverTheBordersOfBlocksUntilOneDisappears) {
  Stage stage;
  auto& edges = GameObject::Create("edges").Add<GroundEdges>();
  CellStateMap cells;
  const auto countJoints = [&] {
    return std::ranges::count_if(edges.GetObject().FindAllInChildren<SpriteRenderer>(),
                                 [](const auto* edge) { return edge->IsEnabled() && edge->SortingOrder() < 120; });
  };
  for (int x = 0; x < 12; ++x)
    cells.Set({x, 0}, {.Phase = BlockPhase::Standing, .Kind = BlockKind::Stone, .Cell = {x, 0}});
  edges.Follow(cells, [](BlockKind) { return Assets::Find<app::GroundEdgeSet>("level_parts/blocks/rubble_edges"); });
  // No exact number, because some of the 11 borders are left bare.
  EXPECT_GT(countJoints(), 0);
  // Every border has one block with an even x, so clearing those leaves no two blocks side by
  // side.
  for (int x = 0; x < 12; x += 2)
    cells.Set({x, 0}, {.Phase = BlockPhase::Cleared, .Kind = BlockKind::Stone, .Cell = {x, 0}});
  EXPECT_EQ(countJoints(), 0);
}

}  // namespace
}  // namespace board
