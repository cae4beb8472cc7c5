/*
 * Sets the cart's target velocity on each fixed tick. With a rider it drives along _way and
 * reverses once it has stood still for longer than Patience; left alone for that long, it heads
 * for its entity's Position.
 */
#include "world/ride_drive.h"

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "foundation/ticks/startup_services.h"
#include "world/world_entity.h"

namespace world {

REGISTER_COMPONENT(RideDrive);

void RideDrive::Start() {
  _state = foundation::ZerrelExtensions::FromComponent<BodyStateModel>(*this);
  foundation::StartupServices::FixedTick2().SubscribeGuarded(
      *this, [this] { _state->TargetVelocity.Set({ChooseVelocity() * _speed, 0}); });
}

float RideDrive::ChooseVelocity() {
  const float seconds = engine::Clock::GameDelta();
  // Must come before _aloneFor is reset: a cart that was blocked while alone would otherwise
  // reverse as soon as somebody boards it.
  if (_carrier->IsCarrying() && _aloneFor > Patience) _stuckFor = 0;
  _aloneFor = _carrier->IsCarrying() ? 0 : _aloneFor + seconds;
  if (_aloneFor > Patience) {
    _way = 1;
    _stuckFor = std::abs(_state->Velocity.Value().x) < 0.1f ? _stuckFor + seconds : 0;
    if (_stuckFor > 3 * Patience) return 0;  // something is in its way: it rests until somebody rides it
    // The clamp slows the cart near its goal: 0.5 away gives half speed.
    return engine::Clamp(Get<WorldEntity>().Position.Value().x - GetTransform().LocalPosition().x, -1.f, 1.f);
  }
  const bool isStuck = std::abs(_state->Velocity.Value().x) < 0.1f;
  _stuckFor = isStuck ? _stuckFor + seconds : 0;
  if (_stuckFor > Patience) {
    _way = -_way;
    _stuckFor = 0;
  }
  return _way;
}

}  // namespace world
