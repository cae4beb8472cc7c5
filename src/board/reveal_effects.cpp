/*
 * Runs two pooled digging effects as timed routines. Each Play ends the routine of an earlier one,
 * sets the pose for the direction and starts hidden; the routine then waits, shows the effect and
 * moves it on. The debris returns to its pool when its time is up, while the mask effect keeps its
 * last frame until Stop. Directions other than down, left and right throw before anything is
 * changed.
 */
#include "board/reveal_effects.h"

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/streams/waits.h"
#include "engine/tween/tween.h"

namespace board {

using engine::Clock;
using engine::MaskInteraction;
using engine::Seconds;
using engine::Until;
using engine::Vec3;
using foundation::Direction;

REGISTER_COMPONENT(TimedAnimatorEffect);
REGISTER_COMPONENT(MaskRevealEffect);

namespace {

// Returns a reference to one of its arguments, so a result that is kept must come from something
// that lives on, such as a member.
template <class T>
const T& Choose(Direction direction, const T& down, const T& left, const T& right) {
  if (direction == Direction::Down) return down;
  if (direction == Direction::Left) return left;
  if (direction == Direction::Right) return right;
  throw engine::OutOfRangeError("there is no digging in direction " + std::to_string(static_cast<int>(direction)));
}

}  // namespace

// --- TimedAnimatorEffect

void TimedAnimatorEffect::Play(engine::Vec2Int cell, Direction direction, float delay, float duration) {
  const Placement& placement = Choose(direction, _down, _left, _right);
  WhileSpawned().Clear();
  GetTransform().SetPosition(Vec3(engine::Vec2(cell)) + placement.Offset);
  _visual->GetObject().SetActive(false);
  _visual->SetLocalScale({placement.FlipX ? -1.f : 1.f, 1});
  _visual->SetLocalRotation(placement.Angle);
  _isSkipped = false;
  Run(RunAsync(WhileSpawned(), *this, delay, duration));
}

engine::Task<> TimedAnimatorEffect::RunAsync(engine::Owner& /*use*/, TimedAnimatorEffect& effect, float delay,
                                             float duration) {
  co_await Seconds(delay);
  // Skip is read only here: the effect still waits out its delay, and a later Skip changes
  // nothing.
  if (!effect._isSkipped) {
    effect._visual->GetObject().SetActive(true);
    // The exit is part of the visible time: with delay 1 and duration 2 the effect shows for 3
    // seconds in all, and the last _exitTime of them is the exit.
    co_await Seconds(delay + duration - effect._exitTime);
    effect._animator->SetTrigger("exit");
    co_await Seconds(effect._exitTime);
  }
  effect.Despawn();
}

// --- MaskRevealEffect

void MaskRevealEffect::Play(const Targets& targets, Direction direction, Calls calls, float playTime,
                            float firstDelay) {
  GetTransform().SetLocalRotation(Choose(direction, 0.f, -90.f, 90.f));  // drawn for digging down
  GetTransform().SetPosition(targets[0]->GetTransform().Position());
  _targets = targets;
  _direction = direction;
  // Needs _direction, which selects the layers, and undoes a FadeOut from an earlier use.
  SetAlpha(1);
  SetVisible(false);
  _routine.Clear();
  Run(RunAsync(_routine, std::move(calls), playTime, firstDelay));
}

engine::Task<> MaskRevealEffect::RunAsync(engine::Scope& /*use*/, Calls calls, float playTime, float firstDelay) {
  // Taken before the wait, so that a late wake-up shortens the first frame instead of shifting all
  // of them.
  const double start = Clock::GameTime() + firstDelay;
  if (firstDelay > 0) co_await Seconds(firstDelay);
  calls.OnStart();
  SetVisible(true);
  SetMaskInteraction(MaskInteraction::VisibleOutside);
  const int count = static_cast<int>(_frames.size());
  // With a playTime of 0.6 and six frames, frame 0 is due to end 0.1 after the start and frame 5
  // at 0.6.
  for (int i = 0; i < count; ++i) {
    ShowFrame(_frames[static_cast<std::size_t>(i)]);
    if (calls.OnFrame) calls.OnFrame(i, count);
    // Measured from the start: with few frames a second each wait ends late, and the character would arrive first.
    co_await Until([due = start + playTime * (i + 1) / count] { return Clock::GameTime() >= due; });
  }
  calls.OnEnd();
}

void MaskRevealEffect::ShowFrame(const Frame& frame) {
  if (_direction == Direction::Down) {
    _downA->SetSprite(frame.DownA);
    _downB->SetSprite(frame.DownB);
  } else {
    _sidewaysA->SetSprite(frame.SidewaysA);
    _sidewaysB->SetSprite(frame.SidewaysB);
  }
  _mask->SetSprite(frame.Mask);
}

void MaskRevealEffect::SetAlpha(float alpha) {
  const bool isDown = _direction == Direction::Down;
  (isDown ? _downA : _sidewaysA)->SetAlpha(alpha);
  (isDown ? _downB : _sidewaysB)->SetAlpha(alpha);
}

void MaskRevealEffect::FadeOut(float seconds) {
  // Starts from 1 whatever the present alpha is. Only the crumbs fade; the mask goes on hiding the
  // block.
  engine::TweenTo<float>(WhileSpawned(), [] { return 1.f; }, [this](float alpha) { SetAlpha(alpha); }, 0, seconds);
}

void MaskRevealEffect::SetVisible(bool isVisible) {
  _rootDown->SetActive(isVisible && _direction == Direction::Down);
  _rootSideways->SetActive(isVisible && _direction != Direction::Down);
  _mask->GetObject().SetActive(isVisible);
}

void MaskRevealEffect::SetMaskInteraction(MaskInteraction interaction) {
  for (const auto& target : _targets) {
    if (target) target->SetMaskInteraction(interaction);
  }
}

void MaskRevealEffect::Stop() { Despawn(); }

// The cleanup is here and not in Stop, so that a return to the pool by another way restores the
// targets, too. The routine ends first, so it cannot mask them again.
void MaskRevealEffect::OnDespawned() {
  _routine.Clear();
  SetVisible(false);
  SetMaskInteraction(MaskInteraction::None);
}

}  // namespace board
