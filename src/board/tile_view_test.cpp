/*
 * Runs a tile of the real board prefab against a loaded map. The tests publish events to the
 * tile's model, advance the stage by small steps, and compare sprites, sounds and occupants with
 * the theme of the map. The step lengths are chosen to fall before or after certain moments of the
 * animations in TileView, so they have to change along with those.
 */
#include "board/tile_view.h"

#include <gmock/gmock.h>

#include "engine/assets/assets.h"
#include "engine/assets/instantiate.h"
#include "engine/objects/stage.h"
#include "foundation/cells/grid_coords.h"

namespace board {
namespace {

using namespace engine;
using foundation::CellState;
using foundation::GridCoords;
using testing::ElementsAre;

struct TileViewTest : testing::Test {
  TileViewTest() {
    const Task<> load = map.LoadAsync();
    // Loading goes on while the stage steps; the limit of 100 keeps a load that never ends from
    // hanging the test.
    for (int i = 0; i < 100 && !load.IsDone(); ++i) stage.Step();
    auto& board = Instantiate(*Assets::Find<GameObject>("map_parts/view"));
    tile = board.FindInChildren<TileView>(true)->GetObject();
    board.FindInChildren<app::AudioService>()->Events.PlayId.Subscribe(
        owner, [this](app::SoundId sound) { sounds.push_back(sound); });
    model = foundation::ZerrelExtensions::FromSingle<TileModel>(*tile);
    // Has to be set before the first event, because the ground variants are picked by position.
    model->CellPosition.Set({3, 4});
    sprites = tile->Child(0).FindAll<SpriteRenderer>();  // two variants, the base and the overlay
  }
  // The map belongs to the catalogue and not to the fixture, so what the constructor loaded is
  // cleared here.
  ~TileViewTest() override { map.Clear(); }

  void Publish(CellState state, bool isAnimated = true) { model->TileEvents.Publish({map, state, isAnimated}); }
  world::WorldEntity& AddThing(Vec2 place) {
    auto& thing = GameObject::Create("thing").Add<BoardThing>();
    thing.Initialize(definition, {.Position = place, .FlipX = true}, definition, nullptr);
    model->Occupants.Add(thing);
    return thing;
  }

  struct BoardThing final : world::WorldEntity {
    void OnInitialized() override { BindOrientation(); }
    Vec3 ToWorldPosition(Vec2 position) const override { return GridCoords::CellToIso(position); }
  };

  Stage stage;
  Owner owner;
  app::ContentLoader& map = *app::MapCatalog::FirstItem();
  app::WorldObjectDefinition definition;
  Ref<GameObject> tile;
  std::shared_ptr<TileModel> model;
  std::vector<SpriteRenderer*> sprites;
  std::vector<app::SoundId> sounds;
};

TEST_F(TileViewTest, IsSortedBetweenItsNeighbours) {
  EXPECT_EQ(tile->GetTransform().Position(), GridCoords::ToIsoWorld({3, 4}));
  std::vector<int> orders;
  for (const auto* sprite : sprites) orders.push_back(sprite->SortingOrder());
  // The order of the cell itself is -700: variants 200 below it, the base 100 below, the overlay
  // 150 above.
  EXPECT_THAT(orders, ElementsAre(-900, -900, -800, -550));
}

TEST_F(TileViewTest, ChangesItsGroundWhileItCannotBeSeen) {
  const app::MapTheme& theme = *map.GetTheme();
  Publish(CellState::Marked, false);
  EXPECT_EQ(sprites[2]->GetSprite(), theme.Tiles.Near.Base);
  EXPECT_EQ(sprites[0]->GetSprite(), theme.Tiles.Near.FirstVariants[3]);
  EXPECT_FALSE(sprites[3]->GetSprite());

  Publish(CellState::Blocked);
  // The event alone must not change the picture; the old one has to fade out first.
  EXPECT_EQ(sprites[2]->GetSprite(), theme.Tiles.Near.Base);
  // 0.12 s into a fade of 0.2 s: more than half transparent, but before the change of pictures.
  stage.Steps(12, 0.01f);
  EXPECT_LT(sprites[2]->Alpha(), 0.5f);
  // 0.52 s in total, past the end of the animation at 0.35 s.
  stage.Steps(40, 0.01f);
  EXPECT_EQ(sprites[2]->GetSprite(), theme.Tiles.Open.Base);
  EXPECT_EQ(sprites[3]->GetSprite(), theme.Overlays.Blocked);
  EXPECT_EQ(sprites[0]->Alpha(), 1);
  EXPECT_EQ(sprites[0]->GetTransform().LocalPosition(), Vec3());
  // A single sound, since the change to Marked was not animated.
  EXPECT_THAT(sounds, ElementsAre(app::SoundId::TileBlocked));

  Publish(CellState::Hidden, false);
  EXPECT_FALSE(tile->IsActive());
}

TEST_F(TileViewTest, IsCompleteAfterATapDuringAChange) {
  Publish(CellState::Marked, false);
  Publish(CellState::Open);
  // The tap comes at 0.1 s, before the pictures would have changed at 0.2 s.
  stage.Step(0.1f);
  model->Pokes.Execute();
  stage.Steps(20, 0.05f);
  EXPECT_EQ(sprites[2]->GetSprite(), map.GetTheme()->Tiles.Open.Base);
  EXPECT_EQ(sprites[2]->Alpha(), 1);
  EXPECT_EQ(sprites[2]->GetTransform().LocalScale(), Vec2(1, 1));
  EXPECT_EQ(sprites[2]->GetTransform().LocalPosition(), Vec3());
  // Poking an open cell adds no sound.
  EXPECT_THAT(sounds, ElementsAre(app::SoundId::TileOpened));
}

TEST_F(TileViewTest, ShowsTheObjectOnceTheCellIsOpen) {
  // Set before the thing is made, which asks for FlipX; the mirrored scale of -1 below depends on
  // it.
  definition.AllowFlipX = true;
  auto& thing = AddThing({3.3f, 4.2f});
  EXPECT_EQ(thing.GetTransform().Parent(), &tile->GetTransform());
  EXPECT_LT(Distance(thing.GetTransform().Position(), GridCoords::CellToIso({3.3f, 4.2f})), 0.0001f);
  // The cell is still Hidden, which is below Open.
  EXPECT_FALSE(thing.GetObject().IsActiveSelf());

  Publish(CellState::Open);
  stage.Step(0.1f);
  EXPECT_TRUE(thing.GetObject().IsActive());
  // Already active but still tiny, because growing starts only at 0.3 s.
  EXPECT_LT(std::abs(thing.GetTransform().LocalScale().x), 0.01f);
  stage.Steps(20, 0.05f);
  EXPECT_EQ(thing.GetTransform().LocalScale(), Vec2(-1, 1));

  Publish(CellState::Near);
  stage.Steps(20, 0.05f);
  EXPECT_FALSE(thing.GetObject().IsActive());
  // A poke restores the scale of the objects, but must not show those of a closed cell.
  model->Pokes.Execute();
  stage.Steps(20, 0.05f);
  EXPECT_FALSE(thing.GetObject().IsActive());

  thing.Despawn();
  stage.Step();
  // The tile takes a despawned object off the list by itself.
  EXPECT_EQ(model->Occupants.Count(), 0);
}

}  // namespace
}  // namespace board
