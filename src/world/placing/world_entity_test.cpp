/*
 * Tests WorldEntity, mostly through Make, which creates an object, reads its fields from JSON and
 * initializes it with a record. The fixture's one definition serves as both definition and look.
 * Its permissions are applied once, in Initialize, so a test sets them before it calls Make. Lift
 * adds parameters, CellsOf turns occupied cells into text, and stage.Steps lets frames pass where
 * a destruction is awaited.
 */
#include "world/placing/world_entity.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "engine/assets/component_type.h"
#include "engine/assets/object_file.h"
#include "engine/data/json.h"
#include "engine/graphics/sprite_renderer.h"
#include "engine/objects/stage.h"
#include "world/placing/cell_block_model.h"
#include "world/placing/entity_part.h"
#include "world/placing/upright_object.h"

namespace world {
namespace {

using namespace engine;
using app::PlacedObjectRecord;
using foundation::BlockPhase;
using foundation::CellCoord;
using foundation::FloatParamDefinition;
using foundation::ParamFormat;
using foundation::TextParamDefinition;
using foundation::TileOrientation;
using testing::ElementsAre;
using testing::IsEmpty;

// A lift with a speed, which some declare twice.
struct Lift final : WorldEntity {
  void OnInitialized() override {
    // Declaring a name twice is accepted here; speed then points at the last one. The pointer
    // stays valid because the entity holds its definitions by unique_ptr.
    for (int i = 0; i < speeds; ++i) {
      speed = &AddParamDefinition<FloatParamDefinition>("speed", ParamFormat::FloatToInvariant(1.5f), {});
    }
    AddParamDefinition<foundation::BoolParamDefinition>("preview", "False", {}).IsPersistent = false;
  }
  int speeds = 1;
  FloatParamDefinition* speed = nullptr;
};
REGISTER_COMPONENT(Lift);

struct WorldEntityTest : testing::Test {
  template <class T = WorldEntity>
  T& Make(PlacedObjectRecord record, const char* fields = "{}") {
    T& entity = GameObject::Create("thing").Add<T>();
    // The fields come before Initialize, which already needs the footprints for the first cells.
    FromJson(fields, entity);
    entity.Initialize(definition, std::move(record), definition, &level.GetTransform());
    return entity;
  }
  // "2,5:1": column, row, and how it occupies the cell.
  static std::vector<std::string> CellsOf(const WorldEntity& entity) {
    std::vector<std::string> cells;
    for (const CellCoord& c : entity.OccupiedCells().Value()) {
      // The last number is the cell's kind: 1 for the anchor, 3 for solid cells of a footprint, 2
      // for the cells of an upright object above its anchor.
      cells.push_back(fmt::format("{},{}:{}", c.X, c.Y, static_cast<int>(c.Kind)));
    }
    return cells;
  }

  Stage stage;
  GameObject& level = GameObject::Create("level");
  UprightDefinition definition;
};

TEST_F(WorldEntityTest, AppliesItsRecordAsFarAsItsDefinitionAllows) {
  const PlacedObjectRecord record{
      .Id = "a", .VariantIndex = 2, .Position = {2, 3}, .FlipX = true, .FlipY = true, .Angle = 30, .RotationSteps = 1};
  // Each call makes a new entity, since permissions only take effect when a record is read.
  const auto orientationOf = [&] { return Make(record).Orientation.Value(); };
  EXPECT_TRUE(Same(orientationOf(), TileOrientation{.Variant = 2}));
  // FlipY and the angle of 30 remain forbidden and stay out. The record names no scale, so
  // allowing it must change nothing.
  definition.AllowFlipX = definition.AllowRotationSteps = definition.AllowScale = true;
  EXPECT_TRUE(Same(orientationOf(), TileOrientation{.FlipX = true, .QuarterTurns = 1, .Variant = 2}));

  auto& entity = Make(record);
  EXPECT_EQ(entity.GetTransform().Position(), Vec3(2, 3, -0.005f));
  entity.Position.Set({4, 1});
  EXPECT_EQ(entity.GetTransform().Position(), Vec3(4, 1, -0.005f));
  EXPECT_THROW(entity.Initialize(definition, record, definition, nullptr), InvalidOperationError);
}

TEST_F(WorldEntityTest, IsSavedInItsCurrentState) {
  definition.Key = "lift";
  definition.AllowRotationSteps = definition.AllowScale = true;
  // No definition declares "old", so it is gone from the saved text below; "preview" is missing
  // there too, as it is not persistent.
  auto& lift = Make<Lift>({.Id = "a", .Position = {1, 1}, .Scale = 2, .RotationSteps = 3, .Params = {{"old", "1"}}});
  lift.speed->Value.Set(4);
  const PlacedObjectRecord saved = lift.ToRecord({10, 0});
  EXPECT_EQ(ToJson(saved), R"({"v":1,"i":"a","ii":"lift","si":0,"c":{"x":11.0,"y":1.0},"fx":false,"fy":false,"rot":0,)"
                           R"("s":2.0,"r":3,"p":{"speed":"4"}})");
  EXPECT_EQ(Make<Lift>(saved).speed->Value.Value(), 4);
}

TEST_F(WorldEntityTest, ParametersWithoutASavedTextHaveDefaultValues) {
  EXPECT_EQ(Make<Lift>({}).speed->Value.Value(), 1.5f);
  EXPECT_EQ(Make<Lift>(FromJson<PlacedObjectRecord>(R"({"p":{"speed":null}})")).speed->Value.Value(), 1.5f);

  auto& lift = Make<Lift>({});
  EXPECT_EQ(lift.FindParamDefinition("speed"), lift.speed);
  EXPECT_TRUE(lift.TrySetParamSpec("speed", {.Kind = foundation::EditorKind::FloatRange}));
  EXPECT_EQ(lift.speed->Spec->Kind, foundation::EditorKind::FloatRange);
  EXPECT_THROW(lift.FindParamDefinition("weight"), KeyMissingError);

  // A plain WorldEntity declares no parameters, so the same kind of question gives null or false
  // here, not the exception above.
  auto& stone = Make({});
  EXPECT_EQ(stone.FindParamDefinition("speed"), nullptr);
  EXPECT_FALSE(stone.TrySetParamSpec("speed", {}));
  EXPECT_THAT(stone.ToRecord().Params, IsEmpty());
}

TEST_F(WorldEntityTest, CanCreateItsOwnPicture) {
  auto& bare = Make({.Position = {2, 1}});
  EXPECT_FALSE(bare.View());

  auto& picture = GameObject::Create("picture");
  // Away from the centre, so that the test notices if the copy keeps the prefab's position.
  picture.GetTransform().SetPosition(Vec2{9, 9});
  // Set after the entity was made: CreateViewAsync looks the prefab up in the shared definition
  // when it is called.
  definition.Prefab = picture;
  const Task<bool> made = bare.CreateViewAsync();
  EXPECT_TRUE(made.IsDone());
  EXPECT_EQ(bare.View()->GetTransform().Position(), bare.GetTransform().Position());
}

TEST_F(WorldEntityTest, RejectsTwoParametersWithTheSameName) {
  auto& lift = GameObject::Create("lift").Add<Lift>();
  // Initialize accepts the second "speed"; only saving, which would need one key for both, throws.
  lift.speeds = 2;
  lift.Initialize(definition, {}, definition, nullptr);
  EXPECT_THROW(lift.ToRecord(), InvalidOperationError);
}

TEST_F(WorldEntityTest, OccupiesTheCellsBelowItsOutline) {
  definition.AllowRotationSteps = true;
  struct Case {
    const char* points;
    int turns;
    std::vector<std::string> cells;
  };
  // The objects stand at (5, 5). An empty outline leaves the anchor alone. A line from 0 covers
  // the anchor, which then counts as solid; a line from 1 does not, so 5,5:1 is added. One quarter
  // turn leads (2, 0) to (0, -2), clockwise. The square's edges run through eight cells, and
  // filling adds the ninth, 5,5:3.
  const Case cases[] = {
      {"[]", 0, {"5,5:1"}},
      {"[[0, 0], [2, 0]]", 0, {"5,5:3", "6,5:3", "7,5:3"}},
      {"[[0, 0], [2, 0]]", 1, {"5,5:3", "5,4:3", "5,3:3"}},
      {"[[1, 0], [2, 0]]", 0, {"6,5:3", "7,5:3", "5,5:1"}},
      {"[[-1, -1], [1, -1], [1, 1], [-1, 1]]",
       0,
       {"4,4:3", "5,4:3", "6,4:3", "4,5:3", "5,5:3", "6,5:3", "4,6:3", "5,6:3", "6,6:3"}},
  };
  for (const Case& c : cases) {
    const auto fields = fmt::format(R"({{"footprints": [{{"points": {}}}]}})", c.points);
    auto& entity = Make({.Position = {5, 5}, .RotationSteps = c.turns}, fields.c_str());
    EXPECT_THAT(CellsOf(entity), testing::UnorderedElementsAreArray(c.cells)) << c.points << c.turns;
  }

  auto& beam = Make({}, R"({"footprints": [{"points": [[0, 0], [2, 0]]}]})");
  // The beam now covers 3 to 5 in row 1 and has left (1, 0). Half a turn then swings its end from
  // (5, 1) to (1, 1).
  beam.Position.Set({3, 1});
  EXPECT_TRUE(beam.OccupiesCell({5, 1}));
  EXPECT_FALSE(beam.OccupiesCell({1, 0}));
  beam.Orientation.Set({.QuarterTurns = 2});
  EXPECT_TRUE(beam.OccupiesCell({1, 1}));
}

TEST_F(WorldEntityTest, AnUprightObjectOccupiesCellsAboveAndNotifiesTheirBlocks) {
  definition.Height = 3;
  auto& door = Make<UprightObject>({.Position = {2, 5}});
  EXPECT_THAT(CellsOf(door), ElementsAre("2,5:1", "2,6:2", "2,7:2"));
  std::vector<Vec2> told;
  // One block stands for all cells, and (-1, -1) marks its notification. The alternating list thus
  // shows that a block is notified before the next one is looked up.
  const auto block = std::make_shared<CellBlockModel>();
  block->Changed.Subscribe(door, [&] { told.push_back({-1, -1}); });
  door.OnBoardCells([&](Vec2 cell) {
    told.push_back(cell);
    return block;
  });
  EXPECT_THAT(told, ElementsAre(Vec2(2, 5), Vec2(-1, -1), Vec2(2, 6), Vec2(-1, -1), Vec2(2, 7), Vec2(-1, -1)));

  // Without height, not even the anchor is left.
  definition.Height = 0;
  EXPECT_THAT(CellsOf(Make<UprightObject>({})), IsEmpty());
}

TEST_F(WorldEntityTest, DisappearsWithABlockBelowIt) {
  std::map<float, std::shared_ptr<CellBlockModel>> row;
  for (const float x : {0.f, 1.f}) {
    row[x] = std::make_shared<CellBlockModel>();
    row[x]->State.Set({.Phase = x == 0 ? BlockPhase::Cleared : BlockPhase::Standing, .Cell = {}});
  }
  const Ref<WorldEntity> beam = Make({.Id = "beam"}, R"({"footprints": [{"points": [[0, 0], [1, 0]]}]})");
  int heard = 0;
  // The owner and the copied stream do not belong to the beam, so both can still be used for the
  // late subscription after it has gone.
  Owner owner;
  const Stream<Ref<WorldEntity>> destroyed = beam->Destroyed();
  destroyed.Subscribe(owner, [&](const Ref<WorldEntity>& gone) { heard += gone->GetId() == "beam" ? 1 : 100; });
  beam->WatchSupportCells([&](Vec2 cell) { return row.at(cell.x); });
  stage.Steps(3);
  ASSERT_TRUE(beam) << "cells that were already clear do not count";

  row[1]->State.Set({.Phase = BlockPhase::Struck, .Cell = {}});
  // The struck block has already scheduled the end. This second request must not add another, so
  // heard rises by 1 and not 2; a wrong object would add 100.
  beam->ScheduleDestroy();
  EXPECT_EQ(heard, 0);
  stage.Steps(2);
  EXPECT_FALSE(beam);
  EXPECT_EQ(heard, 1);
  // A late subscriber is called at once, with an empty reference because the beam no longer
  // exists.
  destroyed.Subscribe(owner, [&](const Ref<WorldEntity>& gone) { heard += gone ? 100 : 1; });
  EXPECT_EQ(heard, 2) << "late, but not never";
}

TEST_F(WorldEntityTest, PartsFollowItsRotationAndVariant) {
  auto& thing = GameObject::Create("thing");
  auto& look = GameObject::Create("look", &thing.GetTransform());
  auto& picture = look.Add<SpriteRenderer>();
  FromJson(R"({"looks": ["pictures/blocks/earth_1", "pictures/blocks/earth_2"]})", look.Add<ValuePart>());
  look.Add<TurningPart>();
  auto& entity = thing.Add<WorldEntity>();
  // The parts must be in place by now, as Initialize collects them. Index 3 wraps around the two
  // looks: 3 mod 2 = 1 is earth_2, and further down 2 mod 2 = 0 is earth_1.
  entity.Initialize(definition, {.VariantIndex = 3}, definition, nullptr);
  EXPECT_EQ(entity.GetVariantCount(), 2);
  EXPECT_EQ(picture.GetSprite()->Name(), "earth_2");
  // The test has allowed none of this, but permissions filter the record, not values set later.
  // Flip and scale combine to -2.
  entity.Orientation.Set({.FlipX = true, .QuarterTurns = 1, .Scale = 2, .Variant = 2});
  EXPECT_EQ(picture.GetSprite()->Name(), "earth_1");
  EXPECT_EQ(look.GetTransform().LocalScale(), Vec2(-2, 2));
  EXPECT_EQ(look.GetTransform().LocalRotation(), -90);
}

TEST_F(WorldEntityTest, ShowsWhatItsPrefabHasForAFacingAndAVariant) {
  definition.AllowRotationSteps = true;
  auto& lamp = ReadObject(ParseJson(R"({
    "WorldEntity": {},
    "FacingVisibilitySwitch": {"entries": [{"target": "#bracket", "facings": [1]}]},
    "LevelGroupSwitch": {"groups": [{"level": 0, "objects": ["#tin"]}, {"level": 1, "objects": ["#gold"]}]},
    "children": [{"name": "bracket"}, {"name": "tin"}, {"name": "gold"}]
  })"),
                          "lamp.json");
  auto& entity = lamp.Get<WorldEntity>();
  // Initialize finds and binds both switches itself. One quarter turn is facing 1 and shows the
  // bracket, variant 1 shows the gold, and the two groups make the variant count 2.
  entity.Initialize(definition, {.VariantIndex = 1, .RotationSteps = 1}, definition, nullptr);
  const auto isShown = [&](int child) { return lamp.GetTransform().Child(child).GetObject().IsActive(); };
  EXPECT_TRUE(isShown(0) && !isShown(1) && isShown(2));
  EXPECT_EQ(entity.GetVariantCount(), 2);
  entity.Orientation.Set({});
  EXPECT_TRUE(!isShown(0) && isShown(1) && !isShown(2));
}

TEST_F(WorldEntityTest, EssentialObjectsProtectTheirGround) {
  const auto below = std::make_shared<CellBlockModel>(), beside = std::make_shared<CellBlockModel>();
  for (const auto& block : {below, beside}) block->State.Set({BlockPhase::Standing, foundation::BlockKind::Earth, {}});
  const CellLookup cells = [&](Vec2 place) { return place == Vec2(2, 0) ? below : beside; };
  // Without keepsGround and without a footprint, no block is even looked up.
  Make({.Position = {2, 1}}).WatchSupportCells(cells);
  EXPECT_TRUE(below->Act.CanExecute().Value());
  Make({.Position = {2, 1}}, R"({"keepsGround": true})").WatchSupportCells(cells);
  EXPECT_FALSE(below->Act.CanExecute().Value()) << "no blast breaks it";
  EXPECT_FALSE(below->Strike.CanExecute().Value()) << "and it cannot be dug";
  EXPECT_TRUE(beside->Act.CanExecute().Value());
}

}  // namespace
}  // namespace world
