/*
 * Checks the switches that change a prefab's look by how its tile is turned or by its level. The
 * first test calls the static Classify methods; the others read a small object from JSON, bind a
 * switch to a property, change the property and look at the children. Assertions straight after
 * binding rely on the switch applying the current value at once.
 */
#include "world/placing/view_switches.h"

#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "engine/assets/object_file.h"
#include "engine/base/errors.h"
#include "engine/objects/stage.h"

namespace world {
namespace {

using engine::GameObject;
using engine::Vec3;
using foundation::TileOrientation;
using testing::ElementsAre;

struct ViewSwitchesTest : testing::Test {
  static GameObject& Read(const char* json) { return engine::ReadObject(engine::ParseJson(json), "view.json"); }
  // Lists the children in their JSON order, so the first flag belongs to the first child.
  static std::vector<bool> Shown(GameObject& view) {
    std::vector<bool> shown;
    for (const engine::Transform* child : view.GetTransform().Children())
      shown.push_back(child->GetObject().IsActive());
    return shown;
  }

  engine::Stage stage;
  engine::Property<TileOrientation> orientation;
};

TEST_F(ViewSwitchesTest, ClassifyHowATileIsTurned) {
  using enum Facing;
  struct Case {
    TileOrientation orientation;
    Facing shown, offset;
  };
  // The two switches disagree about quarter turns: visibility counts them, offsets ignore them.
  // With FlipY and two quarter turns, the half turn cancels the flip for visibility, while the
  // offset still sees the flip.
  for (const auto& [orientation, shown, offset] : {
           Case{{}, Upright, Upright},
           Case{{.FlipY = true}, UpsideDown, UpsideDown},
           Case{{.QuarterTurns = 2}, UpsideDown, Upright},
           Case{{.FlipY = true, .QuarterTurns = 2}, Upright, UpsideDown},
           Case{{.QuarterTurns = 3}, Sideways, Upright},
           Case{{.Angle = -90}, Sideways, Sideways},
           Case{{.FlipY = true, .Angle = 30}, UpsideDown, UpsideDown},
           Case{{.Angle = 45}, Upright, Upright},  // half a quarter turn rounds to none
           Case{{.Angle = 270}, UpsideDown, UpsideDown},
       }) {
    EXPECT_EQ(FacingVisibilitySwitch::Classify(orientation), shown) << orientation.QuarterTurns << orientation.Angle;
    EXPECT_EQ(FacingOffsetSwitch::Classify(orientation), offset) << orientation.QuarterTurns << orientation.Angle;
  }
  // Four quarter turns are refused, not wrapped to 0.
  EXPECT_THROW(FacingVisibilitySwitch::Classify({.QuarterTurns = 4}), engine::OutOfRangeError);
}

TEST_F(ViewSwitchesTest, ShowTheObjectsOfTheFacing) {
  GameObject& view = Read(R"({
    "FacingVisibilitySwitch": {"entries": [{"target": "#foot", "facings": [0, 2]}, {"target": "#bracket", "facings": [1]}]},
    "children": [{"name": "foot"}, {"name": "bracket"}]
  })");
  view.Get<FacingVisibilitySwitch>().BindOrientation(orientation);
  EXPECT_THAT(Shown(view), ElementsAre(true, false));
  orientation.Set({.QuarterTurns = 1});
  EXPECT_THAT(Shown(view), ElementsAre(false, true));
}

TEST_F(ViewSwitchesTest, MoveATargetAndReturnIt) {
  GameObject& view = Read(R"({
    "FacingOffsetSwitch": {"target": "#lamp", "entries": [{"facing": 1, "position": [5, 0, 0]}]},
    "children": [{"name": "lamp", "position": [0, 2]}]
  })");
  const engine::Transform& lamp = view.GetTransform().Child(0);
  view.Get<FacingOffsetSwitch>().BindOrientation(orientation);
  // A free angle, because quarter turns would leave this switch at Upright. The entry's position
  // replaces the lamp's own (0, 2) and is not added to it.
  orientation.Set({.Angle = 90});
  EXPECT_EQ(lamp.LocalPosition(), (Vec3{5, 0, 0}));
  // No entry names the upright facing, so the lamp returns to its position from the JSON.
  orientation.Set({});
  EXPECT_EQ(lamp.LocalPosition(), (Vec3{0, 2, 0}));
}

TEST_F(ViewSwitchesTest, ShowTheGroupOfALevel) {
  GameObject& view = Read(R"({
    "LevelGroupSwitch": {"groups": [{"level": 0, "objects": ["#tin"]}, {"level": 1, "objects": ["#gold"]}]},
    "children": [{"name": "tin"}, {"name": "gold"}]
  })");
  engine::Property<int> level{1};
  view.Get<LevelGroupSwitch>().Bind(level);
  EXPECT_THAT(Shown(view), ElementsAre(false, true));
  // No group has level 5, so the group of level 0 is shown instead.
  level.Set(5);
  EXPECT_THAT(Shown(view), ElementsAre(true, false));
}

}  // namespace
}  // namespace world
