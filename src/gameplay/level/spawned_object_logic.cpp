/*
 * Runs a boost between Start and Stop, which call the subclass through OnStarted and OnStopped.
 * Subscriptions made in WhileStarted() last until Stop ends that scope. A flight stops once its
 * amount is used up, a second helmet once Count falls.
 */
#include "gameplay/level/spawned_object_logic.h"

#include "engine/assets/asset_type.h"

namespace gameplay {

REGISTER_ASSET(FlightDefinition);

void SpawnedObjectLogic::Start() {
  if (_state.Value() == SpawnState::Started) return;
  _state.Set(SpawnState::Started);
  OnStarted();
}

void SpawnedObjectLogic::Stop() {
  if (_state.Value() == SpawnState::Stopped) return;
  // Set before OnStopped: if a flight has time left, Drain turns _isActive false, which calls Stop
  // again, and that call must return at the check above.
  _state.Set(SpawnState::Stopped);
  OnStopped();
  _disposables.End();
}

bool SpawnedStreamLogic::Consume(float seconds) {
  _amount.Set(_amount.Value() - seconds);
  return _isActive.Value();
}

void SpawnedStreamLogic::Drain() {
  if (_amount.Value() > 0) _amount.Set(0);
}

void SpawnedStreamLogic::OnStarted() {
  _amount.Set(static_cast<float>(Config().GetLevel(LevelIndex()).Amount));
  _isActive.Subscribe(WhileStarted(), [this](bool isActive) {
    if (!isActive) Stop();
  });
  const auto body = Character().Body.Value();
  if (body && _isActive.Value()) body->FlightControl.Set(shared_from_this());
}

void SpawnedCommandLogic::OnStarted() {
  const auto body = Character().Body.Value();
  if (!body || body->Status->IsBlocked.Value()) return Stop();
  body->Status->LifeRequests.Publish();
  // `had` is read after the request is published. If it is 2, a count of 1 stops this.
  body->Status->Count.Subscribe(WhileStarted(), [this, had = body->Status->Count.Value()](int count) {
    if (count < had) Stop();
  });
}

}  // namespace gameplay
