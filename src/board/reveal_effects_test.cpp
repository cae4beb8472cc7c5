/*
 * Plays the two effects from the game's pools on a stage that is stepped by hand, and compares the
 * result with the timing worked out from the arguments. The debris is recorded as one character a
 * step, the mask effect as a list of its calls. One mask effect is played several times before
 * Stop, so a new Play must end the earlier one.
 */
#include "board/reveal_effects.h"

#include <gmock/gmock.h>

#include "app/pools/pool_runner.h"
#include "app/pools/pool_settings.h"
#include "engine/assets/assets.h"
#include "engine/base/errors.h"
#include "engine/objects/stage.h"

namespace board {
namespace {

using namespace engine;
using app::PooledObjectState;
using foundation::Direction;
using testing::ElementsAre;

template <class T>
T& Spawn(const char* pool) {
  return *Assets::Find<app::PoolSettings>(pool)->GetRunner().Spawn<T>();
}

// Each frame lasts a tenth of a second.
TEST(TimedAnimatorEffect, AppearsAfterItsDelayAndDisappearsBeforeItsEnd) {
  for (const bool isSkipped : {false, true}) {
    Stage stage;
    auto& dust = Spawn<TimedAnimatorEffect>("effects/dust_pool");
    dust.Play({3, 4}, Direction::Down, 1, 2);
    // Searches inactive children too, as Play has just hidden the visual.
    const auto& animator = *dust.GetObject().FindInChildren<Animator>(true);
    if (isSkipped) dust.Skip();
    std::string shown;
    for (int i = 0; i < 45; ++i) {
      stage.Step(0.1f);
      shown += dust.State() != PooledObjectState::Spawned ? ' '
               : !animator.GetObject().IsActive()         ? '.'
                                                          : animator.State()[0];
    }
    // The tenth step reaches the delay of 1 second, hence nine dots. The next 1 + 2 seconds are 30
    // steps, 26 + 4, and 6 of the 45 remain. A skipped effect is gone from the tenth step on.
    const std::string waits(9, '.');
    EXPECT_EQ(shown,
              isSkipped ? waits + std::string(36, ' ') : waits + std::string(26, 'f') + "eeee" + std::string(6, ' '));
  }
}

TEST(MaskRevealEffect, ShowsItsFramesInOrder) {
  Stage stage;
  auto& dig = Spawn<MaskRevealEffect>("effects/dig_pool");
  MaskRevealEffect::Targets targets;
  for (auto& target : targets) target = GameObject::Create("part").Add<SpriteRenderer>();
  std::vector<std::string> heard;
  const auto play = [&](float delay) {
    heard.clear();
    dig.Play(targets, Direction::Right,
             {[&] { heard.push_back("start"); },
              [&](int frame, int count) { heard.push_back(std::to_string(frame) + "/" + std::to_string(count)); },
              [&] { heard.push_back("end"); }},
             0.6f, delay);
  };
  play(1);
  stage.Steps(9, 0.1f);
  EXPECT_THAT(heard, ElementsAre());
  EXPECT_EQ(targets[1]->GetMaskInteraction(), MaskInteraction::None);

  play(0);
  EXPECT_EQ(dig.GetTransform().Rotation(), 90);
  EXPECT_EQ(targets[1]->GetMaskInteraction(), MaskInteraction::VisibleOutside);
  // Slightly more than a tenth, so that rounding does not leave a frame due just after its step:
  // 0.303 seconds reach frame 3.
  stage.Steps(3, 0.101f);
  EXPECT_THAT(heard, ElementsAre("start", "0/6", "1/6", "2/6", "3/6"));
  stage.Steps(10, 0.1f);
  EXPECT_EQ(heard.back(), "end");
  play(0.1f);
  // This makes 0.75 seconds, past the 0.1 + 0.6 at which the last frame ends.
  stage.Steps(3, 0.25f);
  EXPECT_EQ(heard.back(), "end") << "also with few frames a second";
  dig.Stop();
  EXPECT_EQ(targets[1]->GetMaskInteraction(), MaskInteraction::None);
  EXPECT_EQ(dig.State(), PooledObjectState::Idle);
  EXPECT_THROW(dig.Play(targets, Direction::Up, {}, 1, 0), OutOfRangeError);
}

}  // namespace
}  // namespace board
