/*
 * Places the object at a base position plus a fraction of the view point's distance from that
 * base. Bind starts the listening, and each new view point goes through SetTarget. Before it
 * applies an offset, RefreshBase compares the current position with the last one written, so a
 * move made by other code becomes the new base.
 */
#include "foundation/views/parallax_offset.h"

#include <fmt/format.h>

#include "engine/assets/component_type.h"
#include "engine/base/errors.h"
#include "engine/streams/timer.h"

namespace foundation {

using namespace engine;

REGISTER_COMPONENT(ParallaxOffset);

namespace {

// The tolerance keeps float rounding from being taken for a move. Depth is not compared.
bool HasMoved(Vec3 from, Vec3 to) { return std::abs(from.x - to.x) > 0.01f || std::abs(from.y - to.y) > 0.01f; }

}  // namespace

void ParallaxOffset::Init(const Points& viewPoints, int layerKey, Axis axis, float multiplier) {
  _layerKey = layerKey;
  _axis = axis;
  _multiplier = multiplier;
  Bind(viewPoints);
}

void ParallaxOffset::BindWithRect(const Stream<Rect>& places, const Points& viewPoints) {
  _places.Clear();
  places.Subscribe(_places, [this](const Rect& place) { GetTransform().SetPosition(place.Centre()); });
  Bind(viewPoints);
}

void ParallaxOffset::Bind(const Points& viewPoints) {
  _viewPoints.Clear();
  // With no target stored, the first point after a new Bind is applied even if it equals the old
  // one.
  _target.reset();
  _scaleFactor = FindScaleFactor();
  if (_isInitialised) return Listen(viewPoints);

  TakePlaceAsBase();
  // Only the first Bind waits a frame before it listens. The wait is held in _viewPoints, so
  // another Bind in the meantime cancels it and starts again.
  NextFrame().Subscribe(_viewPoints, [this, viewPoints] {
    _isInitialised = true;
    Listen(viewPoints);
  });
}

void ParallaxOffset::Listen(const Points& viewPoints) {
  viewPoints.SubscribeGuarded(_viewPoints, [this](Vec3 point) {
    if (!_target || *_target != point) SetTarget(point);
  });
}

void ParallaxOffset::SetTarget(Vec3 viewPoint) {
  // Looked up before anything changes, so a layer without a factor leaves target, base and
  // position as they were.
  const auto factor = _factors.find(_layerKey);
  if (factor == _factors.end()) {
    throw KeyMissingError(fmt::format("parallax of \"{}\": no factor for layer {}", Name(), _layerKey));
  }
  _target = viewPoint;
  RefreshBase();
  Vec2 way = viewPoint.XY() - _base.XY();
  if (_axis == Axis::X) way.y = 0;
  if (_axis == Axis::Y) way.x = 0;
  // With the default 0.6 of layer 0 and no other scaling, a view point 10 to the right of the base
  // shifts the object by 6.
  const Vec3 offset = way * (factor->second * _multiplier * _scaleFactor);
  _last = _base + offset;
  _localLast = _localBase + offset;
  GetTransform().SetLocalPosition(_localLast);
}

void ParallaxOffset::Reapply() {
  if (_reappliesOnDemand && _target) SetTarget(*_target);
}

void ParallaxOffset::RefreshBase() {
  const auto& transform = GetTransform();
  const bool hasMovedLocally = HasMoved(_localLast, transform.LocalPosition());
  if (!hasMovedLocally && !HasMoved(_last, transform.Position())) return;
  // A move of the parent alone leaves the local position unchanged, so then just the world base is
  // taken anew.
  if (hasMovedLocally) _localBase = _localLast = transform.LocalPosition();
  _base = _last = transform.Position();
  _scaleFactor = FindScaleFactor();
}

void ParallaxOffset::TakePlaceAsBase() {
  _base = _last = GetTransform().Position();
  _localBase = _localLast = GetTransform().LocalPosition();
}

float ParallaxOffset::FindScaleFactor() const {
  if (!_usesScale) return 1;
  const Vec2 scale = GetTransform().LossyScale();
  // A mirrored object has a negative scale, hence the absolute values. A scale of 0.5 halves the
  // offset, while 2 is capped at 1.
  return Min(1.f, (std::abs(scale.x) + std::abs(scale.y)) / 2);
}

}  // namespace foundation
