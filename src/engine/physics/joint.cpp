/*
 * Turns joint components into Box2D joints. Settle records how the two ends lie relative to each
 * other, Make builds the Box2D joint from that record and the settings, and Drive passes on goals
 * that can change without a rebuild. Setters that alter the geometry go through Resettle, which
 * measures again; the others only mark the joint stale. Numbers are tamed on their way into Box2D.
 */
#include "engine/physics/joint.h"

#include <algorithm>
#include <cmath>

#include "engine/assets/component_type.h"
#include "engine/objects/transform.h"
#include "engine/physics/box2d.h"
#include "engine/physics/physics_world.h"
#include "engine/physics/rigidbody.h"

namespace engine {
namespace {

// Box2D aborts on numbers that are not finite, and floats lose small forces beside huge ones.
float Tame(float value) { return std::isfinite(value) ? Clamp(value, -1e6f, 1e6f) : 0; }
// Negative forces become 0, and so do infinite ones, through Tame.
float TameForce(float force) { return Max(Tame(force), 0.f); }
b2Vec2 Tame(Vec2 point) { return {Tame(point.x), Tame(point.y)}; }

}  // namespace

Rigidbody* Joint::Body() const { return GetObject().Find<Rigidbody>(); }

void Joint::SetConnectedBody(Rigidbody* body) {
  _connected = body;
  Resettle();
}

void Joint::Changed() {
  _isStale = true;
  PhysicsWorld::SetStale();
}

void Joint::Resettle() {
  Settle();
  Changed();
}

// What the other end is measured against: the connected body, else the parent, else null, which
// stands for the world.
Transform* Joint::Frame() const { return _connected ? &_connected->GetTransform() : GetTransform().Parent(); }

void Joint::Awake() {
  Settle();
  // Set after settling: until then TargetJoint::Target answers with the current position if no
  // target was given.
  _isSettled = true;
}
void Joint::OnEnable() { PhysicsWorld::Get().Add(*this); }
void Joint::OnDisable() { PhysicsWorld::Get().Remove(*this); }

// --- Anchors

void AnchoredJoint::SetAnchor(Vec2 anchor) {
  _anchor = anchor;
  Resettle();
}

// Without a connected body the held anchor may be relative to the parent, so callers get it in
// world coordinates instead.
Vec2 AnchoredJoint::ConnectedAnchor() const { return ConnectedBody() ? HeldAnchor() : ConnectedAnchorInWorld(); }

Vec2 AnchoredJoint::FindHeldAnchor() const {
  // A given anchor wins. Otherwise it is the point of the frame where the own anchor lies now, so
  // that the joint starts without a pull: an anchor at (3, 0) in the world and an unturned,
  // unscaled frame at (1, 0) give (2, 0).
  if (_connectedAnchor) return *_connectedAnchor;
  const auto* frame = Frame();
  return frame ? frame->ToLocal(AnchorInWorld()).XY() : AnchorInWorld();
}

Vec2 AnchoredJoint::AnchorInWorld() const { return GetTransform().ToWorld(_anchor).XY(); }

Vec2 AnchoredJoint::ConnectedAnchorInWorld() const {
  const auto* frame = Frame();
  return frame ? frame->ToWorld(HeldAnchor()).XY() : HeldAnchor();
}

// --- Hinge

b2Joint* HingeJoint::Make(const Ends& ends) const {
  b2RevoluteJointDef def;
  def.bodyA = &ends.own;
  def.bodyB = &ends.other;
  // Goes through world coordinates because Box2D bodies know no scale; the transforms have applied
  // it by then.
  def.localAnchorA = ends.own.GetLocalPoint(Tame(AnchorInWorld()));
  def.localAnchorB = ends.other.GetLocalPoint(Tame(ConnectedAnchorInWorld()));
  return ends.world.CreateJoint(&def);
}

// --- Slider

void SliderJoint::SetLimits(std::optional<Vec2> limits) {
  _limits = limits;
  Changed();
}

void SliderJoint::Settle() {
  AnchoredJoint::Settle();
  const auto* frame = Frame();
  // Kept relative to the frame: 50 degrees in a frame at 20 is stored as 30.
  _restRotation = GetTransform().Rotation() - (frame ? frame->Rotation() : 0);
}

b2Joint* SliderJoint::Make(const Ends& ends) const {
  const auto* frame = Frame();
  // The rotation this object should have now, not the one it has. A joint rebuilt after the body
  // has turned a little thus keeps its original rest angle.
  const float rest = _restRotation + (frame ? frame->Rotation() : 0);
  b2PrismaticJointDef def;
  def.bodyA = &ends.own;
  def.bodyB = &ends.other;
  def.localAnchorA = ends.own.GetLocalPoint(Tame(AnchorInWorld()));
  def.localAnchorB = ends.other.GetLocalPoint(Tame(ConnectedAnchorInWorld()));
  // Box2D wants the axis relative to the own body, while `_angle` is relative to the frame. An
  // angle of 90 with a rest rotation of 30 gives 60; in a frame at 20 the body rests at 50, so the
  // axis points to 110, which is 20 + 90.
  def.localAxisA = ToBox2D(Vec2{1, 0}.Rotated(Tame(_angle - _restRotation)));
  def.referenceAngle = ends.other.GetAngle() - rest * DegreesToRadians;
  if (_limits) {
    def.enableLimit = true;
    // Limits may come in either order, as Box2D needs the lower one first: (2, -1) becomes -1 to
    // 2.
    std::tie(def.lowerTranslation, def.upperTranslation) = std::minmax({Tame(_limits->x), Tame(_limits->y)});
  }
  def.maxMotorForce = TameForce(_motorForce);
  def.enableMotor = def.maxMotorForce > 0;
  return ends.world.CreateJoint(&def);
}

void SliderJoint::Drive(b2Joint& joint) const {
  static_cast<b2PrismaticJoint&>(joint).SetMotorSpeed(Tame(_motorSpeed));
}

// --- Relative

void RelativeJoint::SetMaxForce(float force) {
  _force = force;
  Changed();
}

Vec2 RelativeJoint::FindOffset() const {
  if (_offset) return *_offset;
  const auto* other = ConnectedBody();
  // The other body's position seen from this object; without a body, the origin of the world takes
  // its place.
  return GetTransform().ToLocal(other ? other->GetTransform().Position() : Vec3()).XY();
}

void RelativeJoint::Settle() {
  const auto* other = ConnectedBody();
  _heldOffset = FindOffset();
  _heldAngle = (other ? other->GetTransform().Rotation() : 0) - GetTransform().Rotation();
}

b2Joint* RelativeJoint::Make(const Ends& ends) const {
  b2MotorJointDef def;
  def.bodyA = &ends.own;
  def.bodyB = &ends.other;
  // To the world and back again, which turns a scaled offset into Box2D's unscaled one: (1, 0) on
  // an object of scale 2 becomes (2, 0).
  def.linearOffset = ends.own.GetLocalPoint(Tame(GetTransform().ToWorld(_heldOffset).XY()));
  def.angularOffset = Tame(_heldAngle) * DegreesToRadians;
  def.maxForce = def.maxTorque = TameForce(_force);
  return ends.world.CreateJoint(&def);
}

// --- Target

Vec2 TargetJoint::Target() const {
  return _target ? *_target : IsSettled() ? _heldTarget : GetTransform().Position().XY();
}

void TargetJoint::SetMaxForce(float force) {
  _force = force;
  Changed();
}

b2Joint* TargetJoint::Make(const Ends& ends) const {
  constexpr float Frequency = 5, Damping = 1;  // follows closely, without swinging
  b2MouseJointDef def;
  // The ends are swapped here, because a mouse joint pulls its body B.
  def.bodyA = &ends.other;
  def.bodyB = &ends.own;
  def.target = ends.own.GetPosition();  // the point of the body; Drive sets where it goes
  def.maxForce = TameForce(_force);
  // Comes after both bodies are set, since the stiffness is computed from their masses.
  b2LinearStiffness(def.stiffness, def.damping, Frequency, Damping, def.bodyA, def.bodyB);
  return ends.world.CreateJoint(&def);
}

void TargetJoint::Drive(b2Joint& joint) const { static_cast<b2MouseJoint&>(joint).SetTarget(Tame(Target())); }

REGISTER_COMPONENT(HingeJoint);
REGISTER_COMPONENT(SliderJoint);
REGISTER_COMPONENT(RelativeJoint);
REGISTER_COMPONENT(TargetJoint);

}  // namespace engine
