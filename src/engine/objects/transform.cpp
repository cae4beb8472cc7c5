/*
 * Keeps each object's local place and derives its world place on demand. Setters store a local
 * value and call Touch, which discards the cached matrices of the whole subtree and notifies
 * listeners; World rebuilds a matrix from the parent's when next asked. Sibling lists hold the
 * order of children and of scene roots, and SetParent moves a transform between them.
 */
#include "engine/objects/transform.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/errors.h"
#include "engine/objects/object_world.h"

namespace engine {
namespace {

// A scale of 0 flattens an object, and cannot be undone: everything inside maps to 0.
float Divided(float value, float by) { return by == 0 ? 0 : value / by; }

}  // namespace

void Siblings::Remove(const Transform& transform) {
  // Searching backwards gives a reverse iterator, whose base() lies one element further on;
  // stepping once before base() yields the forward iterator to the same element.
  const auto found = std::find(All().rbegin(), All().rend(), &transform);  // mostly one of the youngest
  if (found != _all.rend()) _all.erase(std::next(found).base());
}

void Siblings::DropDead() const {
  _areAnyDead = false;
  std::erase_if(_all, [](const Transform* transform) { return !Object::IsAlive(transform->Id()); });
}

// Ignores an unchanged value: hundreds of bodies and limbs set one in each frame.
void Transform::SetLocalPosition(Vec3 position) {
  if (Same(position, _position)) return;
  _position = position;
  Touch();
}

void Transform::SetLocalRotation(float degrees) {
  if (Same(degrees, _rotation)) return;
  _rotation = degrees;
  Touch();
}

void Transform::SetLocalScale(Vec2 scale) {
  if (Same(scale, _scale)) return;
  _scale = scale;
  Touch();
}

Vec3 Transform::Position() const { return World().shift; }
void Transform::SetPosition(Vec3 position) { SetLocalPosition(_parent ? _parent->ToLocal(position) : position); }
// A plain sum that is not wrapped: 20 degrees under a parent at 350 gives 370.
float Transform::Rotation() const { return _parent ? _parent->Rotation() + _rotation : _rotation; }
void Transform::SetRotation(float degrees) { SetLocalRotation(_parent ? degrees - _parent->Rotation() : degrees); }
Vec2 Transform::LossyScale() const { return _parent ? _parent->LossyScale() * _scale : _scale; }

Vec3 Transform::ToWorld(Vec3 p) const {
  const auto& m = World();
  return {m.a * p.x + m.c * p.y + m.shift.x, m.b * p.x + m.d * p.y + m.shift.y, p.z + m.shift.z};
}

// Inverts the 2x2 part of the matrix. With scale (2, 4) and no rotation the determinant is 8, so a
// point (6, 8) away from the origin of this transform becomes (4 * 6 / 8, 2 * 8 / 8) = (3, 2).
Vec3 Transform::ToLocal(Vec3 point) const {
  const auto& m = World();
  const Vec3 p = point - m.shift;
  const float determinant = m.a * m.d - m.b * m.c;
  return {Divided(m.d * p.x - m.c * p.y, determinant), Divided(m.a * p.y - m.b * p.x, determinant), p.z};
}

Vec2 Transform::DirectionToWorld(Vec2 direction) const { return direction.Rotated(Rotation()); }

void Transform::SetParent(Transform* parent, bool keepWorldPlace) {
  if (parent == _parent) return;
  if (parent && parent->GetObject().HasEnded()) {
    throw InvalidOperationError(
        fmt::format("\"{}\" cannot be a child of \"{}\", which was destroyed", Name(), parent->Name()));
  }
  // IsChildOf counts the transform itself, so this also rejects making it its own parent. A cycle
  // would make World and Rotation recurse without end.
  if (parent && parent->IsChildOf(*this)) {
    throw InvalidOperationError(
        fmt::format("\"{}\" cannot be a child of \"{}\", its own descendant", Name(), parent->Name()));
  }
  // Read before the parent changes, since all three are computed through it.
  const Vec3 position = Position();
  const float rotation = Rotation();
  const Vec2 scale = LossyScale();

  // Siblings() picks its list by the current parent, so removal must come before the assignment
  // and insertion after it.
  Siblings().Remove(*this);
  _parent = parent;
  auto& object = GetObject();
  if (parent) ObjectWorld::Get().SceneChanged(*this, parent->GetObject().GetScene());
  Siblings().All().push_back(this);
  if (keepWorldPlace) {
    // Undoes the new parent's part: a world rotation of 90 under a parent at 30 becomes a local
    // 60. Below a parent scaled to 0 the local scale becomes 0 as well.
    const Vec2 above = parent ? parent->LossyScale() : Vec2{1, 1};
    _scale = {Divided(scale.x, above.x), Divided(scale.y, above.y)};
    _rotation = parent ? rotation - parent->Rotation() : rotation;
    _position = parent ? parent->ToLocal(position) : position;
  }
  Touch();
  ObjectWorld::Get().ActivityChanged(object);
}

bool Transform::IsChildOf(const Transform& other) const {
  for (auto* t = this; t; t = t->_parent) {
    if (t == &other) return true;
  }
  return false;
}

Transform& Transform::Child(int index) const {
  if (index < 0 || index >= ChildCount()) {
    throw OutOfRangeError(fmt::format("\"{}\" has {} children, but no number {}", Name(), ChildCount(), index));
  }
  return *Children()[static_cast<std::size_t>(index)];
}

void Transform::SetSiblingIndex(int index) {
  auto& siblings = Siblings().All();
  // Removed first, so the index counts among the others: in A, B, C, moving A to 1 gives B, A, C,
  // and 3 is clamped to 2, the end. The place in the world is unchanged, so the cached matrix
  // stays and no listener is called.
  std::erase(siblings, this);
  siblings.insert(siblings.begin() + Clamp(index, 0, static_cast<int>(siblings.size())), this);
  ++_version;
  ++_anyVersion;
}

void Transform::SetAsLastSibling() { SetSiblingIndex(static_cast<int>(Siblings().All().size())); }

Siblings& Transform::Siblings() const { return _parent ? _parent->_children : GetObject().GetScene()._roots; }

const Transform::Matrix& Transform::World() const {
  if (_isWorldKnown) return _world;
  // The images of the two axes, scaled and then turned. Scale (2, 1) with 90 degrees gives the
  // columns (0, 2) and (-1, 0).
  const Vec2 x = Vec2{_scale.x, 0}.Rotated(_rotation), y = Vec2{0, _scale.y}.Rotated(_rotation);
  _world = {x.x, x.y, y.x, y.y, _position};
  if (_parent) {
    const auto& p = _parent->World();
    const auto apply = [&p](Vec2 v) { return Vec2{p.a * v.x + p.c * v.y, p.b * v.x + p.d * v.y}; };
    const Vec2 a = apply(x), c = apply(y);
    _world = {a.x, a.y, c.x, c.y, Vec3(apply(_position.XY()), _position.z) + p.shift};
  }
  _isWorldKnown = true;
  return _world;
}

// The list is threaded through the listeners themselves, so nothing is allocated, but a listener
// can be in the list of only one transform at a time.
void Transform::Tell(MoveListener& listener) { listener._next = std::exchange(_listeners, &listener); }

void Transform::TellNoMore(MoveListener& listener) {
  // Walks the links rather than the listeners, so the first one needs no special case. One that is
  // not in the list is ignored.
  for (auto** place = &_listeners; *place; place = &(*place)->_next) {
    if (*place != &listener) continue;
    *place = listener._next;
    return;
  }
}

void Transform::Touch() {
  ++_version;
  ++_anyVersion;
  _isWorldKnown = false;
  // Listeners run before the children are touched, so the cached places below may still be old at
  // this moment.
  for (auto* listener = _listeners; listener; listener = listener->_next) listener->OnMoved();
  for (auto* child : Children()) child->Touch();
}

}  // namespace engine
