// Colliders give an object a shape: a box, a circle, a capsule or a convex polygon, placed by the object's transform.
// They belong to the Rigidbody on their object or on the nearest parent with one; without it they are static ground. A
// trigger lets everything through and only reports touches.
//
//   auto& box = object.Add<BoxCollider>();
//   box.SetSize({1, 0.5f});
//   box.SetTrigger(true);       // OnTriggerEnter and OnTriggerExit instead of OnContact...
//
// Shape and place follow the transform at once, also on an inactive object. A shape without area, such as that of an
// object scaled to 0, touches nothing.
#pragma once

#include <vector>

#include "engine/data/fields.h"
#include "engine/objects/component.h"
#include "engine/objects/layers.h"
#include "engine/physics/contact.h"
#include "engine/physics/outline.h"

class b2Body;
class b2Fixture;

namespace engine {

class Rigidbody;

class Collider : public Component, private MoveListener {
 public:
  static auto Fields() {
    return FieldList(Field("offset", &Collider::_offset), Field("trigger", &Collider::_isTrigger),
                     Field("friction", &Collider::_friction), Field("bounce", &Collider::_bounce));
  }
  Collider();
  ~Collider() override;

  Vec2 Offset() const { return _offset; }
  void SetOffset(Vec2 offset) { Change(_offset, offset); }
  bool IsTrigger() const { return _isTrigger; }
  void SetTrigger(bool isTrigger) { Change(_isTrigger, isTrigger); }
  float Friction() const { return _friction; }
  void SetFriction(float friction) { Change(_friction, friction); }
  float Bounce() const { return _bounce; }  // 0: does not bounce, 1: loses no speed
  void SetBounce(float bounce) { Change(_bounce, bounce); }

  Rigidbody* Body() const;  // null for static ground

  // In the world.
  Rect Bounds() const { return Form().Bounds(); }
  bool Contains(Vec2 point) const { return Form().Contains(point); }
  Vec2 ClosestPoint(Vec2 point) const { return Form().Closest(point); }

 protected:
  template <class T>
  void Change(T& field, const T& value) {
    field = value;
    Changed();
  }
  void Changed();  // its shape or surface
  Vec2 ToWorld(Vec2 point) const;

 private:
  friend class Physics;
  friend class PhysicsWorld;
  friend class Touches;

  virtual Outline MakeForm() const = 0;
  const Outline& Form() const;
  void OnEnable() final;
  void OnDisable() final;
  void OnMoved() final;
  void SetStale();

  Vec2 _offset;
  float _friction = 0.4f;
  float _bounce = 0;
  bool _isTrigger = false;

  mutable Outline _form;
  mutable std::uint32_t _formVersion = 0;  // of the transform
  mutable bool _isFormKnown = false;

  // --- For PhysicsWorld: what it has built from the above.
  std::uint32_t _number;  // in order of creation
  std::uint32_t _seenVersion = 0;
  bool _isStale = true;
  bool _isDue = false;            // in the list of colliders to update
  bool _isKnownAsFlat = false;    // was logged as having no area
  b2Body* _host = nullptr;        // null while it is not simulated
  Rigidbody* _carrier = nullptr;  // the owner of the host
  bool _isGround = false;         // shares its host with others that have not moved; otherwise the host is its own
  std::vector<b2Fixture*> _fixtures;
  Outline _built;  // relative to the host
  int _layer = 0;
  LayerMask _touchedLayers;
  bool _isBuiltAsTrigger = false;
  std::vector<Collider*> _ignored;       // mutual
  std::vector<std::uint64_t> _touching;  // keys of Touches
};

class BoxCollider final : public Collider {
 public:
  static auto Fields() {
    return FieldList(Collider::Fields(), Field("size", &BoxCollider::_size), Field("edge", &BoxCollider::_edgeRadius));
  }

  Vec2 Size() const { return _size; }
  void SetSize(Vec2 size) { Change(_size, size); }

 private:
  Outline MakeForm() const override;

  Vec2 _size{1, 1};
  float _edgeRadius = 0;
};

class CircleCollider final : public Collider {
 public:
  static auto Fields() { return FieldList(Collider::Fields(), Field("radius", &CircleCollider::_radius)); }

  float Radius() const { return _radius; }
  void SetRadius(float radius) { Change(_radius, radius); }

 private:
  Outline MakeForm() const override;

  float _radius = 0.5f;
};

// Round at the two ends of its longer side.
class CapsuleCollider final : public Collider {
 public:
  static auto Fields() { return FieldList(Collider::Fields(), Field("size", &CapsuleCollider::_size)); }

  Vec2 Size() const { return _size; }
  void SetSize(Vec2 size) { Change(_size, size); }

 private:
  Outline MakeForm() const override;

  Vec2 _size{1, 2};
};

// The smallest convex shape around its points.
class PolygonCollider final : public Collider {
 public:
  static auto Fields() { return FieldList(Collider::Fields(), Field("points", &PolygonCollider::_points)); }

  const std::vector<Vec2>& Points() const { return _points; }
  void SetPoints(std::vector<Vec2> points) { Change(_points, points); }

 private:
  Outline MakeForm() const override;

  std::vector<Vec2> _points;
};

}  // namespace engine
