#include "world/hits/impacts.h"

#include "engine/assets/component_type.h"
#include "engine/base/log.h"
#include "world/hits/hit_receiver.h"

namespace world {

REGISTER_COMPONENT(LandingSignal);
REGISTER_COMPONENT(ImpactDetector);
REGISTER_COMPONENT(ImpactHitRelay);

void LandingSignal::FixedUpdate() {
  const float height = _history.PushAndFallHeight(Get<engine::Rigidbody>().Velocity());
  if (!_history.HasLanded()) return;
  _history.Clear();  // otherwise the next steps would report the same fall
  Landed.Publish(height);
}

void ImpactDetector::Awake() {
  if (!_body) _body = Get<engine::Rigidbody>();
}

// Pushes each velocity twice: the history then covers three steps for a blow from the side, and two for a landing.
void ImpactDetector::FixedUpdate() {
  const auto play = [this](app::SoundId sound) {
    if (_sounds) _sounds->Events.PlayId.Publish(sound);
  };
  _history.Push(_body->Velocity());
  if (_history.MaxAbsX() > 1 && _history.RatioX() > _sideRatio) play(app::SoundId::Bump);
  const float height = _history.PushAndFallHeight(_body->Velocity());
  if (_history.HasLanded() && height > _landingHeight) play(app::SoundId::Landing);
}

void ImpactHitRelay::Start() {
  if (!_landings) _landings = Get<LandingSignal>();
  const auto receiver = foundation::ZerrelExtensions::FromComponent<HitReceiverModel>(*this);
  _landings->Landed.Subscribe(*this, [this, receiver](float height) {
    engine::Log::Warning("{}: fell {:.2f} cells", Name(), height);
    receiver->Hits.Execute({HitKind::Impact, height});
  });
}

}  // namespace world
