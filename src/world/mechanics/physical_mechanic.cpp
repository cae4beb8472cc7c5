/*
 * Ties a heavy body to its hits, blast, impacts and rolling sound, and adds what its two kinds
 * need. `Awake` joins the hit receivers and binds the model's trigger to them, which
 * `OnInitialized` then hands to the blast. A `SupportBlock` leaves its release to its view, while
 * a `RollingBody` switches its body between kinematic and dynamic with the model's activity. Fixed
 * ticks drive the rolling check, the slowing and the righting torque.
 */
#include "world/mechanics/physical_mechanic.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/assets/asset_type.h"
#include "engine/assets/component_type.h"
#include "engine/physics/physics.h"
#include "foundation/ticks/startup_services.h"
#include "world/bodies/body_state_model.h"
#include "world/hits/hit_receiver.h"
#include "world/placing/cell_block_model.h"

namespace world {

using engine::BodyType;
using engine::Rigidbody;
using foundation::ImpactReport;
using foundation::MotionReport;
using foundation::PlacementReport;

REGISTER_ASSET(PhysicalDefinition);
REGISTER_ASSET(SupportBlockDefinition);
REGISTER_COMPONENT(SupportBlock);
REGISTER_COMPONENT(RollingBody);

void PhysicalMechanic::Awake() {
  // The body may sit on a child object, so its object is added to the scopes below next to this
  // one.
  if (!_body) _body = Get<Rigidbody>();
  std::vector<foundation::ZerrelComposite::Scope> scopes{GetObject(), _body->GetObject()};
  scopes.insert(scopes.end(), _parts.begin(), _parts.end());
  const auto receiver = foundation::ZerrelExtensions::ForwardPair<HitReceiverModel>(scopes);
  Model().BindTriggered(*this, receiver->IsDepleted);
}

void PhysicalMechanic::OnInitialized() {
  const auto& definition = GetDefinitionAs<PhysicalDefinition>();
  _body->SetMass(definition.Mass);
  foundation::ZerrelExtensions::FromComponent<BodyStateModel>(*_body)->Mass.Set(definition.Mass);  // for a driver
  if (_blast) {
    // Running out of hits sets `IsTriggered` through the binding made in `Awake`, and that is what
    // sets off the blast.
    _blast->Setup(definition.Blast, Model().IsTriggered);
    _blast->Exploded.Subscribe(*this, [this] {
      _body->SetSimulated(false);  // nothing is left to run into
      GetMessageHub().Publish(PlacementReport(*this, _blast->GetTransform().Position().XY()));
    });
  }
  if (_indicator) _indicator->BindModel(Model());
  ReportImpacts();
  HearRolling();
}

// A round object that lands exactly on top of another one would balance there for ever.
void PhysicalMechanic::OnContactEnter(const engine::Contact& contact) {
  // A normal with y above 0.98 is within about 11 degrees of vertical, so a contact on the flank
  // is left alone.
  constexpr float Upright = 0.98f, Push = 0.5f;
  const auto isRound = [](const engine::Collider& collider) {
    return dynamic_cast<const engine::CircleCollider*>(&collider) != nullptr;
  };
  // A kinematic body is still held in place and must not be given a velocity.
  if (_body->Type() != BodyType::Dynamic || !isRound(contact.own) || !isRound(contact.other)) return;
  if (std::ranges::none_of(contact.points, [](const auto& point) { return point.normal.y > Upright; })) return;
  // With both centres at the same x this is false and the push goes right, so a perfect balance is
  // broken too.
  const bool leansLeft = contact.own.Bounds().Centre().x < contact.other.Bounds().Centre().x;
  _body->SetVelocity(_body->Velocity() + engine::Vec2(leansLeft ? -Push : Push, 0));
}

void PhysicalMechanic::ReportImpacts() {
  _landings->Landed.Subscribe(*this, [this](float height) {
    GetMessageHub().Publish(ImpactReport(*this, _body->GetTransform().Position().XY(), height));
  });
}

void PhysicalMechanic::HearRolling() {
  foundation::StartupServices::FixedTick1().SubscribeGuarded(*this, [this] {
    // Setting the property on each tick is cheap for the listeners: the sound below follows its
    // changes, not its ticks.
    _isRolling.Set(std::ranges::any_of(_rollers, [this](const auto& roller) {
      return roller->IsSimulated() && std::abs(roller->AngularVelocity()) > _rollingSpeed;
    }));
    for (const auto& roller : _rollers) SlowDown(*roller);
  });
  _isRolling.Changes().Subscribe(*this, [this](bool isRolling) {
    if (_sounds) _sounds->Events.SwitchId.Publish({app::SoundId::Rolling, isRolling});
  });
}

// On level ground, a boulder that was touched would otherwise roll for ever.
void PhysicalMechanic::SlowDown(Rigidbody& roller) {
  constexpr float Resistance = 0.1f, Slow = 20;  // degrees per second, below which it fades
  // The torque works against the spin and shrinks with it, so it cannot throw the roller into
  // reverse at low speed. A mass of 2 turning at 10 degrees per second gets -0.1 * 2 * 0.5 = -0.1.
  roller.AddTorque(-Resistance * roller.Mass() * engine::Clamp(roller.AngularVelocity() / Slow, -1.f, 1.f));
}

void SupportBlock::OnInitialized() {
  PhysicalMechanic::OnInitialized();
  auto& view = Get<SupportBlockView>();
  const auto& definition = GetDefinitionAs<SupportBlockDefinition>();
  view.Setup(Model(), definition.Ground, definition.ShakeDuration);
  view.Done.Subscribe(*this, [this] { GetMessageHub().Publish(MotionReport(*this, WorldPosition().Value().XY())); });
}

void SupportBlock::WatchSupportCells(const CellLookup& cells) {
  // The base class watches the same cells, so its part has to be kept when this is overridden.
  PhysicalMechanic::WatchSupportCells(cells);
  const engine::Vec2 place = Position.Value();
  Get<SupportBlockView>().SetCells(cells(place), cells(place - engine::Vec2(0, 1)));
}

void RollingBody::OnInitialized() {
  PhysicalMechanic::OnInitialized();
  const auto state = foundation::ZerrelExtensions::FromComponent<BodyStateModel>(Body());
  Model().IsActive.Subscribe(*this, [this, state](bool isActive) {
    if (HasBody()) Body().SetType(isActive ? BodyType::Dynamic : BodyType::Kinematic);
    state->IsKinematic.Set(!isActive);  // for a driver
  });
  foundation::StartupServices::FixedTick2().SubscribeGuarded(*this, [this] { StandUp(); });
}

void RollingBody::StandUp() {
  constexpr float Leaning = 25;  // degrees, up to which it may stay
  constexpr float Weight = 0.2f, Friction = 0.03f;
  if (!HasBody()) return;  // it has become a part of the ground, and was destroyed with it
  // Brings the angle into -180 to 180, so that 350 counts as a lean of -10 and the torque takes
  // the shorter way round.
  const float angle = std::remainder(Body().GetTransform().Rotation(), 360.f);
  if (std::abs(angle) < Leaning || !HasGroundBelow()) return;
  // The first term pulls towards upright, the second damps the swing. At 90 degrees and at rest
  // this is -18; once it turns back at 100 degrees per second it is -18 + 3 = -15.
  Body().AddTorque(-Weight * angle - Friction * Body().AngularVelocity());
}

// Without ground below, the righting torque would keep the body hanging over an edge.
bool RollingBody::HasGroundBelow() const {
  constexpr float Reach = 0.9f;
  const engine::Vec2 middle = Body().GetTransform().Position().XY();
  // The line starts inside the body, so its own colliders can take up some of these places before
  // the ground does.
  std::array<engine::CastHit, 8> hits;
  const int count = engine::Physics::CastLine(middle, middle - engine::Vec2(0, Reach), hits, {.hasTriggers = false});
  // Only the first `count` entries were filled by the cast.
  return std::any_of(hits.begin(), hits.begin() + count, [this](const engine::CastHit& hit) {
    return !hit.collider->GetTransform().IsChildOf(GetTransform());
  });
}

}  // namespace world
