#include "gameplay/character_effects_view.h"

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"

namespace gameplay {

REGISTER_COMPONENT(CharacterEffectsView);

void CharacterEffectsView::Wire(const CharacterBody& body) {
  const auto hasTakenOff = [](MotionKind kind, const ContactProbe::Found& ground) {
    return (kind == MotionKind::Jump || kind == MotionKind::Hop) && ground;
  };
  engine::CombineLatest(body.AnimationKind, body.Contacts.Ground).Where(hasTakenOff).Subscribe(*this, [this] {
    _takeoffDust->Play();
  });

  body.Events.Subscribe(*this, [this](const CharacterEvent& event) {
    if (std::holds_alternative<SettleEvent>(event)) _stars->Play();
  });

  const auto isOnGround = [](MotionKind kind, bool isGrounded) {
    return isGrounded && (kind == MotionKind::Idle || kind == MotionKind::Walk || kind == MotionKind::Dig ||
                          kind == MotionKind::Halted);
  };
  engine::CombineLatest(body.AnimationKind, body.Contacts.Grounded)
      .Select(isOnGround)
      .DistinctUntilChanged()
      .Subscribe(*this, [this](bool isNowOnGround) { OnGroundChanged(isNowOnGround); });
}

void CharacterEffectsView::OnGroundChanged(bool isOnGround) {
  constexpr double LeastFlight = 0.5;  // seconds; small hops raise no dust
  const double now = engine::Clock::GameTime();
  if (isOnGround && now > _lastChange + LeastFlight) _groundDust->Play();
  if (isOnGround || _isOnGround) _lastChange = now;
  _isOnGround = isOnGround;
}

}  // namespace gameplay
