// A body that physics moves, with its object and all colliders on it and below. After each physics step the transform
// follows the body; writing the transform moves the body at once.
//
//   auto& body = ball.Add<Rigidbody>();
//   ball.Add<CircleCollider>();
//   body.SetVelocity({3, 0});
//
// Angles and angular velocities are in degrees. A disabled or unsimulated body takes its colliders out of the world.
#pragma once

#include <string>
#include <vector>

#include "engine/base/enum_names.h"
#include "engine/base/vec.h"
#include "engine/data/fields.h"
#include "engine/objects/component.h"

class b2Body;
class b2Joint;

namespace engine {

class Collider;

enum class BodyType {
  Dynamic,    // falls, is pushed
  Kinematic,  // keeps its velocity whatever it meets
  Static,     // never moves
};
constexpr auto NamesOf(BodyType) {
  return std::to_array<EnumName<BodyType>>(
      {{BodyType::Dynamic, "dynamic"}, {BodyType::Kinematic, "kinematic"}, {BodyType::Static, "static"}});
}

// Flags for movements that are locked. All of them freeze the body where it is; it keeps its contacts.
struct Freeze {
  static constexpr int None = 0, X = 1, Y = 2, Rotation = 4, All = 7;
};

class Rigidbody final : public Component {
 public:
  static auto Fields() {
    return FieldList(Field("type", &Rigidbody::_type, SavedAs<ByName>), Field("mass", &Rigidbody::_mass),
                     Field("gravity", &Rigidbody::_gravityScale), Field("constraints", &Rigidbody::_constraints),
                     Field("simulated", &Rigidbody::_isSimulated));
  }

  BodyType Type() const { return _type; }
  void SetType(BodyType type);
  bool IsSimulated() const { return _isSimulated; }
  void SetSimulated(bool isSimulated);
  int Constraints() const { return _constraints; }  // flags of Freeze
  void SetConstraints(int constraints);
  float Mass() const { return _mass; }  // independent of its colliders; 0 is very light
  void SetMass(float mass);
  void SetGravityScale(float scale);

  Vec2 Velocity() const { return _velocity; }
  void SetVelocity(Vec2 velocity);
  float AngularVelocity() const { return _angularVelocity; }
  void SetAngularVelocity(float degreesPerSecond);

  // These act over the next physics step.
  void AddForce(Vec2 force);
  void AddTorque(float torque);

 private:
  friend class PhysicsWorld;

  void Changed();
  void OnEnable() override;
  void OnDisable() override;
  void OnDestroy() override;

  BodyType _type = BodyType::Dynamic;
  float _mass = 1;
  float _gravityScale = 1;
  int _constraints = Freeze::None;
  bool _isSimulated = true;

  Vec2 _velocity;
  float _angularVelocity = 0;
  Vec2 _force;
  float _torque = 0;

  // --- For PhysicsWorld: what it has built from the above.
  b2Body* _body = nullptr;   // null while it is not simulated
  b2Joint* _rail = nullptr;  // holds a partly frozen body
  std::vector<Collider*> _colliders;
  std::uint32_t _seenVersion = 0;
  bool _isStale = true;
  bool _isMassStale = true;
};

}  // namespace engine
