/*
 * Tests the saved flags of the player and steering by keyboard. The flag tests work in a temporary
 * folder and reload the preferences before they begin. The keyboard test binds a model to a
 * source, posts key events, steps the stage and reads what arrived in the model.
 */
#include <gtest/gtest.h>

#include "app/input/keyboard_input_source.h"
#include "app/saved/player_flags.h"
#include "engine/base/files.h"
#include "engine/base/preferences.h"
#include "engine/input/input.h"
#include "engine/objects/game_object.h"
#include "engine/objects/stage.h"

namespace app {
namespace {

TEST(PlayerFlags, AreSaved) {
  const engine::TemporaryFolder folder;
  engine::Preferences::Reload();
  {
    PlayerFlags flags;
    EXPECT_EQ(flags.LevelIndex.Value(), 0);
    EXPECT_FALSE(flags.Finished.Value());
    EXPECT_FALSE(flags.HasSelection().Value());
    flags.LevelIndex.Set(3);
    flags.Finished.Set(true);
    EXPECT_TRUE(flags.HasSelection().Value());
  }
  // The first object is gone by now, so these values can only come from what it saved.
  const PlayerFlags flags;
  EXPECT_EQ(flags.LevelIndex.Value(), 3);
  EXPECT_TRUE(flags.Finished.Value());
}

TEST(PlayerFlags, WonLevelsStayWonAndReachingTheMapEndsTheTutorial) {
  const engine::TemporaryFolder folder;
  engine::Preferences::Reload();
  // Each line makes a new PlayerFlags, so the win shows only if it was saved.
  PlayerFlags().KeepWin();
  EXPECT_EQ(PlayerFlags().LevelIndex.Value(), 1);
  EXPECT_FALSE(PlayerFlags().Finished.Value());
  // The file is empty: it is enough that it exists.
  engine::Files::Write(folder.Path() + "/Production.map_01.sav", "");
  EXPECT_TRUE(PlayerFlags().Finished.Value());
}

TEST(KeyboardInputSource, SteersLikeTheTouchControls) {
  engine::Stage stage;
  auto& keyboard = engine::GameObject::Create("keyboard").Add<KeyboardInputSource>();
  foundation::ReactiveStateModel model;
  keyboard.Bind(model);
  const auto hold = [&](const std::string& keys) {
    // Each of these keys gets an event, up if it is not listed, so that none stays held from the
    // case before.
    for (const char key : std::string("wasde ")) {
      const auto kind =
          keys.find(key) != keys.npos ? engine::InputEvent::Kind::KeyDown : engine::InputEvent::Kind::KeyUp;
      engine::Input::Get().Post({kind, key, {}, 1, {}});
    }
    stage.Steps(2);
  };
  using enum foundation::Direction;
  // Opposite keys show the order of precedence: "ws" gives Down as direction, since up comes last
  // without flight, but an axis that points up.
  const struct {
    const char* keys;
    foundation::Direction direction;
    engine::Vec2 axis;
    bool isUp;
  } cases[] = {
      {"", None, {0, 0}, false},   {"ad", Left, {-1, 0}, false}, {"dw", Right, {0.70710677f, 0.70710677f}, true},
      {"s", Down, {0, -1}, false}, {" ", None, {0, 0}, true},    {"ws", Down, {0, 1}, true},
      {"w", Up, {0, 1}, true}};
  for (const auto& [keys, direction, axis, isUp] : cases) {
    hold(keys);
    EXPECT_EQ(model.Direction.Value(), direction) << keys;
    EXPECT_EQ(model.Offset.Value(), axis) << keys;
    EXPECT_EQ(dynamic_cast<foundation::UpCommand*>(model.Command.Value().get()) != nullptr, isUp) << keys;
  }
  // The source takes 2 for flight, so the same keys that gave Right above now give Up.
  model.VerticalSensitivity.Set(2);
  hold("dw");
  EXPECT_EQ(model.Direction.Value(), Up) << "it can fly";
  const auto command = model.Command.Value();
  stage.Steps(3);
  EXPECT_EQ(model.Command.Value(), command);  // the same one while the key is held
  // A tap outlasts the release of its key, while the gesture of the space bar ends with it, as the
  // last lines show.
  hold("e");
  hold("");
  EXPECT_TRUE(dynamic_cast<foundation::TapCommand*>(model.Command.Value().get())) << "it may still walk";
  hold(" ");
  hold("");
  EXPECT_EQ(model.Command.Value(), foundation::NoCommand::Shared());
}

}  // namespace
}  // namespace app
