// Joints tie the body on their object to another body or, without one, to the place of the object. A joint preserves
// the placement that the two have when it wakes.
//
//   auto& gate = panel.Add<SliderJoint>();  // beside its Rigidbody
//   gate.SetLimits(Vec2{-1, 0});
//   gate.SetMotorSpeed(-2);                 // closes: the panel moves one unit to the right
//
// A joint is inactive while one of its bodies is not simulated, and ends with the other body.
#pragma once

#include <optional>

#include "engine/base/vec.h"
#include "engine/data/fields.h"
#include "engine/objects/component.h"

class b2Body;
class b2Joint;
class b2World;

namespace engine {

class Rigidbody;

class Joint : public Component {
 public:
  static auto Fields() { return FieldList(Field("connected", &Joint::_connected)); }

  Rigidbody* Body() const;
  Rigidbody* ConnectedBody() const { return _connected.Get(); }
  void SetConnectedBody(Rigidbody* body);

 protected:
  struct Ends {
    b2World& world;
    b2Body& own;
    b2Body& other;
  };
  void Changed();
  void Resettle();  // adopts the current places
  bool IsSettled() const { return _isSettled; }
  Transform* Frame() const;  // of the connected body, or else the parent's; null is the world

 private:
  friend class PhysicsWorld;

  virtual void Settle() = 0;  // records the current places
  virtual b2Joint* Make(const Ends& ends) const = 0;
  virtual void Drive(b2Joint& /*joint*/) const {}  // before each step
  void Awake() final;
  void OnEnable() final;
  void OnDisable() final;

  Ref<Rigidbody> _connected;
  bool _isSettled = false;

  // --- For PhysicsWorld: what it has built from the above.
  b2Joint* _joint = nullptr;
  std::uint32_t _frameVersion = 0;
  bool _isStale = true;
};

// Holds a point of the body at a point of the other one, or of the parent's space.
class AnchoredJoint : public Joint {
 public:
  static auto Fields() {
    return FieldList(Joint::Fields(), Field("anchor", &AnchoredJoint::_anchor),
                     Field("connectedAnchor", &AnchoredJoint::_connectedAnchor));
  }

  Vec2 Anchor() const { return _anchor; }  // in the space of this object
  void SetAnchor(Vec2 anchor);
  Vec2 ConnectedAnchor() const;  // in the space of the connected body; without one in the world
  // Where both are now; they differ if something pulls harder than the joint.
  Vec2 AnchorInWorld() const;
  Vec2 ConnectedAnchorInWorld() const;

 protected:
  void Settle() override { _heldAnchor = FindHeldAnchor(); }

 private:
  Vec2 HeldAnchor() const { return IsSettled() ? _heldAnchor : FindHeldAnchor(); }
  Vec2 FindHeldAnchor() const;

  Vec2 _anchor;
  std::optional<Vec2> _connectedAnchor;  // in the frame; by default, the place of the anchor
  Vec2 _heldAnchor;
};

// Lets the body turn around its anchor.
class HingeJoint final : public AnchoredJoint {
 private:
  b2Joint* Make(const Ends& ends) const override;
};

// Lets the body slide along a line without turning. Distance and speed are those of the other side, seen from the body:
// a panel that is tied to its place moves the opposite way.
class SliderJoint final : public AnchoredJoint {
 public:
  static auto Fields() {
    return FieldList(AnchoredJoint::Fields(), Field("angle", &SliderJoint::_angle),
                     Field("limits", &SliderJoint::_limits), Field("motorSpeed", &SliderJoint::_motorSpeed),
                     Field("motorForce", &SliderJoint::_motorForce));
  }

  float Angle() const { return _angle; }  // of the line, in the space of the connected body, or else the parent's
  void SetLimits(std::optional<Vec2> limits);
  float MotorSpeed() const { return _motorSpeed; }
  void SetMotorSpeed(float speed) { _motorSpeed = speed; }

 private:
  void Settle() override;
  b2Joint* Make(const Ends& ends) const override;
  void Drive(b2Joint& joint) const override;

  float _angle = 0;
  std::optional<Vec2> _limits;
  float _motorSpeed = 0;
  float _motorForce = 10000;
  float _restRotation = 0;  // in the frame
};

// Keeps the other body, or the world's origin, at a fixed offset and angle from this one, as far as its force allows.
class RelativeJoint final : public Joint {
 public:
  static auto Fields() {
    return FieldList(Joint::Fields(), Field("offset", &RelativeJoint::_offset), Field("force", &RelativeJoint::_force));
  }

  Vec2 LinearOffset() const { return IsSettled() ? _heldOffset : FindOffset(); }  // in the space of this object
  float MaxForce() const { return _force; }
  void SetMaxForce(float force);

 private:
  void Settle() override;
  b2Joint* Make(const Ends& ends) const override;
  Vec2 FindOffset() const;

  std::optional<Vec2> _offset;  // by default, the current one
  float _force = 10000;
  Vec2 _heldOffset;
  float _heldAngle = 0;
};

// Pulls the body's origin to a point of the world, like a spring.
class TargetJoint final : public Joint {
 public:
  static auto Fields() {
    return FieldList(Joint::Fields(), Field("target", &TargetJoint::_target), Field("force", &TargetJoint::_force));
  }

  Vec2 Target() const;
  void SetTarget(Vec2 target) { _target = target; }
  float MaxForce() const { return _force; }
  void SetMaxForce(float force);

 private:
  void Settle() override { _heldTarget = Target(); }
  b2Joint* Make(const Ends& ends) const override;
  void Drive(b2Joint& joint) const override;

  std::optional<Vec2> _target;  // by default, the body's initial position
  float _force = 10000;
  Vec2 _heldTarget;
};

}  // namespace engine
