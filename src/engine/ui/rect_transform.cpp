/*
 * Turns anchors, pivot, size and position into the local position of the transform, and passes the
 * result down to the child rectangles. The setters first take over a move made directly on the
 * transform, then store their value and refresh if something differs. The link between both sides
 * is the place of the last refresh: a transform that is elsewhere was moved from outside, and the
 * difference goes into the position.
 */
#include "engine/ui/rect_transform.h"

#include <utility>

#include "engine/assets/component_type.h"

namespace engine {

REGISTER_COMPONENT(RectTransform);

RectTransform& RectTransform::SetAnchors(Vec2 min, Vec2 max) {
  TakeMoves();
  const bool isNew = !Same(min, _anchorMin) || !Same(max, _anchorMax);
  _anchorMin = min;
  _anchorMax = max;
  RefreshIfChanged(isNew);
  return *this;
}

RectTransform& RectTransform::SetPivot(Vec2 pivot) {
  TakeMoves();
  const bool isNew = !Same(pivot, std::exchange(_pivot, pivot));
  RefreshIfChanged(isNew);
  return *this;
}

RectTransform& RectTransform::SetSize(Vec2 size) {
  TakeMoves();
  const bool isNew = !Same(size, std::exchange(_size, size));
  RefreshIfChanged(isNew);
  return *this;
}

Vec2 RectTransform::Position() const {
  TakeMoves();
  return _position;
}

RectTransform& RectTransform::SetPosition(Vec2 position) {
  // Has to come before the write, or an earlier move would be added to the new position: 10, moved
  // to 15 and then set to 20, would end at 25.
  TakeMoves();
  const bool isNew = !Same(position, std::exchange(_position, position));
  RefreshIfChanged(isNew);
  return *this;
}

RectTransform& RectTransform::StretchToParent() {
  _anchorMin = {0, 0};
  _anchorMax = {1, 1};
  _size = _position = {0, 0};
  // Makes TakeMoves return at once, so that an earlier move is not added to the position that was
  // just cleared.
  _isPlaced = false;
  Refresh();
  return *this;
}

Vec2 RectTransform::FullSize() const {
  // Apart, the anchors need the parent's size, which may in turn need its own parent's. A size of
  // -40 between anchors 0 and 1 of a parent 1280 wide gives 1240.
  if (Same(_anchorMin, _anchorMax)) return _size;
  const auto* parent = Parent();
  return parent ? _size + parent->FullSize() * (_anchorMax - _anchorMin) : _size;
}

Rect RectTransform::Area() const {
  const Vec2 size = FullSize(), low = -(size * _pivot);
  return {low.x, low.y, size.x, size.y};
}

// Changes the stored size by what the actual one lacks: with -40 in a parent of 1280, asking for
// 1000 stores -40 + 1000 - 1240 = -280.
void RectTransform::SetFullSize(Vec2 size) { SetSize(_size + size - FullSize()); }

RectTransform* RectTransform::Parent() const {
  auto* parent = GetTransform().Parent();
  return parent ? parent->Find<RectTransform>() : nullptr;
}

Vec2 RectTransform::PlaceIn(const RectTransform& parent, Vec2 parentSize) const {
  // The pivot also picks the point between the anchors that the position counts from. For a parent
  // 720 high with pivot 0.5, anchors at 1 and position -20, the place is -360 + 720 - 20 = 340.
  const Vec2 share = _anchorMin + (_anchorMax - _anchorMin) * _pivot;
  return -(parentSize * parent._pivot) + parentSize * share + _position;
}

void RectTransform::TakeMoves() const {
  if (!_isPlaced) return;
  const Vec3 now = GetTransform().LocalPosition();
  if (Same(now, _placed)) return;
  _position += (now - _placed).XY();
  // Remembered so that the same move is counted once.
  _placed = now;
}

void RectTransform::Refresh() {
  const auto* parent = Parent();
  Refresh(parent, parent ? parent->FullSize() : Vec2());
}

void RectTransform::Refresh(const RectTransform* parent, Vec2 parentSize) {
  TakeMoves();
  _shownSize = _size;
  // The canvas itself places its root.
  if (parent) {
    _shownSize += parentSize * (_anchorMax - _anchorMin);
    const Vec3 place(PlaceIn(*parent, parentSize), GetTransform().LocalPosition().z);
    // After TakeMoves, _placed is where the transform is now, so an equal place needs no write.
    if (!_isPlaced || !Same(place, _placed)) GetTransform().SetLocalPosition(place);
    _placed = place;
    _isPlaced = true;
  }
  for (auto* child : GetTransform().Children()) {
    if (auto* rect = child->Find<RectTransform>()) rect->Refresh(this, _shownSize);
  }
}

// Layouts write the same values in each frame. They matter only if the parent or its size has changed.
void RectTransform::RefreshIfChanged(bool isWritten) {
  const auto* parent = Parent();
  const Vec2 parentSize = parent ? parent->FullSize() : Vec2();
  // A move that was just taken changed _position and _placed alike, so it passes this test without
  // a refresh. A rectangle without a parent has no place to compare and is refreshed.
  if (!isWritten && _isPlaced && parent && Same(_shownSize, FullSize()) &&
      Same(PlaceIn(*parent, parentSize), _placed.XY())) {
    return;
  }
  Refresh(parent, parentSize);
}

RectTransform& AddRect(Component& parent, std::string name) {
  auto& rect = GameObject::Create(std::move(name), &parent.GetTransform()).Add<RectTransform>();
  return rect.StretchToParent();
}

}  // namespace engine
