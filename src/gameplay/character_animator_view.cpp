/*
 * Drives the figure from the character's body and movement streams. Wire must run when the context
 * holds both a body and an intent, and ties its subscriptions to the view. Lasting conditions go
 * to the animator as bools and numbers, while single events pass through OnEvent, which drops
 * quick repeats, to HandleEvent. Two opacities, presence and shelter, fade separately and are
 * combined in FadeTo. The skin follows two flags that SetSkinFlags compares with their last
 * values.
 */
#include "gameplay/character_animator_view.h"

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/streams/timer.h"
#include "engine/tween/transform_tweens.h"
#include "foundation/views/tween_visibility.h"

namespace gameplay {

using engine::CombineLatest;
using engine::Vec2;
using foundation::TweenVisibility;

REGISTER_COMPONENT(CharacterAnimatorView);

void CharacterAnimatorView::Wire(CharacterContext& context, foundation::ReactiveStateModel& controls) {
  auto& body = *context.Body.Value();
  BindMotion(body, *context.Intent.Value()->Movement);
  BindPushing(body, *context.Intent.Value()->Movement);
  BindFlight(body);
  BindShelter(*body.Status);
  CombineLatest(body.Status->Count, body.FlightEnabled).Subscribe(*this, [this](int count, bool canFly) {
    SetSkinFlags(count > 1, canFly);
  });
  body.Facing.Subscribe(*this, [this](bool isRight) { SetFacing(isRight); });
  body.Events.Subscribe(*this, [this](const CharacterEvent& event) { OnEvent(event); });
  // The way back to 1 is SwitchEvent{false} or the next PlaceCommand.
  body.AnimationKind.Where([](MotionKind kind) { return kind == MotionKind::Arriving; }).Subscribe(*this, [this] {
    FadeTo(_presence, 0);  // until it steps out
  });
  context.PlaceCommand.Subscribe(*this, [this] {
    FadeTo(_presence, 1);
    // Changes the outfit without the usual delay: game time stands still until the shutter opens.
    _pendingSkin.Clear();
    ShowSkin();
    _labelRoot->SetLocalScale({});
  });
  _statusBubble->Wire(body.Hints, context.HintSource, controls, context.PlaceCommand.AsUnit());
}

void CharacterAnimatorView::BindMotion(const CharacterBody& body, const world::BodyStateModel& movement) {
  const auto follow = [this](const char* name, const engine::Stream<bool>& source) {
    source.DistinctUntilChanged().Subscribe(*this, [this, name](bool value) { _figure->SetBool(name, value); });
  };
  body.AnimationKind.Subscribe(*this, [this](MotionKind kind) { _figure->SetInteger("kind", static_cast<int>(kind)); });
  body.DigAxis.Subscribe(*this, [this](int axis) { _figure->SetInteger("digAxis", axis); });
  follow("halted", body.Status->IsDepleted);
  follow("standing",
         CombineLatest(body.Contacts.Grounded, movement.RelativeVelocity).Select([](bool isGrounded, Vec2 velocity) {
           return isGrounded && std::abs(velocity.y) < 0.05f;
         }));
  // A wish to move is not enough: in a jump or a dig the stick may be pushed as well.
  follow("walking", CombineLatest(movement.TargetVelocity, body.AnimationKind).Select([](Vec2 wanted, MotionKind kind) {
    return std::abs(wanted.x) > 0.25f && kind == MotionKind::Walk;
  }));
  movement.RelativeVelocityRatio.Subscribe(*this,
                                           [this](Vec2 ratio) { _figure->SetFloat("speed", std::abs(ratio.x)); });
  engine::Interval(0.5f).Subscribe(*this, [this] { _figure->SetFloat("idle", engine::Random::Value()); });
}

// Pushing takes three things at once: a wish to move, a speed that falls short of it, and a wall
// on the side it faces. A low speed alone also occurs when the character is just setting off.
void CharacterAnimatorView::BindPushing(const CharacterBody& body, const world::BodyStateModel& movement) {
  using Found = ContactProbe::Found;
  const auto hasWallAhead = CombineLatest(body.Contacts.Left, body.Contacts.Right, body.Facing)
                                .Select([](const Found& left, const Found& right, bool isFacingRight) {
                                  return static_cast<bool>(isFacingRight ? right : left);
                                })
                                .DistinctUntilChanged();
  // The loss of the wall counts at once, past the throttle that finding one goes through, so the
  // pushing pose ends without a delay.
  hasWallAhead.Where([](bool hasWall) { return !hasWall; }).Subscribe(*this, [this] { _isBlocked.Set(false); });
  hasWallAhead.Throttle(0.2f).Subscribe(*this, [this](bool hasWall) { _isBlocked.Set(hasWall); });

  const auto isHeldUp =
      CombineLatest(movement.RelativeVelocity, movement.TargetVelocity).Select([](Vec2 velocity, Vec2 wanted) {
        // With 2 wanted, 1.9 is below 1.96 and counts as held up, while 1.97 passes as full speed.
        return std::abs(wanted.x) > 0.1f && std::abs(velocity.x) < 0.98f * std::abs(wanted.x);
      });
  CombineLatest(isHeldUp, _isBlocked).Subscribe(*this, [this](bool isHeldUp, bool isBlocked) {
    _figure->SetBool("pushing", isHeldUp && isBlocked);
  });
}

void CharacterAnimatorView::BindFlight(const CharacterBody& body) {
  const auto isFlying = [&body] { return body.AnimationKind.Value() == MotionKind::Fly; };
  _labelRoot->SetLocalScale({});
  engine::Interval(1).Where(isFlying).Subscribe(*this, [this, &body] { ShowRemaining(body); });
  body.AnimationKind.Select(isFlying).DistinctUntilChanged().Subscribe(*this, [this, &body](bool isFlyingNow) {
    if (isFlyingNow) {
      // Fills the label before it pops up; the timer's next tick may be up to a second away and
      // would leave an old number in view.
      ShowRemaining(body);
      TweenVisibility::Pop(*_labelRoot);
      _flyParticles->Play();
    } else {
      TweenVisibility::ScaleHide(*_labelRoot);
      _flyParticles->Stop();
    }
  });
}

void CharacterAnimatorView::ShowRemaining(const CharacterBody& body) {
  const auto control = body.FlightControl.Value();
  // Rounded up: 2.1 seconds show as 3, and 0 appears only when no time is left.
  if (control) _label->SetText(std::to_string(engine::CeilToInt(control->Remaining().Value())));
}

// After a blow that it survives, the character cannot be hurt for a while, and blinks.
void CharacterAnimatorView::BindShelter(const world::HitReceiverModel& status) {
  constexpr float Faint = 0.35f;
  engine::Interval(0.3f).Where([&status] { return status.IsBlocked.Value(); }).Subscribe(*this, [this] {
    // Swings between two levels: from 1 it goes to 0.35, and from there, being under 0.7, back to
    // 1. A fade takes 0.25 seconds and so ends before the next tick at 0.3.
    FadeTo(_shelter, _shelter.Alpha < 0.7f ? 1 : Faint);
  });
  // Shelter can end in the faint half of a blink, which would otherwise stay.
  status.IsBlocked.Changes().Where([](bool isSheltered) { return !isSheltered; }).Subscribe(*this, [this] {
    FadeTo(_shelter, 1);
  });
}

void CharacterAnimatorView::FadeTo(Opacity& opacity, float alpha) {
  engine::Kill(opacity.Fade);
  const auto set = [this, &opacity](float now) {
    opacity.Alpha = now;
    // Hidden at 0 and sheltered at 1 gives 0, so blinking cannot reveal a character that is away.
    const float shown = engine::Min(_presence.Alpha, _shelter.Alpha);
    for (auto* const part : _figure->GetObject().FindAllInChildren<engine::Fadable>(true)) part->SetAlpha(shown);
  };
  // Starts from the present alpha, so a fade cut short turns back without a jump. The tween keeps
  // a reference to opacity, which therefore has to live as long as the view.
  opacity.Fade = engine::TweenTo<float>(*this, [&opacity] { return opacity.Alpha; }, set, alpha, 0.25f);
}

void CharacterAnimatorView::OnEvent(const CharacterEvent& event) {
  constexpr double Rest = 1.5;  // seconds; a held stick repeats these in every step
  const bool isRepeated = std::holds_alternative<BumpEvent>(event) || std::holds_alternative<GestureEventA>(event);
  const double now = engine::Clock::GameTime();
  // With a bump at 10.0, one at 11.0 is dropped and one at 11.5 passes, since dropped events do
  // not renew the time. Another kind of event in between lets a repeat through at once; a bump in
  // another direction does not, as only the index is compared.
  if (isRepeated && event.index() == _lastEvent && now - _lastEventTime < Rest) return;
  _lastEvent = event.index();
  _lastEventTime = now;
  HandleEvent(event);
}

void CharacterAnimatorView::HandleEvent(const CharacterEvent& event) {
  auto& figure = *_figure;
  if (std::holds_alternative<GestureEventA>(event)) {
    figure.SetTrigger("shrug");
  } else if (std::holds_alternative<GestureEventB>(event)) {
    figure.SetTrigger("joy");
  } else if (std::holds_alternative<GestureEventC>(event)) {
    figure.SetTrigger("wave");
  } else if (std::holds_alternative<GestureEventD>(event)) {
    figure.SetTrigger("reach");
  } else if (const auto* toss = std::get_if<GestureEventE>(&event)) {
    figure.SetTrigger(toss->Kind == ThrowKind::Up ? "throwUp" : "throw");
  } else if (const auto* bump = std::get_if<BumpEvent>(&event)) {
    if (bump->Where != Direction::Up) figure.SetTrigger(bump->Where == Direction::Down ? "bumpDown" : "bumpSide");
  } else if (const auto* use = std::get_if<UseEvent>(&event)) {
    figure.SetInteger("useKind", use->Kind);
    figure.SetFloat("speed", std::abs(use->Speed));
  } else if (const auto* landing = std::get_if<LandingEvent>(&event)) {
    figure.SetFloat("landing", landing->Height);
  } else if (const auto* look = std::get_if<FaceEvent>(&event)) {
    SetFacing(look->IsRight);
  } else if (const auto* change = std::get_if<SwitchEvent>(&event)) {
    FadeTo(_presence, change->IsGone ? 0 : 1);
  }
}

void CharacterAnimatorView::SetFacing(bool isRight) {
  // Facing and FaceEvent both end here, so a turn to the side already shown must not trigger
  // again.
  if (std::exchange(_isFacingRight, isRight) == isRight) return;
  _figure->SetTrigger(isRight ? "turnRight" : "turnLeft");
  engine::Kill(_turn);
  _turn = engine::ScaleXTo(*_turning, isRight ? 1.f : -1.f, _flipDelay);
}

void CharacterAnimatorView::SetSkinFlags(bool isGuarded, bool canFly) {
  if (isGuarded == _isGuarded && canFly == _canFly) return;
  // If both flags differ, the helmet's motion is the one that plays; the skin still takes in both.
  const bool isHelmet = isGuarded != _isGuarded;
  const bool isGain = isHelmet ? isGuarded : canFly;
  _isGuarded = isGuarded;
  _canFly = canFly;
  if (isHelmet) {
    _figure->SetTrigger(isGain ? "helmetOn" : "helmetOff");
  } else {
    _figure->SetTrigger(isGain ? "steamPackOn" : "steamPackOff");
  }
  // Drops an earlier wait. If the guard goes and flight follows 0.2 seconds later, the first timer
  // would otherwise show the final skin after 0.1 seconds instead of 0.3.
  _pendingSkin.Clear();
  engine::Timer(isGain ? 0 : 0.3f).Subscribe(_pendingSkin, [this] { ShowSkin(); });
}

void CharacterAnimatorView::ShowSkin() {
  _figure->GetObject().Get<engine::Skeleton>().SetSkin(_isGuarded && _canFly ? "guardedFlyer"
                                                       : _isGuarded          ? "guarded"
                                                       : _canFly             ? "flyer"
                                                                             : "plain");
}

}  // namespace gameplay
