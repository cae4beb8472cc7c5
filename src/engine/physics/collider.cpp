/*
 * Computes the outlines of colliders in the world and reports to PhysicsWorld what needs an
 * update. A changed field discards the outline and marks the collider stale, while a move only
 * puts it on the list of due ones. Form compares transform versions instead of relying on notices,
 * so it is also right while the collider is disabled and hears of no moves.
 */
#include "engine/physics/collider.h"

#include <cmath>

#include "engine/assets/component_type.h"
#include "engine/objects/transform.h"
#include "engine/physics/physics_world.h"
#include "engine/physics/rigidbody.h"

namespace engine {

static std::uint32_t lastNumber = 0;

Collider::Collider() : _number(++lastNumber) {}

Collider::~Collider() {
  // Ignoring is mutual, so the others would otherwise keep a dangling pointer.
  for (auto* other : _ignored) std::erase(other->_ignored, this);
}

Rigidbody* Collider::Body() const { return GetObject().FindInParents<Rigidbody>(); }

void Collider::Changed() {
  _isFormKnown = false;
  SetStale();
}

void Collider::SetStale() {
  _isStale = true;
  PhysicsWorld::SetStale();
  OnMoved();
}

void Collider::OnMoved() {
  // The flag keeps it from being listed twice, however often it moves before the list is
  // processed.
  if (IsRunning() && !std::exchange(_isDue, true)) PhysicsWorld::NoteDue(*this);
}

void Collider::OnEnable() {
  GetTransform().Tell(*this);
  Changed();
}

void Collider::OnDisable() {
  GetTransform().TellNoMore(*this);
  PhysicsWorld::Get().Remove(*this);
}

const Outline& Collider::Form() const {
  const auto version = GetTransform().Version();
  if (!_isFormKnown || _formVersion != version) {
    _form = MakeForm();
    _formVersion = version;
    _isFormKnown = true;
  }
  return _form;
}

Vec2 Collider::ToWorld(Vec2 point) const { return GetTransform().ToWorld(_offset + point).XY(); }

Outline BoxCollider::MakeForm() const {
  // The edge widens the box but leaves its corners sharp: size 1 with edge 0.1 gives half a side
  // of 0.6.
  const Vec2 half = _size / 2 + Vec2{_edgeRadius, _edgeRadius};
  return Outline::Around({ToWorld(-half), ToWorld({half.x, -half.y}), ToWorld(half), ToWorld({-half.x, half.y})});
}

Outline CircleCollider::MakeForm() const {
  const Vec2 scale = GetTransform().LossyScale();
  // A circle stays a circle under uneven scale, and the larger factor wins: radius 0.5 at scale
  // (2, -3) gives 1.5.
  return {{ToWorld({})}, _radius * Max(std::abs(scale.x), std::abs(scale.y))};
}

Outline CapsuleCollider::MakeForm() const {
  const Vec2 centre = ToWorld({});
  Vec2 side = ToWorld({_size.x / 2, 0}) - centre, top = ToWorld({0, _size.y / 2}) - centre;
  // Makes `top` the longer half after scaling. Size (1, 2) unscaled gives radius 0.5 and end
  // centres 0.5 from the middle; equal sides leave a single point, a circle.
  if (side.SquaredLength() > top.SquaredLength()) std::swap(side, top);
  const float radius = side.Length();
  const Vec2 toEnd = top.Normalized() * (top.Length() - radius);
  if (toEnd == Vec2()) return {{centre}, radius};
  return {{centre - toEnd, centre + toEnd}, radius};
}

Outline PolygonCollider::MakeForm() const {
  std::vector<Vec2> points;
  for (const Vec2 point : _points) points.push_back(ToWorld(point));
  return Outline::Around(std::move(points));
}

REGISTER_COMPONENT(BoxCollider);
REGISTER_COMPONENT(CircleCollider);
REGISTER_COMPONENT(CapsuleCollider);
REGISTER_COMPONENT(PolygonCollider);

}  // namespace engine
