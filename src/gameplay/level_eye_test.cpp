/*
 * Plays one character through a jump, a turn and a blast, and checks after each where the eye has
 * moved. The steps build on each other: `start` is the view at rest before the jump, `calm` the
 * view at rest before the blast.
 */
#include "gameplay/level_eye.h"

#include "engine/assets/object_file.h"
#include "gameplay/character_for_test.h"

namespace gameplay {
namespace {

using engine::Transform;
using engine::Vec2;
using testing::FloatNear;

TEST_F(CharacterTest, TheViewOfALevelIgnoresJumpsAndLooksAhead) {
  world::MessageHub hub;
  container.Bind<world::MessageHub>().From(hub);
  Build({"                    ", "                    ", "                    ", "     @              ",
         "####################"});
  const auto& prefab = engine::ReadObject(engine::ParseJson(R"({"name": "view", "active": false, "children": [
      {"name": "keeper", "CharacterFollower": {}}, {"name": "eye", "LevelEye": {"followed": "#keeper"}}]})"),
                                          "test.json");
  auto& view = engine::MakeObject(prefab, nullptr, container);
  view.SetActive(true);
  const auto& object = view.Child(1);
  const auto look = [&] { return object.GetTransform().Position().XY(); };
  Run(0.5f);
  const Vec2 start = look();
  // The character stands in column 5, and the default lead adds 1.5.
  EXPECT_THAT(start.x, FloatNear(6.5f, 0.01f));
  Gesture<foundation::UpCommand>();
  Run(0.3f);
  // Makes sure that the character is off the ground, or the next check would prove nothing.
  EXPECT_GT(Place().y, 1.8f);
  EXPECT_THAT(look().y, FloatNear(start.y, 0.02f));
  Run(0.6f);

  Steer(Direction::Left);
  Run(0.2f);
  // After so short a walk the character is still within the distance that LookAhead cancels.
  EXPECT_THAT(look().x, FloatNear(start.x, 0.01f)) << "it can turn around again";
  Run(1);
  Steer(Direction::None);
  Run(2);
  EXPECT_THAT(look().x, FloatNear(Place().x - 1.5f, 0.05f));

  const Vec2 calm = look();
  hub.Publish(foundation::PlacementReport(view.Get<Transform>(), Place()));
  Run(0.1f);
  EXPECT_GT(Distance(look(), calm), 0.05f) << "something has gone off";
  // Together with the 0.1 seconds before, this outlasts the 0.6 seconds in which a full tremor
  // fades.
  Run(0.6f);
  EXPECT_THAT(Distance(look(), calm), FloatNear(0, 0.01f));
}

}  // namespace
}  // namespace gameplay
