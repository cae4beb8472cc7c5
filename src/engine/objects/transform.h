// Where an object stands: relative to its parent, and in the world. Angles are degrees, counter-clockwise; z only
// decides what is drawn on top. Writes act at once, on the colliders below too.
#pragma once

#include <vector>

#include "engine/base/vec.h"
#include "engine/objects/component.h"

namespace engine {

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
  Vec2 LossyScale() const;  // of all parents together; exact unless a turned child stands under an uneven scale

  Vec3 ToWorld(Vec3 point) const;
  Vec3 ToLocal(Vec3 point) const;
  Vec2 DirectionToWorld(Vec2 direction) const;  // turned, neither mirrored nor scaled

  Transform* Parent() const { return _parent; }
  // Null makes it a root of its scene. Keeping the world place adjusts the local values, else those stay.
  void SetParent(Transform* parent, bool keepWorldPlace = true);
  bool IsChildOf(const Transform& other) const;  // at any depth, also of itself
  int ChildCount() const { return static_cast<int>(_children.size()); }
  Transform& Child(int index) const;  // throws OutOfRangeError
  const std::vector<Transform*>& Children() const { return _children; }
  int SiblingIndex() const;
  void SetSiblingIndex(int index);  // clamped
  void SetAsFirstSibling() { SetSiblingIndex(0); }
  void SetAsLastSibling();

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
  std::vector<Transform*>& Siblings() const;

  Vec3 _position;
  float _rotation = 0;
  Vec2 _scale{1, 1};
  Transform* _parent = nullptr;
  std::vector<Transform*> _children;
  mutable Matrix _world;
  mutable bool _isWorldKnown = false;
  std::uint32_t _version = 0;
  static inline std::uint64_t _anyVersion = 0;
};

}  // namespace engine
