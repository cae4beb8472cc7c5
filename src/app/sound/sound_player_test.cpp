/*
 * Checks SoundPlayer by what its AudioSource does: whether it plays, at which position and how
 * loud. Time moves on when a test steps the stage, and the player reacts to it in Update, so most
 * tests use Pass, which does both in that order. Players of one test often share the fixture's
 * source, so the source is stopped, or one player switched off, before the next check.
 */
#include "app/sound/sound_player.h"

#include <gmock/gmock.h>

#include "engine/base/random.h"
#include "engine/graphics/camera.h"
#include "engine/objects/stage.h"

namespace app {
namespace {

using engine::AudioClip;

// The clips differ in length, 2 seconds for the bell and 1 for the drum, so a test can tell by the
// time a sound lasts which of them was played.
struct ASoundPlayer : testing::Test {
  // The fixed seed makes random choices the same in each run; the bounds for probabilities below
  // rely on that.
  ASoundPlayer() { engine::Random::Seed(1); }

  // The stage steps first, so that Update already sees the new time and the source's new state.
  void Pass(SoundPlayer& player, float seconds) {
    stage.Step(seconds);
    player.Update();
  }

  engine::Stage stage;
  AudioClip bell{"bell", 2}, drum{"drum", 1};
  engine::AudioSource& source = engine::GameObject::Create("bell").Add<engine::AudioSource>();
};

TEST_F(ASoundPlayer, WaitsForItsDelayAndThenItsCooldown) {
  SoundPlayer player({.Type = SoundType::OneShot, .Clips = {drum}, .Cooldown = 1, .Delay = 0.5f}, source);
  // Delay and cooldown add up to 1.5 seconds after the first trigger: the second trigger comes at
  // 1.4 and is ignored, the third at 1.6 and is heard. The source counts as playing right after a
  // trigger, even while the delay runs.
  const std::pair<float, bool> steps[] = {{0, true}, {1.4f, false}, {0.2f, true}};
  for (const auto& [seconds, isHeard] : steps) {
    Pass(player, seconds);
    // Without this, a sound from an earlier step could pass for one that this trigger started.
    source.Stop();
    player.Trigger();
    EXPECT_EQ(source.IsPlaying(), isHeard) << seconds;
  }
}

TEST_F(ASoundPlayer, PlaysWithItsProbability) {
  // A chance of 0 must play each time, just as 100 does. For 30, about 300 of 1000 triggers are
  // expected, with 50 allowed either way.
  const std::tuple<int, int, int> cases[] = {{0, 1000, 1000}, {100, 1000, 1000}, {30, 250, 350}};
  for (const auto& [chance, least, most] : cases) {
    SoundPlayer player({.Clips = {bell}, .Chance = chance, .Cooldown = 0}, source);
    int heard = 0;
    for (int i = 0; i < 1000; ++i) {
      source.Stop();
      player.Trigger();
      heard += source.IsPlaying();
    }
    EXPECT_GE(heard, least) << chance;
    EXPECT_LE(heard, most) << chance;
  }
  // Triggers that played nothing did not start the cooldown.
  SoundPlayer rare({.Clips = {bell}, .Chance = 10, .Cooldown = 1000}, source);
  source.Stop();
  // No time passes in this loop, so a cooldown started by a miss would block the triggers after
  // it. At 10 percent, 1000 misses in a row are practically impossible.
  for (int i = 0; i < 1000 && !source.IsPlaying(); ++i) rare.Trigger();
  EXPECT_TRUE(source.IsPlaying());
}

TEST_F(ASoundPlayer, ResumesWhereItWasSwitchedOff) {
  SoundPlayer player({.Clips = {bell}}, source);
  SoundPlayer fromStart({.Clips = {bell}, .RestartsOnResume = true}, source);
  player.Switch(true);
  Pass(player, 0.5f);
  player.Switch(false);
  // Longer than the bell itself, so the position must have been held, not run on.
  Pass(player, 5);
  EXPECT_FALSE(source.IsPlaying());
  player.Switch(true);
  EXPECT_EQ(source.Time(), 0.5f);
  // Both players use the same source, which stands at 0.5 here; the second one must go back to 0
  // in spite of that.
  player.Switch(false);
  fromStart.Switch(true);
  EXPECT_EQ(source.Time(), 0);
}

TEST_F(ASoundPlayer, PausesByItselfUnlessItIsSwitchedOnAgain) {
  SoundPlayer player({.Clips = {bell}, .Loops = true, .AutoPause = 1}, source);
  player.Switch(true);
  Pass(player, 0.8f);
  // Starts the second of AutoPause anew. Without it the sound would stop at 1 second, before the
  // check at 1.6; with it, the limit is passed at 0.8 + 0.3 = 1.1 after this call.
  player.Switch(true);
  Pass(player, 0.8f);
  EXPECT_TRUE(source.IsPlaying());
  Pass(player, 0.3f);
  EXPECT_FALSE(source.IsPlaying());
}

TEST_F(ASoundPlayer, GetsLouder) {
  SoundPlayer player({.Clips = {bell}, .FadeIn = 2}, source);
  player.Trigger();
  EXPECT_EQ(source.Volume(), 0);
  Pass(player, 0.5f);
  // 0.5 of 2 seconds is a quarter of the way; after 2.5 seconds the volume must stay at 1.
  EXPECT_FLOAT_EQ(source.Volume(), 0.25f);
  Pass(player, 2);
  EXPECT_EQ(source.Volume(), 1);
}

TEST_F(ASoundPlayer, PlaysListsWithPausesAndWithoutRepeating) {
  SoundPlayer player({.Type = SoundType::Playlist, .Clips = {bell, drum}, .MinPause = 1, .MaxPause = 1}, source);
  player.Switch(true);
  std::vector<int> spans{0};  // of sound and silence in turn, in quarters of a second
  // Each quarter second is added to the last span, after a change of state has opened a new one.
  // The loop ends when the ninth span opens, so the first eight are complete.
  for (bool wasHeard = true; spans.size() < 9; ++spans.back()) {
    Pass(player, 0.25f);
    if (source.IsPlaying() != wasHeard) spans.push_back(0);
    wasHeard = source.IsPlaying();
  }
  const int first = spans[0] > 5 ? 8 : 4;  // the bell or the drum
  for (std::size_t i = 2; i < 8; ++i) {
    // Odd spans are pauses of 4 quarters. With two clips and no repeats the sounds alternate: if
    // the bell (8) came first, spans 2 and 6 are the drum (12 - 8 = 4) and span 4 is the bell
    // again. Sampling in quarters can be off by 1.
    EXPECT_NEAR(spans[i], i % 2 == 1 ? 4 : i % 4 == 0 ? first : 12 - first, 1) << i;
  }
}

TEST_F(ASoundPlayer, ContinuesTheScaleOfOthersUnlessTheyPausedForLong) {
  const SoundEntry coin{.Type = SoundType::Scale, .Clips = {drum, bell}, .Cooldown = 0};  // the bell rings longer
  SoundPlayer first(coin, engine::GameObject::Create("coin").Add<engine::AudioSource>()), second(coin, source);
  stage.Step(5);
  first.Trigger();
  // The drum played by the first player makes the second go on to the bell after 0.5 seconds.
  // After the longer pause it begins with the drum again.
  for (const auto& [pause, isBell] : {std::pair(0.5f, true), std::pair(3.f, false)}) {
    stage.Step(pause);
    second.Trigger();
    // By now the drum has ended and the bell has not, so IsPlaying tells which one it was.
    stage.Step(1.1f);
    EXPECT_EQ(source.IsPlaying(), isBell) << pause;
  }
}

TEST_F(ASoundPlayer, FadesOutsideTheViewButKeepsPlaying) {
  const engine::Rect view = engine::GameObject::Create("camera").Add<engine::Camera>().View();
  SoundPlayer player({.Clips = {bell}, .Loops = true, .Reach = 8}, source);
  player.Switch(true);
  // Distances are from the right edge of the view. Halfway through a reach of 8 the volume is (1 -
  // 4/8) squared, or 0.25; beyond it the sound is silent but still playing, and Update keeps
  // returning true.
  for (const auto& [away, volume] : {std::pair(-1.f, 1.f), {4, 0.25f}, {9, 0}, {0, 1}}) {
    source.GetTransform().SetPosition(engine::Vec2(view.High().x + away, 0));
    stage.Step(0.1f);
    EXPECT_TRUE(player.Update());
    EXPECT_NEAR(source.Volume(), volume, 0.001f) << away;
  }
  player.Switch(false);
  EXPECT_FALSE(player.Update()) << "nothing is left to do";
}

TEST_F(ASoundPlayer, StopsWhenItsListIsEmptied) {
  SoundPlayer player({.Type = SoundType::Playlist}, source);
  // Switching a playlist without clips off or on must do no harm and play nothing.
  player.Switch(false);
  player.Switch(true);
  EXPECT_FALSE(source.IsPlaying());
  player.SetClips({drum});
  player.Switch(true);
  EXPECT_TRUE(source.IsPlaying());
  player.SetClips({});
  // The drum is over after the first pass; the second gives the player another chance to pick a
  // clip from the empty list.
  Pass(player, 1.5f);
  Pass(player, 1.5f);
  EXPECT_FALSE(source.IsPlaying());
}

}  // namespace
}  // namespace app
