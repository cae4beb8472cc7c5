/*
 * Takes one character through a small level and checks which hint is visible after each situation.
 * The steps depend on each other, as position and learned moves carry over, so their order
 * matters. Enter builds a new hints object, which reads the known moves from Preferences as it
 * would in a new level.
 */
#include "screens/play/move_hints.h"

#include "engine/base/files.h"
#include "engine/base/preferences.h"
#include "gameplay/character_for_test.h"
#include "gameplay/mechanics/area_spawn_mechanics.h"

namespace ui {
namespace {

using namespace engine;
using gameplay::Direction;

// The path leads over earth to a step of stone; there is a wall behind the character.
struct MoveHintsTest : gameplay::CharacterTest {
  MoveHintsTest() {
    Preferences::Reload();
    container.Bind<app::PlayerFlags>();
    Build({"#      ", "#@    #", "......."});
    Enter();
    controls.Visible.Set(true);
  }

  void Enter() {
    auto& canvas = GameObject::Create("windows").Add<Canvas>();
    hints = &MakeObject(*Assets::Find<GameObject>("windows/move_hints"), &canvas.GetTransform(), container);
  }
  std::string Shown() const {
    // With fades of 0.3 seconds, a picture that is just coming or going is mostly below 0.9, so
    // the steps wait before they ask.
    for (const auto* move : hints->FindAllInChildren<CanvasGroup>()) {
      if (move->Alpha() > 0.9f) return move->Name();
    }
    return "";
  }

  TemporaryFolder folder;
  GameObject* hints = nullptr;
};

TEST_F(MoveHintsTest, EachMoveIsShownWhenItMattersUntilItIsKnown) {
  Run(2);
  EXPECT_EQ(Shown(), "walk");
  Steer(Direction::Left);
  Run(2);
  EXPECT_EQ(Shown(), "");  // a wall is too high
  Steer(Direction::Right);
  Run(0.5f);
  EXPECT_EQ(Shown(), "");
  Run(2);
  EXPECT_EQ(Shown(), "jump");  // it pushes against the step
  Steer(Direction::None);
  Gesture<foundation::UpCommand>();
  Run(1);
  EXPECT_EQ(Shown(), "");
  // If this tap taught anything, the lever below would get no hint.
  Gesture<foundation::TapCommand>();  // at nothing

  GameObject& object = GameObject::Create("lever");
  object.Add<BoxCollider>();
  auto& lever = object.Add<world::StateZone>();
  lever.Enabled.Set(true);
  Body().Interaction->Insert(lever);
  Run(0.5f);
  EXPECT_EQ(Shown(), "use");
  Gesture<foundation::TapCommand>();
  Run(0.5f);
  EXPECT_EQ(Shown(), "");
  Body().Interaction->Remove(lever);

  Body().Hints.ShowFor(static_cast<int>(gameplay::Thought::Pick));
  Run(1);
  EXPECT_EQ(Shown(), "dig ahead");
  hints->Destroy();
  // The sum, 23, lacks just the bit 8 for digging down. Its hint needs 1.5 seconds of rest and 0.3
  // of fading, which fits into the 2 that follow.
  Preferences::Set("known moves", 1 | 2 | 4 | 16);
  Enter();

  Run(2);
  EXPECT_EQ(Shown(), "dig");
  Steer(Direction::Down);
  Run(1);
  Steer(Direction::None);
  EXPECT_EQ(Shown(), "");

  Enter();  // another level
  Run(3);
  EXPECT_EQ(Shown(), "");
}

}  // namespace
}  // namespace ui
