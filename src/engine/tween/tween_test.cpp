/*
 * Tests tweens and sequences by stepping a stage through chosen lengths of time and checking one
 * float and a list of notes. The float is what the fixture's tweens read and write; the notes
 * record which callbacks ran and in what order. Nothing moves between steps, except through calls
 * such as JumpTo, Complete and TweenFrom, which act at once.
 */
#include "engine/tween/tween.h"

#include <gmock/gmock.h>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/objects/stage.h"
#include "engine/tween/transform_tweens.h"

namespace engine {
namespace {

using testing::ElementsAre;

class Tweens : public testing::Test {
 protected:
  Tween& To(float end, float seconds) {
    return TweenTo<float>(owner, [this] { return value; }, [this](float v) { value = v; }, end, seconds);
  }
  void Note(const char* what) { notes.push_back(what); }

  // Declared before the owner and so destroyed after it: the tweens end while the stage still
  // exists.
  Stage stage;
  Owner owner;
  float value = 0;
  std::vector<std::string> notes;
};

TEST_F(Tweens, ReadTheirStartAfterTheDelayAndEndExactly) {
  To(10, 1).SetEase(Ease::Linear).SetDelay(0.5f).OnComplete([this] { Note("done"); });
  stage.Step(0.25f);
  value = 6;
  stage.Step(0.75f);
  // The start is read as 6 when the delay is over; half a second later the value is halfway from 6
  // to 10.
  EXPECT_FLOAT_EQ(value, 8);
  stage.Step(0.4f);
  EXPECT_TRUE(notes.empty());
  stage.Step(0.2f);
  EXPECT_EQ(value, 10);
  stage.Step(1);
  EXPECT_THAT(notes, ElementsAre("done"));
}

TEST_F(Tweens, DoNothingForAnEndedOwner) {
  Owner gone;
  gone.End();
  const LogCapture log;
  const auto get = [this] { return value; };
  const auto set = [this](float v) { value = v; };
  // The setters are called on a tween that will never run, which must work until the end of the
  // frame.
  TweenTo<float>(gone, get, set, 5, 1).SetDelay(0).SetEase(Ease::Linear).OnComplete([this] { Note("done"); });
  TweenFrom<float>(gone, get, set, 7, 1).SetRealTime();
  stage.Step(2);
  EXPECT_EQ(value, 0);
  EXPECT_TRUE(notes.empty());
  EXPECT_EQ(log.Count(LogLevel::Warning), 2);
}

TEST_F(Tweens, CanBeChangedByTheirOwnCallbacks) {
  Tween& tween = To(1, 1);
  const std::string first = "a text of some length, to be freed";
  tween.OnStep([&, first] {
    tween.OnStep([this] { Note("second"); });
    notes.push_back(first);
  });
  Sequence& sequence = NewSequence(owner);
  sequence.AppendCallback([&, first] {
    // Ten new parts make the sequence's vector grow while one of its own calls is running; the
    // captured text shows whether that call survives.
    for (int i = 0; i < 10; ++i) sequence.AppendCallback([this] { Note("added"); });
    notes.push_back(first);
  });
  sequence.AppendInterval(1);
  stage.Steps(2, 0.1f);
  EXPECT_THAT(notes, ElementsAre(first, first, "second"));
}

TEST_F(Tweens, WithoutADurationCompleteInTheNextStep) {
  const Ref<Tween> tween = To(3, 0).OnComplete([this] { Note("done"); });
  EXPECT_EQ(value, 0);
  EXPECT_TRUE(notes.empty());
  // No time passes, yet a duration of 0 is over as soon as it is first reached.
  stage.Step(0);
  EXPECT_EQ(value, 3);
  EXPECT_THAT(notes, ElementsAre("done"));
  EXPECT_FALSE(tween);
}

TEST_F(Tweens, KilledOnesStopAndCompletedOnesJumpToTheEnd) {
  const Ref<Tween> tween = To(10, 1).SetEase(Ease::Linear).OnComplete([this] { Note("killed"); });
  stage.Step(0.5f);
  Kill(tween);
  // The Ref is empty by now, so the second call does nothing.
  Kill(tween);
  stage.Step(1);
  EXPECT_FLOAT_EQ(value, 5);
  To(7, 1).OnComplete([this] { Note("completed"); }).Complete();
  EXPECT_EQ(value, 7);
  To(9, 1);
  KillTweens(owner);
  stage.Step(1);
  EXPECT_EQ(value, 7);
  EXPECT_THAT(notes, ElementsAre("completed"));
}

TEST_F(Tweens, PauseWithTheGameUnlessTheyUseRealTime) {
  float real = 0;
  To(1, 0.5f);
  TweenTo<float>(owner, [&] { return real; }, [&](float v) { real = v; }, 1, 0.5f).SetRealTime();
  Clock::SetTimeScale(0);
  stage.Steps(2, 0.5f);
  EXPECT_EQ(value, 0);
  EXPECT_EQ(real, 1);
}

TEST_F(Tweens, CanEndTheirTargetOrStartOthers) {
  auto& box = GameObject::Create("box");
  MoveTo(box.GetTransform(), {1, 0, 0}, 0.1f).OnComplete([&] {
    // Also kills the tween whose callback this is, before its target goes.
    KillTweens(box.GetTransform());
    box.Destroy();
    // Belongs to the fixture's owner, so it outlives the box; it first moves in the next step.
    To(1, 0.1f).OnComplete([this] { Note("second"); });
  });
  ScaleTo(box.GetTransform(), 2, 10);
  stage.Steps(5, 0.2f);
  EXPECT_THAT(notes, ElementsAre("second"));
}

TEST_F(Tweens, Loop) {
  const Ref<Tween> yoyo = To(1, 1).SetEase(Ease::Linear).SetLoops(-1, LoopStyle::Yoyo);
  stage.Step(1.25f);
  // A quarter of the way back from 1.
  EXPECT_FLOAT_EQ(value, 0.75f);
  stage.Step(1);
  EXPECT_FLOAT_EQ(value, 0.25f);
  // From 2.25 back to 0.5, through two loops in reverse.
  yoyo->JumpTo(0.5f);
  EXPECT_FLOAT_EQ(value, 0.5f);
  Kill(yoyo);
  value = 0;
  To(1, 1).SetEase(Ease::Linear).SetLoops(3, LoopStyle::Incremental);
  stage.Step(2.5f);
  // Two full loops add 2, and half of the third adds 0.5.
  EXPECT_FLOAT_EQ(value, 2.5f);
  stage.Step(1);
  EXPECT_EQ(value, 3);
}

TEST_F(Tweens, FromAStartValueEndAtTheOriginalOne) {
  value = 4;
  TweenFrom<float>(owner, [this] { return value; }, [this](float v) { value = v; }, 1, 1).SetDelay(1);
  // Already at the start value, without a step and in spite of the delay.
  EXPECT_EQ(value, 1);
  stage.Step(3);
  EXPECT_EQ(value, 4);
}

TEST_F(Tweens, RunOneAfterAnotherInASequence) {
  auto& sequence = NewSequence(owner);
  sequence.Append(To(10, 1).SetEase(Ease::Linear))
      .AppendCallback([this] { Note("top"); })
      .AppendInterval(1)
      .Append(To(0, 1).SetEase(Ease::Linear).OnComplete([this] { Note("down"); }))
      .InsertCallback(0, [this] { Note("go"); })
      .OnComplete([this] { Note("end"); });
  // The tweens take 0 to 1 and 2 to 3, with the interval between them.
  EXPECT_FLOAT_EQ(sequence.Duration(), 3);
  stage.Step(0.5f);
  EXPECT_FLOAT_EQ(value, 5);
  stage.Step(1);
  EXPECT_EQ(value, 10);
  // "go" was added last but lies at 0, so it comes first.
  EXPECT_THAT(notes, ElementsAre("go", "top"));
  stage.Step(1);
  // The second tween reads its start at its turn, and finds the 10 left by the first.
  EXPECT_FLOAT_EQ(value, 5);
  stage.Step(1);
  EXPECT_EQ(value, 0);
  // Parts complete while the sequence is being shown, hence before its own OnComplete.
  EXPECT_THAT(notes, ElementsAre("go", "top", "down", "end"));
}

// With rounded times, a part may seem to last a little longer than its sequence.
TEST_F(Tweens, EveryPartOfASequenceCompletes) {
  int completed = 0;
  for (int i = 0; i < 100; ++i) {
    const float at = 0.01f * static_cast<float>(i);
    // The sequence keeps its end as a float sum, while the tween reckons delay and loops in
    // double; the uneven numbers make the two differ by rounding.
    NewSequence(owner).Insert(at, To(1, 0.1f).SetDelay(at / 3).SetLoops(3).OnComplete([&] { ++completed; }));
  }
  stage.Steps(120);
  EXPECT_EQ(completed, 100);
}

TEST_F(Tweens, ALongFrameSkipsNoCallbackOfALoopingSequence) {
  NewSequence(owner).Append(To(1, 0.5f)).AppendCallback([this] { Note("a"); }).SetLoops(3);
  stage.Step(1.2f);
  // At 1.2 the ends at 0.5 and 1 have been passed, the one at 1.5 has not.
  EXPECT_THAT(notes, ElementsAre("a", "a"));
  stage.Step(5);
  EXPECT_THAT(notes, ElementsAre("a", "a", "a"));
  EXPECT_EQ(value, 1);
}

TEST_F(Tweens, ShakesReturnToTheirStart) {
  auto& place = GameObject::Create("box").GetTransform();
  place.SetLocalPosition({1, 2, 3});
  ShakePosition(place, 0.5f, 1);
  ShakeRotation(place, 0.5f, 20);
  // Swings last 0.1 seconds here, so this is within the first one, where the offset is not zero
  // whatever the random direction.
  stage.Step(0.07f);
  EXPECT_FALSE(place.LocalPosition() == Vec3(1, 2, 3));
  EXPECT_NE(place.LocalRotation(), 0);
  stage.Step(1);
  EXPECT_TRUE(Same(place.LocalPosition(), Vec3(1, 2, 3)));
  EXPECT_EQ(place.LocalRotation(), 0);
}

TEST(Ease, RunsFromZeroToOne) {
  // Relies on OutElastic being the last value of the enum: an ease added after it would not be
  // tested.
  for (int i = 0; i <= static_cast<int>(Ease::OutElastic); ++i) {
    EXPECT_NEAR(Eased(static_cast<Ease>(i), 0), 0, 0.001) << i;
    EXPECT_NEAR(Eased(static_cast<Ease>(i), 1), 1, 0.001) << i;
  }
}

}  // namespace
}  // namespace engine
