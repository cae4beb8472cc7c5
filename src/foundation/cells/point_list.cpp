/*
 * Holds a path together with its length and a stream that publishes the list's own address.
 * Changes to the points end in NotifyChanged, which renews the length before it publishes, so
 * subscribers read a length that fits the points. Because the stream refers to this very object,
 * copying takes over the points only, and the destructor has to withdraw the value.
 */
#include "foundation/cells/point_list.h"

#include <algorithm>

namespace foundation {

using engine::Vec2;

namespace {

// Continues the path by one unit beyond `last`.
Vec2 Continue(const Vec2* beforeLast, const Vec2& last, Vec2 direction) {
  // Two equal points have no direction, so the new point then falls on the last one.
  return last + (beforeLast ? (last - *beforeLast).Normalized() : direction);
}

}  // namespace

PointList::PointList(int count) : PointList(Points()) {
  for (int i = 0; i < count; ++i) AddPoint();
}

PointList::PointList(Points points)
    : Stream(engine::AnyStream(new engine::ValueSource<const PointList*>(this))), _points(std::move(points)) {
  RecalculateLength();
}

// Goes through SetPoints, so this list keeps its own subscribers and tells them of the new points.
PointList& PointList::operator=(const PointList& other) {
  SetFrom(other);
  return *this;
}

PointList::~PointList() {
  Core().hasValue = false;  // the stream may outlive the list
  Core().Drop();
}

bool PointList::IsClosed() const { return Count() >= 2 && engine::Distance(_points.front(), _points.back()) < 0.001f; }

Vec2 PointList::GetPointAtDistance(float distance) const {
  if (_points.empty()) return {};
  for (std::size_t i = 1; i < _points.size(); ++i) {
    const float length = engine::Distance(_points[i - 1], _points[i]);
    // For distances from 0 up, a segment without length never gets here, so the division is by
    // more than 0. A negative distance relies on Lerp to limit its factor.
    if (distance < length) return engine::Lerp(_points[i - 1], _points[i], distance / length);
    distance -= length;
  }
  return _points.back();
}

int PointList::CopyInto(std::span<Vec2> target) const {
  const std::size_t count = std::min(target.size(), _points.size());
  std::copy_n(_points.begin(), count, target.begin());
  return static_cast<int>(count);
}

void PointList::AddPoint() {
  const std::size_t count = _points.size();
  _points.push_back(count == 0 ? Vec2() : Continue(count > 1 ? &_points[count - 2] : nullptr, _points.back(), {1, 0}));
  NotifyChanged();
}

void PointList::AddPointAtStart() {
  const std::size_t count = _points.size();
  // Passing the second point as the one before makes the path grow backwards, away from it.
  const Vec2 first = count == 0 ? Vec2() : Continue(count > 1 ? &_points[1] : nullptr, _points.front(), {-1, 0});
  _points.insert(_points.begin(), first);
  NotifyChanged();
}

void PointList::SetPoints(std::span<const Vec2> points) {
  if (std::ranges::equal(points, _points)) return;
  _points = Points(points.begin(), points.end());  // copied first: they may be a part of this list
  NotifyChanged();
}

engine::ValueSource<const PointList*>& PointList::Core() const {
  // The cast holds because the constructor created the feed as this type.
  return static_cast<engine::ValueSource<const PointList*>&>(*GetFeed());
}

void PointList::NotifyChanged() {
  RecalculateLength();
  const PointList* const self = this;
  Core().Publish(&self);
}

void PointList::RecalculateLength() {
  _length = 0;
  for (std::size_t i = 1; i < _points.size(); ++i) _length += engine::Distance(_points[i - 1], _points[i]);
}

}  // namespace foundation
