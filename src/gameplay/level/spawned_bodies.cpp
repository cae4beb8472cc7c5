/*
 * Brings a boost's body into the level and lets it explode. BodyLogic loads the prefab, waits for
 * the throw, places the object and launches its body; Bind does the setup that both bodies share.
 * The thrown body is depleted by its countdown and the flying one by a contact, both through
 * KillRequests. The blast then hides the body, and a second later the boost stops.
 */
#include "gameplay/level/spawned_bodies.h"

#include "engine/assets/asset_type.h"
#include "engine/assets/component_type.h"
#include "engine/base/log.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"
#include "engine/streams/timer.h"
#include "engine/streams/waits.h"
#include "foundation/views/tween_visibility.h"
#include "world/hits/hit_kind_filter.h"

namespace gameplay {

using engine::Rigidbody;
using engine::Vec2;
using foundation::TweenVisibility;
using foundation::ZerrelExtensions;

REGISTER_ASSET(ThrownBodyDefinition);
REGISTER_ASSET(LaunchedBodyDefinition);
REGISTER_COMPONENT(SpawnedBody);
REGISTER_COMPONENT(ParticleBody);

// --- SpawnedBodyBase

void SpawnedBodyBase::Awake() {
  _status = ZerrelExtensions::FromComponent<world::HitReceiverModel>(*this);
  _savedLayer = GetObject().Layer();
}

// Needs the status and the layer that Awake has stored, so the object must be awake by then.
void SpawnedBodyBase::Bind(const SpawnedBodyDefinition& definition, float growSeconds) {
  TweenVisibility::Pop(*_visual, nullptr, growSeconds);
  auto& blast = Get<world::Blast>();
  blast.Setup(definition.Blast, _status->IsDepleted);
  // Hides the body and stops its physics, but leaves the object itself active for the blast.
  blast.Exploded.Subscribe(*this, [this] {
    _visual->GetObject().SetActive(false);
    Get<Rigidbody>().SetSimulated(false);
  });
  if (_stateIndicator) _stateIndicator->Bind(_status->IsDepleted);
  GetObject().SetLayer(definition.Layer);
  // Returns to the prefab's own layer after a tenth of a second, when the body should be clear of
  // the character.
  engine::Timer(0.1f).Subscribe(*this, [this] { GetObject().SetLayer(_savedLayer); });
}

// --- SpawnedBody

void SpawnedBody::Launch(bool isToRight, const ThrownBodyDefinition& definition, const CharacterContext& owner) {
  Bind(definition, 0.5f);
  CountDown(definition.Countdown);
  Throw(isToRight, definition, owner.Intent.Value()->Movement->Velocity.Value());
}

void SpawnedBody::CountDown(int seconds) {
  // Ticks at once and then every second. With 3 seconds the label shows 2, 1 and 0, so the body is
  // depleted two seconds after the launch. The maximum keeps later ticks at 0 until the blast ends
  // them.
  engine::Timer(0, 1).TakeUntil(Get<world::Blast>().Exploded).Subscribe(*this, [this, seconds](int passed) {
    const int left = std::max(seconds - 1 - passed, 0);
    _countdownLabel->SetText(std::to_string(left));
    if (left == 0) Status().KillRequests.Publish();
  });
}

void SpawnedBody::Throw(bool isToRight, const ThrownBodyDefinition& definition, Vec2 velocity) {
  // One divided by the root of 2. It gives the diagonal push the length of Force: 300 becomes
  // about 212 sideways and 212 up.
  constexpr float Diagonal = 0.70710677f;
  const float side = isToRight ? 1 : -1;
  auto& body = Get<Rigidbody>();
  if (!isToRight) GetTransform().SetRotation(GetTransform().Rotation() + 180);
  // Starts with the character's own velocity, so a throw while running carries further.
  body.SetVelocity(velocity);
  body.AddForce(Vec2{side, 1} * (definition.Force * Diagonal));
  body.SetAngularVelocity(side * definition.Spin);
}

// Undoes the turn from the throw and the spin in each frame, after the other updates, so that the
// number stays readable.
void SpawnedBody::LateUpdate() { _countdownLabel->GetTransform().Parent()->SetRotation(0); }

// --- ParticleBody

void ParticleBody::Launch(bool isToRight, const LaunchedBodyDefinition& definition, const CharacterContext& owner) {
  Bind(definition, 0.3f);
  _owner = owner.Body.Value()->Status;
  Vec2 target = app::AxisVector::FromKind(definition.Axis) * definition.Speed;
  // Mirrors the sideways part alone; a body that flies up or down does so whichever way the
  // character faces.
  if (!isToRight) target.x = -target.x;

  // The arc tangent is in radians and the rotation in degrees. A target of (-5, 0) gives pi, which
  // becomes 180.
  GetTransform().SetRotation(GetTransform().Rotation() + std::atan2(target.y, target.x) / engine::DegreesToRadians);
  if (_trail) _trail->Play();

  auto& body = Get<Rigidbody>();
  _velocityTween = engine::TweenTo<Vec2>(
      *this, [&body] { return body.Velocity(); }, [&body](Vec2 now) { body.SetVelocity(now); }, target,
      definition.SpeedUpTime);
}

void ParticleBody::OnContactEnter(const engine::Contact& contact) {
  const auto filter = ZerrelExtensions::ForwardGameObject<world::HitKindFilter>(contact.other.GetObject());
  // Objects without a filter count as hit; one whose filter refuses this kind is passed without an
  // explosion.
  if (filter && !filter->Accepts(1)) return;
  // Otherwise the tween would go on setting the velocity after the hit.
  engine::Kill(_velocityTween);
  if (_trail) _trail->Stop();
  // It may hit a wall right in front of its owner, which must not hurt the owner.
  const bool wasBlocked = _owner->IsBlocked.Value();
  // Blocked just while the request is published. The former value is put back, so an owner who was
  // already blocked stays so.
  _owner->IsBlocked.Set(true);
  Status().KillRequests.Publish();
  _owner->IsBlocked.Set(wasBlocked);
}

// --- BodyLogic

template <class Body, class Definition>
engine::Task<> BodyLogic<Body, Definition>::SpawnAsync(engine::Scope& life) {
  engine::Log::Message("boost \"{}\": starts", this->Config().Key);
  try {
    const auto object = co_await engine::Assets::Instantiate(life, this->Config().Prefab);
    // Sent once the prefab is there, so that loading time does not come between the gesture and
    // the delay that belongs to it.
    if (const auto body = this->Character().Body.Value()) body->Events.Publish(GestureEventE{this->Config().Throw});
    co_await engine::Seconds(this->Config().Delay);
    Launch(life, *object);
  } catch (const std::exception& error) {
    engine::Log::Error("boost \"{}\": {}", this->Config().Key, error.what());
    this->Stop();  // otherwise the player could never use another one
  }
}

template <class Body, class Definition>
void BodyLogic<Body, Definition>::Launch(engine::Scope& life, engine::GameObject& object) {
  const CharacterContext& character = this->Character();
  // Read after the delay, so a character that has turned in the meantime throws the way it faces
  // now.
  const bool isToRight = character.Body.Value()->Facing.Value();
  const Vec2 offset = this->Config().Offset;
  // An offset of (0.5, 1) from a character at (4, 2) gives (4.5, 3) facing right and (3.5, 3)
  // facing left.
  object.GetTransform().SetPosition(character.Position.Value() + Vec2{isToRight ? offset.x : -offset.x, offset.y});
  object.SetActive(true);
  // The explosion is still visible for a moment.
  object.template Get<world::Blast>().Exploded.Delay(1).Subscribe(life, [this] { this->Stop(); });
  object.template Get<Body>().Launch(isToRight, this->Config(), character);
}

// The template's methods are defined in this source file, so both uses must be instantiated here
// for others to link.
template class BodyLogic<SpawnedBody, ThrownBodyDefinition>;
template class BodyLogic<ParticleBody, LaunchedBodyDefinition>;

}  // namespace gameplay
