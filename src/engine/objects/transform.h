// The place of an object, relative to its parent and in the world. Angles are in degrees, counter-clockwise; z only
// decides what is drawn on top. Changes take effect at once, also on the colliders below.
#pragma once

#include <vector>

#include "engine/base/vec.h"
#include "engine/objects/component.h"

namespace engine {

// The children of one parent, or the roots of one scene, in order. Dead ones are removed together on the next access:
// removing them one by one would take quadratic time.
class Siblings {
 public:
  std::vector<Transform*>& All() const {
    if (_areAnyDead) DropDead();
    return _all;
  }
  void NoteDeath() { _areAnyDead = true; }
  void Remove(const Transform& transform);

 private:
  void DropDead() const;

  mutable std::vector<Transform*> _all;
  mutable bool _areAnyDead = false;
};

// Notified when its object has moved, by itself or with a parent, or changed its layer. The listener must only record
// this; drawing and physics can then skip all objects that have not changed.
class MoveListener {
 public:
  virtual void OnMoved() = 0;

 protected:
  ~MoveListener() = default;

 private:
  friend class Transform;
  MoveListener* _next = nullptr;
};

class Transform final : public Component {
 public:
  Vec3 LocalPosition() const { return _position; }
  void SetLocalPosition(Vec3 position);
  float LocalRotation() const { return _rotation; }
  void SetLocalRotation(float degrees);
  Vec2 LocalScale() const { return _scale; }  // negative mirrors
  void SetLocalScale(Vec2 scale);

  Vec3 Position() const;
  void SetPosition(Vec3 position);
  float Rotation() const;
  void SetRotation(float degrees);
  Vec2 LossyScale() const;  // including all parents; exact unless a turned child has an unevenly scaled parent

  Vec3 ToWorld(Vec3 point) const;
  Vec3 ToLocal(Vec3 point) const;
  Vec2 DirectionToWorld(Vec2 direction) const;  // turned, neither mirrored nor scaled

  Transform* Parent() const { return _parent; }
  // Null makes it a root of its scene. `keepWorldPlace` adjusts the local values; otherwise they stay the same.
  void SetParent(Transform* parent, bool keepWorldPlace = true);
  bool IsChildOf(const Transform& other) const;  // at any depth, also of itself
  int ChildCount() const { return static_cast<int>(Children().size()); }
  Transform& Child(int index) const;  // throws OutOfRangeError
  const std::vector<Transform*>& Children() const { return _children.All(); }
  void SetSiblingIndex(int index);  // clamped
  void SetAsLastSibling();

  void Tell(MoveListener& listener);  // until TellNoMore
  void TellNoMore(MoveListener& listener);

  // Grows whenever the place in the world may have changed. AnyVersion grows when any transform's does.
  std::uint32_t Version() const { return _version; }
  static std::uint64_t AnyVersion() { return _anyVersion; }

 private:
  friend class GameObject;
  friend class ObjectWorld;

  struct Matrix {  // columns (a, b) and (c, d), then the shift
    float a = 1, b = 0, c = 0, d = 1;
    Vec3 shift;
  };
  const Matrix& World() const;
  void Touch();  // this and all below have moved
  engine::Siblings& Siblings() const;

  Vec3 _position;
  float _rotation = 0;
  Vec2 _scale{1, 1};
  Transform* _parent = nullptr;
  engine::Siblings _children;
  mutable Matrix _world;
  mutable bool _isWorldKnown = false;
  std::uint32_t _version = 0;
  MoveListener* _listeners = nullptr;
  static inline std::uint64_t _anyVersion = 0;
};

template <class F>
void GameObject::ForTree(F visit) {
  visit(*this);
  const auto& children = _transform->Children();  // grows when `visit` adds some
  for (std::size_t i = 0; i < children.size(); ++i) children[i]->GetObject().ForTree(visit);
}

}  // namespace engine
