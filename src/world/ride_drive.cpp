#include "world/ride_drive.h"

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "foundation/ticks/startup_services.h"

namespace world {

REGISTER_COMPONENT(RideDrive);

void RideDrive::Start() {
  _state = foundation::ZerrelExtensions::FromComponent<BodyStateModel>(*this);
  foundation::StartupServices::FixedTick2().SubscribeGuarded(*this, [this] { Drive(); });
}

void RideDrive::Drive() {
  const float seconds = engine::Clock::GameDelta();
  _emptyFor = _carrier->IsCarrying() ? 0 : _emptyFor + seconds;
  const bool isRidden = _emptyFor < Patience;
  const bool isStuck = isRidden && std::abs(_state->Velocity.Value().x) < 0.1f;
  _stuckFor = isStuck ? _stuckFor + seconds : 0;
  if (_stuckFor > Patience) {
    _speed = -_speed;
    _stuckFor = 0;
  }
  _state->TargetVelocity.Set({isRidden ? _speed : 0, 0});
}

}  // namespace world
