/*
 * Checks what the player sees of the character: animation states, skins, the bubble over its head,
 * the springy figure and smooth movement. The first tests try single helpers without a character;
 * the others share a fixture with the real one on a flat floor. They send input or publish events,
 * run the stage for a set time and then look at the objects below the character, so their waits
 * depend on the lengths of the animations.
 */
#include "engine/animation/animator.h"
#include "engine/animation/skeleton.h"
#include "engine/base/errors.h"
#include "engine/data/json.h"
#include "gameplay/animation_event_relay.h"
#include "gameplay/character_effects_view.h"
#include "gameplay/character_for_test.h"
#include "gameplay/springy_figure.h"
#include "gameplay/status_bubble.h"
#include "world/bodies/step_smoother.h"

namespace gameplay {
namespace {

using testing::AnyOf;
using testing::Each;
using testing::ElementsAre;
using testing::FloatNear;

TEST(HintChannel, TheNewestHintAppliesUntilItIsRemoved) {
  engine::Stage stage;
  engine::Owner listener, lever, door;
  std::vector<int> codes;
  {
    HintChannel hints;
    hints.Codes().Subscribe(listener, [&](int code) { codes.push_back(code); });
    hints.Add(lever, 100);
    hints.Add(door, 101);
    // The newest hint goes first, so the lever's older one, which was only covered, is reported
    // again.
    door.End();
    hints.ShowFor(7);
    // Just long enough for the brief hint to run out, after which the lever's code returns a third
    // time.
    stage.Step(2.1f);
    EXPECT_THAT(codes, ElementsAre(100, 101, 100, 7, 100));
  }
  // The lever still has a hint registered here, so its end must cope with a channel that no longer
  // exists.
  lever.End();  // after the channel
}

TEST(CharacterEffects, FindTheCellsBesideAPoint) {
  using foundation::Direction;
  // The point lies in cell {2, 3}. Looking left does not leave that cell, because the distance is
  // less than a whole cell.
  const auto beside = [](Direction direction) { return CharacterEffectsView::CellBeside({2.4f, 3.1f}, direction); };
  EXPECT_EQ(beside(Direction::Left), engine::Vec2Int(2, 3));
  EXPECT_EQ(beside(Direction::Right), engine::Vec2Int(3, 3));
  EXPECT_EQ(beside(Direction::Down), engine::Vec2Int(2, 2));
  EXPECT_THROW(beside(Direction::Up), engine::ArgumentError);
}

TEST(CharacterEvents, GesturesAreRequestedByNumber) {
  // Zero stands for no gesture and gives an empty result, while a number past the last gesture is
  // an error.
  EXPECT_FALSE(KindToType(0));
  EXPECT_TRUE(std::holds_alternative<GestureEventD>(*KindToType(4)));
  EXPECT_THROW(KindToType(5), engine::OutOfRangeError);
}

TEST(AnimationEvents, PlayOnlySoundsOfTheCharacter) {
  EXPECT_EQ(SoundForEvent("land"), app::SoundId::Land);
  // Names without a sound for the character give None instead of failing, whether or not they look
  // meaningful.
  EXPECT_EQ(SoundForEvent("explosion"), app::SoundId::None);
  EXPECT_EQ(SoundForEvent("hello"), app::SoundId::None);
}

// Puts the character at {1, 1} on a floor ten cells wide and lets it come to rest, so that each
// test starts from a quiet state.
struct CharacterViewTest : CharacterTest {
  CharacterViewTest() {
    Build({"          ", " @        ", "##########"});
    Run(0.3f);
    figure = character->FindInChildren<engine::Animator>();
  }
  void ExpectSkin(const std::string& skin) { EXPECT_EQ(figure->GetObject().Get<engine::Skeleton>().Skin(), skin); }

  engine::Animator* figure = nullptr;
};

TEST_F(CharacterViewTest, ShowsWhatTheCharacterDoes) {
  const auto isResting = AnyOf("rest", "look");  // either will do
  EXPECT_THAT(figure->State(), isResting);
  Steer(Direction::Right);
  Run(0.3f);
  EXPECT_EQ(figure->State(), "walk");
  Gesture<foundation::UpCommand>();
  // Counted from the gesture, the checks come at 0.2 seconds for the jump, 0.7 for the fall, 0.9
  // for the landing and 1.3 for rest.
  Run(0.2f);
  EXPECT_EQ(figure->State(), "jump");
  // Let go in mid-air, so that it rests after landing and does not walk on.
  Steer(Direction::None);
  Run(0.5f);
  EXPECT_EQ(figure->State(), "fall");
  Run(0.2f);
  EXPECT_EQ(figure->State(), "land");
  Run(0.4f);
  EXPECT_THAT(figure->State(), isResting);
  Body().Status->KillRequests.Publish();
  Run(1);
  EXPECT_EQ(figure->State(), "beaten");
  // Placing must also bring back a character that has been beaten.
  context.PlaceCommand.Execute({1, 1});
  Run(0.3f);
  EXPECT_THAT(figure->State(), isResting);
}

TEST_F(CharacterViewTest, ShowsABumpAgainOnlyAfterAWhile) {
  const auto bump = [this] {
    // Publishes the event directly, so no block is needed. The result tells whether the animation
    // shows 0.04 seconds later.
    Body().Events.Publish(BumpEvent{Direction::Down});
    Run(0.04f);
    return figure->State() == "bumpDown";
  };
  EXPECT_TRUE(bump());
  // The second bump comes 0.64 seconds after the first and is ignored; the third comes 1.68
  // seconds after the first and shows again.
  Run(0.6f);
  EXPECT_FALSE(bump());
  Run(1);
  EXPECT_TRUE(bump());
}

TEST_F(CharacterViewTest, ShowsProtectionAndRemovesItAMomentAfterAHit) {
  Body().Status->LifeRequests.Publish();
  Run(0.1f);
  ExpectSkin("guarded");
  EXPECT_EQ(figure->State(), "joy");
  Body().Status->Hits.Execute({world::HitKind::Blast});
  // The skin must outlast the hit for a moment: it is still there after 0.1 seconds and gone after
  // 0.4.
  Run(0.1f);
  ExpectSkin("guarded");
  Run(0.3f);
  ExpectSkin("plain");

  Body().Status->LifeRequests.Publish();
  Run(0.1f);
  ExpectSkin("guarded");
  context.PlaceCommand.Execute({1, 1});
  ExpectSkin("plain");  // it starts over while time stands still
}

TEST_F(CharacterViewTest, ZonesShowTheirSignOverItsHead) {
  auto& object = engine::GameObject::Create("lever");
  object.GetTransform().SetPosition(engine::Vec2{1, 1});
  // A trigger at the character's own place, so that the two overlap without pushing each other.
  object.Add<engine::BoxCollider>().SetTrigger(true);
  auto& zone = object.Add<world::StateZone>();
  engine::FromJson(R"({"kind": 1})", zone);
  zone.Enabled.Set(true);
  // The bubble's scale tells whether it is shown: 1 when fully open, 0 when closed. The waits of
  // 0.6 seconds let it finish changing.
  const auto size = [this] { return character->FindInChildren<StatusBubble>()->GetTransform().LocalScale().x; };
  Run(0.6f);
  EXPECT_EQ(size(), 1);
  auto& bubble = *character->FindInChildren<StatusBubble>();
  const engine::Vec2 middle = bubble.GetTransform().Position().XY();
  EXPECT_TRUE(bubble.ContainsPoint(middle));
  EXPECT_FALSE(bubble.ContainsPoint(middle + engine::Vec2(1, 0)));
  zone.Enabled.Set(false);
  Run(0.6f);
  EXPECT_EQ(size(), 0);
}

TEST_F(CharacterViewTest, PerformsHintsThatHaveNoPicture) {
  for (const auto& [code, isDone] : {std::pair(0, false), {100, false}, {55, true}}) {
    // Cleared for each code, so that a tap found afterwards comes from this hint and not from an
    // earlier command.
    controls.Command.Set(foundation::NoCommand::Shared());
    context.HintSource.Publish(code);
    EXPECT_EQ(dynamic_cast<foundation::TapCommand*>(controls.Command.Value().get()) != nullptr, isDone) << code;
  }
}

TEST_F(CharacterViewTest, StretchesWhenItJumpsAndFlattensWhenItLands) {
  const auto& springy = character->FindInChildren<SpringyFigure>()->GetTransform();
  Gesture<foundation::UpCommand>();
  Run(0.1f);
  EXPECT_GT(springy.LocalScale().y, 1.02f);
  float flattest = 1;
  // Samples 1.2 seconds in small steps, since the flattest moment is brief and its exact time is
  // not known. By the end the figure must have its normal height again.
  for (int i = 0; i < 60; ++i) {
    Run(0.02f);
    flattest = std::min(flattest, springy.LocalScale().y);
  }
  EXPECT_LT(flattest, 0.96f);
  EXPECT_THAT(springy.LocalScale().y, FloatNear(1, 0.01f));
}

TEST_F(CharacterViewTest, ItsFeetStayOnTheGroundBesideAnEdge) {
  // The last block is cell 9, which reaches from 8.5 to 9.5.
  constexpr float Edge = 9.5f;
  context.PlaceCommand.Execute({Edge + 0.2f, 1});
  Run(0.8f);
  EXPECT_THAT(Place().x, FloatNear(Edge + 0.2f, 0.01f));
  // The body stays at 9.7, with its middle past the edge, while the visible figure is drawn back
  // to 9.5, over the block.
  EXPECT_THAT(character->FindInChildren<SpringyFigure>()->GetTransform().Position().x, FloatNear(Edge, 0.02f));
}

TEST_F(CharacterViewTest, MovesSmoothlyBetweenPhysicsSteps) {
  Steer(Direction::Right);
  // Time to reach a steady speed, as the frames below are compared with one another.
  Run(0.5f);
  auto& view = character->FindInChildren<world::StepSmoother>()->GetTransform();
  std::vector<float> steps;
  for (int i = 0; i < 12; ++i) {
    const float before = view.Position().x;
    // Frames of a sixtieth of a second, independent of the physics step; without smoothing, some
    // would move further than others.
    stage.Step(1 / 60.f);
    steps.push_back(view.Position().x - before);
  }
  EXPECT_THAT(steps, Each(FloatNear(steps[0], 0.001f)));
}

}  // namespace
}  // namespace gameplay
