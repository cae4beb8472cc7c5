/*
 * Checks and stores the settings of a body and leaves the Box2D side to PhysicsWorld, which reads
 * the private fields as a friend. Type, simulation, constraints, mass and gravity scale go through
 * Changed(), which marks both this body and the world as stale. Velocities, forces and torques are
 * only kept in their fields and mark nothing.
 */
#include "engine/physics/rigidbody.h"

#include <fmt/format.h>

#include <cmath>

#include "engine/assets/component_type.h"
#include "engine/base/errors.h"
#include "engine/physics/physics_world.h"

namespace engine {
namespace {

// A single NaN or infinity would spread to everything that the body touches.
void Check(const Rigidbody& body, const char* what, float x, float y = 0) {
  constexpr float MaxNumber = 1e9f;
  // NaN fails each comparison and so reaches the throw; a test for `> MaxNumber` would let it
  // pass.
  if (std::abs(x) <= MaxNumber && std::abs(y) <= MaxNumber) return;
  throw ArgumentError(fmt::format("body \"{}\": {} ({}, {}) is not finite, or too large", body.Name(), what, x, y));
}

}  // namespace

void Rigidbody::Changed() {
  _isStale = true;
  PhysicsWorld::SetStale();
}

void Rigidbody::SetType(BodyType type) {
  _type = type;
  Changed();
}

void Rigidbody::SetSimulated(bool isSimulated) {
  if (_isSimulated == isSimulated) return;
  _isSimulated = isSimulated;
  Changed();
  // Switching off acts at once, so that the touches of its colliders end now; switching on only
  // marks the body as stale. The flag is already false when TakeOut() runs.
  if (!isSimulated && IsRunning()) PhysicsWorld::Get().TakeOut(*this);
}

void Rigidbody::SetConstraints(int constraints) {
  _constraints = constraints;
  Changed();
}

void Rigidbody::SetMass(float mass) {
  Check(*this, "mass", mass);
  if (mass < 0) throw ArgumentError(fmt::format("body \"{}\": mass {} is negative", Name(), mass));
  _mass = mass;
  Changed();
}

void Rigidbody::SetGravityScale(float scale) {
  Check(*this, "gravity scale", scale);
  _gravityScale = scale;
  Changed();
}

void Rigidbody::SetVelocity(Vec2 velocity) {
  Check(*this, "velocity", velocity.x, velocity.y);
  _velocity = velocity;
}

void Rigidbody::SetAngularVelocity(float degreesPerSecond) {
  Check(*this, "angular velocity", degreesPerSecond);
  _angularVelocity = degreesPerSecond;
}

void Rigidbody::AddForce(Vec2 force) {
  Check(*this, "force", force.x, force.y);
  _force += force;
}

void Rigidbody::AddTorque(float torque) {
  Check(*this, "torque", torque);
  _torque += torque;
}

void Rigidbody::OnEnable() { PhysicsWorld::Get().Add(*this); }
void Rigidbody::OnDisable() { PhysicsWorld::Get().Remove(*this); }

// Its colliders pass to the next body above, or become static.
void Rigidbody::OnDestroy() { PhysicsWorld::Get().Release(*this); }

REGISTER_COMPONENT(Rigidbody);

}  // namespace engine
