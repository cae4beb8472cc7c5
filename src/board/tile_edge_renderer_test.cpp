/*
 * Checks the rock drawing on small maps written as text. Fill turns the rows into cell states, a
 * layer builds from them, and Edges and Shown read back the sprites found below the renderer. The
 * expected pictures, rotations and areas depend on the sprites of the prefab that is copied here.
 */
#include "board/tile_edge_renderer.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include "engine/assets/assets.h"
#include "engine/assets/instantiate.h"
#include "engine/objects/stage.h"
#include "engine/streams/property.h"

namespace board {
namespace {

using namespace engine;
using foundation::BlockKind;
using testing::IsEmpty;
using testing::SizeIs;
using testing::UnorderedElementsAre;

struct TileEdgeRendererTest : testing::Test {
  // Rows from top to bottom: # is rock.
  static void Fill(CellStateMap& cells, const std::vector<std::string>& rows, Vec2Int corner = {}) {
    // Cleared first, so that a test can fill the map again without cells of the previous one
    // remaining.
    cells.Clear();
    for (int y = 0; y < std::ssize(rows); ++y) {
      // y grows upwards while the text runs downwards: of three rows, y = 0 reads rows[2].
      const std::string& row = rows[rows.size() - 1 - static_cast<std::size_t>(y)];
      for (int x = 0; x < std::ssize(row); ++x) {
        // A space becomes a cell of earth, not a gap in the map.
        const BlockKind kind = row[static_cast<std::size_t>(x)] == '#' ? BlockKind::Bedrock : BlockKind::Earth;
        const Vec2Int cell = corner + Vec2Int{x, y};
        cells.Set(cell, {.Kind = kind, .Cell = cell});
      }
    }
  }
  // Decorations are found here too, among the edges.
  std::vector<SpriteRenderer*> Shown() const { return renderer.GetObject().FindAllInChildren<SpriteRenderer>(); }
  // "0,1 side -90"
  std::vector<std::string> Edges() const {
    std::vector<std::string> edges;
    for (const auto* edge : Shown()) {
      const Vec3 place = edge->GetTransform().Position();
      const std::string picture = edge->GetSprite()->Name();
      // Keeps what follows the last slash; without a slash, npos + 1 is 0 and the whole name
      // stays.
      edges.push_back(fmt::format("{},{} {} {}", place.x, place.y, picture.substr(picture.find_last_of('/') + 1),
                                  edge->GetTransform().Rotation()));
    }
    return edges;
  }

  Stage stage;
  TileEdgeRenderer& renderer =
      Instantiate(*Assets::Find<GameObject>("level_parts/view")->FindInChildren<TileEdgeRenderer>(true));
  // Declared after the renderer, so it is destroyed first and can still give its edges back.
  std::unique_ptr<TileEdgeLayer> layer = renderer.AddLayer({});
  CellStateMap cells;
};

TEST_F(TileEdgeRendererTest, RockSurroundedByRockIsDark) {
  // No four rock cells form a 2 by 2 square here; the next map is just such a square.
  Fill(cells, {" #  ", "   #", "####"});
  layer->Build({.Cells = cells});
  EXPECT_THAT(Edges(), IsEmpty()) << "too thin for any corner";

  Fill(cells, {"##", "##"});
  layer->Build({.Cells = cells});
  EXPECT_THAT(Edges(), UnorderedElementsAre("0,0 corner -180", "1,0 corner -90", "0,1 corner -270", "1,1 corner 0"));

  // Only (0, 0) and (4, 3) are not rock: (1, 1) lacks its lower left neighbour and (3, 2) its
  // upper right one, hence the same picture turned by 180 degrees.
  Fill(cells, {"#### ", "#####", "#####", " ####"});
  layer->Build({.Cells = cells});
  EXPECT_THAT(Edges(), testing::IsSupersetOf({"1,1 three_corners 0", "3,2 three_corners -180"}));
}
TEST_F(TileEdgeRendererTest, RockContinuesBeyondTheLevel) {
  Fill(cells, {"#####", "#   #", "#   #", "#####"}, {-1, -1});
  layer->Build({.Cells = cells, .Size = Vec2Int{3, 2}});
  // The ring of 5 by 4 cells without the level of 3 by 2 leaves 20 - 6 = 14.
  EXPECT_THAT(Shown(), SizeIs(14));
  for (const auto* edge : Shown()) {
    const Vec2 place = edge->GetTransform().Position().XY();
    const Rect area = edge->Bounds();
    if (place.y == 0) {  // beside the level
      // The centres are at x = -4.5 and 6.5, so a width of 8 covers -8.5 to -0.5 and 2.5 to 10.5.
      EXPECT_EQ(std::abs(place.x - 1), 5.5f);
      EXPECT_NEAR(area.width, 8, 0.05f);
      EXPECT_NEAR(area.height, 1, 1e-4);
    } else if (place.x == 1) {  // above and below
      EXPECT_NEAR(area.width, 1, 1e-4);
      EXPECT_NEAR(area.height, 8, 0.05f);
    }
  }

  layer->Build({.Cells = cells, .Size = Vec2Int{3, 2}, .Surroundings = 20});
  // Rock that ended at -8.5 now has to reach 20 cells further, to -28.5, which is just beyond -28.
  for (const Vec2 point : {Vec2{-28, 0}, Vec2{30, 0}, Vec2{1, -28}, Vec2{1, 29}, Vec2{-28, -28}, Vec2{30, 29}}) {
    EXPECT_TRUE(std::ranges::any_of(Shown(), [&](const auto* rock) { return rock->Bounds().Contains(point); }))
        << point.x << " " << point.y;
  }
}

TEST_F(TileEdgeRendererTest, SpritesAreReusedAndDestroyedWithTheirLayer) {
  Fill(cells, {"###", "###", "###"});
  layer->Build({.Cells = cells});
  const int count = renderer.GetTransform().ChildCount();
  layer->Build({.Cells = cells});
  // The second build has to take the edges that the first one gave back.
  EXPECT_EQ(renderer.GetTransform().ChildCount(), count);

  layer->SetColor({1, 0, 0, 0.5f});
  for (const auto* edge : Shown()) EXPECT_EQ(edge->GetColor(), Color(1, 0, 0, 0.5f));
  layer.reset();
  EXPECT_THAT(Shown(), IsEmpty());
  renderer.GetObject().Destroy();
}

TEST_F(TileEdgeRendererTest, DecorationsPointAwayFromTheRock) {
  app::EdgeDecorationSet look;
  auto& prefab = GameObject::Create("root");
  prefab.Add<SpriteRenderer>();
  using app::EdgeSide;
  for (const auto side : {EdgeSide::Left, EdgeSide::Right, EdgeSide::Below, EdgeSide::Above}) {
    look.Decorations.push_back({side, prefab});
  }
  renderer.SetDecorations(look, engine::Return<Vec3>({}));
  Fill(cells, {"#######", "#######", "##   ##", "##   ##", "##   ##", "#######", "#######"});
  int count = 0;
  for (int i = 0; i < 20; ++i) {
    layer->Build({.Cells = cells, .Size = Vec2Int{7, 7}, .WithDecorations = true});
    for (const auto* part : Shown()) {
      if (part->Name() != "root") continue;
      ++count;
      const Vec2 down = part->GetTransform().DirectionToWorld({0, -1});
      const Vec2 toMiddle = Vec2{3, 3} - part->GetTransform().Position().XY();
      // A part at (1, 3) whose own down is (1, 0) gives 2; turned the other way it would give -2.
      EXPECT_GT(Dot(down, toMiddle), 1.9f);
    }
  }
  // More than one decoration for each build on average, so the check above cannot pass for lack of
  // parts.
  EXPECT_GT(count, 20);
  layer->Clear();
  stage.Step();
  EXPECT_THAT(Shown(), IsEmpty());
}

}  // namespace
}  // namespace board
