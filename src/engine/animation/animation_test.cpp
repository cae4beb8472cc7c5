/*
 * Checks motions at three levels: the bare MotionPlayer, the Skeleton that plays them by name with
 * a queue, and the Animator that picks them by state. Components are added to one object and moved
 * by stepping the stage, while the player tests call Advance themselves. Most motions slide x, so
 * the position shows how far a motion has come.
 */
#include <gmock/gmock.h>

#include "engine/animation/animator.h"
#include "engine/animation/skeleton.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/objects/stage.h"

namespace engine {
namespace {

using testing::ElementsAre;

class Animation : public testing::Test {
 protected:
  // Lasts one second, does not loop, moves x of the object itself and makes its call at the very
  // end.
  static Motion Slide(float from, float to, std::string call) {
    return {1, false, {{"", "x", {0, 1}, {from, to}}}, {{1, std::move(call)}}};
  }

  Stage stage;
  GameObject& object = GameObject::Create("shutter");
};

class Listener : public Component, public HearsMotion {
 public:
  void OnMotionCall(const std::string& call) override { heard.push_back(call); }
  std::vector<std::string> heard;
};

TEST_F(Animation, AParameterChangesTheStateAndEventsReachTheObject) {
  AnimatorController controller;
  controller.states = {{"open", {Slide(5, 5, "opened")}}, {"closed", {Slide(5, 0, "closed")}}};
  // An empty source state lets a change start from any state; the two conditions are opposites, so
  // just one fits at a time.
  controller.changes = {{"", "closed", false, {{"closing", "", 0}}}, {"", "open", false, {{"closing", "not", 0}}}};
  controller.start = "open";
  auto& listener = object.Add<Listener>();
  auto& animator = object.Add<Animator>();
  animator.SetController(controller);
  EXPECT_EQ(object.GetTransform().LocalPosition().x, 5);

  animator.SetBool("closing", true);
  // The old state is advanced first and the change taken after it, so "closed" starts at 0 when
  // this step ends. The next half second therefore brings x from 5 to exactly 2.5.
  stage.Step(0.25f);
  EXPECT_EQ(animator.State(), "closed");
  stage.Step(0.5f);
  EXPECT_FLOAT_EQ(object.GetTransform().LocalPosition().x, 2.5f);
  EXPECT_THAT(listener.heard, ElementsAre());
  stage.Steps(3, 0.5f);
  EXPECT_THAT(listener.heard, ElementsAre("closed")) << "once, not in every frame after the end";
  EXPECT_THROW(animator.Play("ajar"), KeyMissingError);
}

TEST_F(Animation, ATriggerIsConsumedByOneChange) {
  AnimatorController controller;
  controller.states = {{"rest", {}}, {"hit", {Slide(0, 1, "")}}};
  controller.changes = {{"rest", "hit", false, {{"hit", "", 0}}}, {"hit", "rest", true, {}}};
  controller.start = "rest";
  auto& animator = object.Add<Animator>();
  animator.SetController(controller);
  animator.SetTrigger("hit");
  stage.Step(0.1f);
  EXPECT_EQ(animator.State(), "hit");
  // The first second ends "hit" and leads back to "rest". A trigger that was still set would start
  // "hit" again in the second one.
  stage.Steps(2, 1);
  EXPECT_EQ(animator.State(), "rest");
  stage.Step(0.1f);
  EXPECT_EQ(animator.State(), "rest");
}

TEST_F(Animation, PlaysAnimationsOfTheSkeletonAndBlends) {
  SkeletonData data;
  data.animations = {{"wave", Slide(8, 8, "waved")}};
  object.Add<Skeleton>().SetData(data);
  AnimatorController controller;
  controller.states = {{"rest", {}}, {"greet", {.animation = "wave", .blend = 0.4f}}};
  controller.start = "rest";
  auto& animator = object.Add<Animator>();
  animator.SetController(controller);
  const auto x = [this] { return object.GetTransform().LocalPosition().x; };
  animator.Play("greet");
  // Blending starts from the present place: after 0.1 of 0.4 seconds a quarter of the way to 8 is
  // done, which is 2.
  EXPECT_EQ(x(), 0);
  stage.Step(0.1f);
  EXPECT_FLOAT_EQ(x(), 2);
  stage.Step(0.5f);
  EXPECT_EQ(x(), 8);
}

TEST_F(Animation, AnAnimationCanRestartInItsLastCall) {
  SkeletonData data;
  data.animations = {{"dig", Slide(0, 1, "strike")}};
  auto& skeleton = object.Add<Skeleton>();
  skeleton.SetData(data);
  // The handler runs inside the step that ends the motion, so finishing the first run must not
  // stop the one just started.
  skeleton.Events().Subscribe(skeleton, [&] { skeleton.Play("dig", false); });
  skeleton.Play("dig", false);
  stage.Step(1.1f);
  EXPECT_EQ(skeleton.Playing(), "dig");
}

TEST_F(Animation, ASkeletonReportsCompletionThenPlaysTheQueue) {
  SkeletonData data;
  data.animations = {{"dig", Slide(0, 1, "strike")}, {"rest", {1, true, {}, {}}}};
  auto& skeleton = object.Add<Skeleton>();
  skeleton.SetData(data);
  std::vector<std::string> notes;
  const auto note = [&](const std::string& text) { notes.push_back(text); };
  skeleton.Events().Subscribe(skeleton, note);
  skeleton.Completed().Subscribe(skeleton, note);
  skeleton.Play("dig", false);
  skeleton.Enqueue("rest", true);
  stage.Step(0.9f);
  EXPECT_THAT(notes, ElementsAre());
  // Reaches 1.1 seconds. The call at the end comes before the completion, which carries the
  // animation's name, and then the queue moves on.
  stage.Step(0.2f);
  EXPECT_THAT(notes, ElementsAre("strike", "dig"));
  EXPECT_EQ(skeleton.Playing(), "rest");
  EXPECT_THROW(skeleton.Play("fly", false), KeyMissingError);
}

// The first motion switches the light on, whose OnEnable starts the second in the same player
// during Advance. The rest of the first, its x track and its call, must then be dropped, and the
// new motion has not ended, hence false.
TEST_F(Animation, AMotionCanStartAnotherInItsPlace) {
  auto& light = GameObject::Create("light", &object.GetTransform());
  // Inactive from the start, so that OnEnable waits for the motion and finds the fields filled in.
  light.SetActive(false);
  const Motion first{1, false, {{"light", "active", {0, 0.5f, 1}, {0, 0, 1}}, {"", "x", {0}, {1}}}, {{1, "lit"}}};
  const Motion second{1, false, {{"", "x", {0}, {2}}, {"", "y", {0}, {2}}}, {}};
  class Restarter : public Component {
   public:
    void OnEnable() override {
      if (player) player->Start(*next, {}, *root);
    }
    MotionPlayer* player = nullptr;
    const Motion* next = nullptr;
    GameObject* root = nullptr;
  };
  MotionPlayer player;
  auto& restarter = light.Add<Restarter>();
  restarter.player = &player;
  restarter.next = &second;
  restarter.root = &object;
  player.Start(first, {}, object);
  EXPECT_FALSE(player.Advance(1, [](const std::string& call) { FAIL() << call; }));
  EXPECT_EQ(player.Playing(), &second);
  EXPECT_EQ(object.GetTransform().LocalPosition().XY(), Vec2(2, 2));
}

// A motion belongs to its data. Once that is gone the object stays where it was, without an error
// in the log.
TEST_F(Animation, StopsWhenItsDataIsUnloaded) {
  auto data = std::make_unique<SkeletonData>();
  data->animations = {{"wave", Slide(0, 8, "waved")}};
  auto& skeleton = object.Add<Skeleton>();
  skeleton.SetData(*data);
  skeleton.Play("wave", true);
  stage.Step(0.5f);
  const float place = object.GetTransform().LocalPosition().x;
  data.reset();
  const LogCapture log;
  stage.Steps(2, 0.5f);
  EXPECT_EQ(object.GetTransform().LocalPosition().x, place);
  EXPECT_THAT(log.Texts(), ElementsAre());
}

TEST_F(Animation, KeepsItsRhythmForDays) {
  const Motion beat{1, true, {}, {{0.5f, "beat"}}};
  MotionPlayer player;
  // At 3e5 seconds neighbouring floats are 1/32 apart, too coarse to add 1/60 correctly. Ten
  // seconds must still give ten beats, so the time has to be kept within the loop.
  player.Start(beat, {}, object, 3e5f);
  int beats = 0;
  for (int i = 0; i < 600; ++i) player.Advance(1 / 60.f, [&](const std::string&) { ++beats; });
  EXPECT_EQ(beats, 10);
}

TEST_F(Animation, AMissingPartIsReportedAndTheRestMoves) {
  const Motion motion{1, false, {{"arm", "x", {0}, {1}}, {"", "y", {0}, {2}}}, {}};
  LogCapture log;
  MotionPlayer player;
  player.Start(motion, {}, object);
  // Reported by Start, which also applies the first keys at once: y is 2 without any Advance.
  EXPECT_THAT(log.Texts(), ElementsAre(testing::HasSubstr("arm")));
  EXPECT_EQ(object.GetTransform().LocalPosition().y, 2);
}

}  // namespace
}  // namespace engine
