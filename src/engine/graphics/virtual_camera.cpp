/*
 * Keeps a list of enabled virtual cameras and, in the late update, moves each one's own position
 * towards its goal, then pushes it back until the view lies within the bounds. Only the last in
 * the list passes its position and size on to the real camera. The confined position is where the
 * next frame's smoothing starts.
 */
#include "engine/graphics/virtual_camera.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/graphics/screen.h"
#include "engine/objects/transform.h"

namespace engine {
namespace {

std::vector<VirtualCamera*>& Enabled() {  // the last one drives
  static std::vector<VirtualCamera*> cameras;
  return cameras;
}

// Counts the sides to the right of the point: an odd number means inside.
bool IsInside(std::span<const Vec2> polygon, Vec2 point) {
  bool isInside = false;
  for (std::size_t i = 0, before = polygon.size() - 1; i < polygon.size(); before = i++) {
    const Vec2 a = polygon[i], b = polygon[before];
    // A corner at the point's height counts as not above it, so two sides meeting there are not
    // miscounted. Level sides never cross, which keeps the division below from being by zero.
    const bool crosses = (a.y > point.y) != (b.y > point.y);
    if (crosses && point.x < (b.x - a.x) * (point.y - a.y) / (b.y - a.y) + a.x) isInside = !isInside;
  }
  return isInside;
}

// Needs at least one corner.
Vec2 Nearest(std::span<const Vec2> polygon, Vec2 point) {
  Vec2 nearest = polygon.front();
  for (std::size_t i = 0, before = polygon.size() - 1; i < polygon.size(); before = i++) {
    const Vec2 side = polygon[i] - polygon[before];
    const float length = side.SquaredLength();
    const Vec2 candidate =
        polygon[before] + side * (length > 0 ? Clamp01(Dot(point - polygon[before], side) / length) : 0);
    if (Distance(candidate, point) < Distance(nearest, point)) nearest = candidate;
  }
  return nearest;
}

REGISTER_COMPONENT(VirtualCamera);

}  // namespace

void VirtualCamera::OnEnable() {
  Enabled().push_back(this);
  _cuts = true;
}
void VirtualCamera::OnDisable() { std::erase(Enabled(), this); }

float VirtualCamera::OrthographicSize() const { return _orthographicSize * GetTransform().LocalScale().y; }

void VirtualCamera::LateUpdate() {
  Camera* camera = _camera ? _camera.Get() : Camera::Main();
  const Vec3 own = GetTransform().Position();
  const Vec2 goal = _target ? _target->Position().XY() + _offset : own.XY();
  Vec2 middle = goal;
  // The flag is cleared as it is read, so a cut lasts one frame.
  if (!std::exchange(_cuts, false)) {
    middle = SmoothDamp(_position.XY(), goal, _velocity, _smoothing, Clock::GameDelta());
  } else {
    _velocity = {};
  }
  _position = Vec3(Confined(middle, Screen::Aspect()), own.z);
  // The position above is updated first, so that it is current even for those that do not drive.
  if (!camera || Enabled().back() != this) return;
  camera->GetTransform().SetPosition({_position.x, _position.y, camera->GetTransform().Position().z});
  camera->SetOrthographicSize(OrthographicSize());
}

// Corners outside the polygon push the view back. A view that is too large is pushed to and fro, half as far after each
// reversal, and settles in the middle.
Vec2 VirtualCamera::Confined(Vec2 middle, float aspect) const {
  if (_bounds.size() < 3) return middle;
  const Vec2 half = Vec2{aspect, 1} * OrthographicSize();
  constexpr int MaxPushes = 12;  // one is enough for a rectangle with room
  Vec2 strength{1, 1}, last;
  for (int i = 0; i < MaxPushes; ++i) {
    Vec2 least, most;
    for (const Vec2 side : {Vec2{-1, -1}, Vec2{1, -1}, Vec2{1, 1}, Vec2{-1, 1}}) {
      const Vec2 corner = middle + half * side;
      if (IsInside(_bounds, corner)) continue;
      const Vec2 push = Nearest(_bounds, corner) - corner;
      least = {Min(least.x, push.x), Min(least.y, push.y)};
      most = {Max(most.x, push.x), Max(most.y, push.y)};
    }
    // Opposite pushes cancel out. Take bounds from 0 to 10 and a view 12 wide around 3: its left
    // side is pushed by 3, to a middle of 6. Now the right side is pushed by -2, halved to -1, and
    // at 5 both sides stick out by 1 and the sum is 0.
    const Vec2 push = least + most;
    if (push.SquaredLength() < 1e-8f) break;
    if (push.x * last.x < 0) strength.x /= 2;
    if (push.y * last.y < 0) strength.y /= 2;
    middle += push * strength;
    last = push;
  }
  return middle;
}

}  // namespace engine
