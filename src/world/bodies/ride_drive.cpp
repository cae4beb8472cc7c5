/*
 * In each fixed tick this chooses a direction and writes the target velocity into the body state.
 * Two timers decide: how long the cart has been without a passenger, and how long it has hardly
 * moved.
 */
#include "world/bodies/ride_drive.h"

#include <cmath>

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "foundation/ticks/startup_services.h"
#include "world/placing/world_entity.h"

namespace world {

REGISTER_COMPONENT(RideDrive);

void RideDrive::Start() {
  _state = foundation::ZerrelExtensions::FromComponent<BodyStateModel>(*this);
  foundation::StartupServices::FixedTick2().SubscribeGuarded(
      *this, [this] { _state->TargetVelocity.Set({ChooseVelocity() * _speed, 0}); });
}

float RideDrive::ChooseVelocity() {
  const float seconds = engine::Clock::GameDelta();
  const bool isStuck = std::abs(_state->Velocity.Value().x) < 0.1f;
  // Must be read before _aloneFor is reset below. It clears the time spent standing at home, which
  // would otherwise turn the cart round as soon as someone boards.
  const bool isNewRide = _carrier->IsCarrying() && _aloneFor > Patience;
  _stuckFor = isStuck && !isNewRide ? _stuckFor + seconds : 0;
  _aloneFor = _carrier->IsCarrying() ? 0 : _aloneFor + seconds;
  if (_aloneFor > Patience) {
    _way = 1;
    const float home = Get<WorldEntity>().Position.Value().x - GetTransform().LocalPosition().x;
    // Full speed from one unit away, then slower: 0.25 units from home gives a quarter of the
    // speed.
    return engine::Clamp(home, -1.f, 1.f) * Eagerness();
  }
  if (_stuckFor > Patience) {
    _way = -_way;
    _stuckFor = 0;
  }
  return _way;
}

// If something blocks its way home it stands still, and tries again from time to time, too softly to be heard.
float RideDrive::Eagerness() const {
  constexpr float Pause = 3, Attempt = 0.4f, Softly = 0.15f;
  if (_stuckFor < Patience) return 1;
  // After 3.2 s stuck the remainder is 0.2, so it pushes softly; after 4 s it is 1, so it waits.
  return std::fmod(_stuckFor, Pause) < Attempt ? Softly : 0;
}

}  // namespace world
