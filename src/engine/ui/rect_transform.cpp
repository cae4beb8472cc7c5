#include "engine/ui/rect_transform.h"

#include "engine/assets/component_type.h"

namespace engine {

REGISTER_COMPONENT(RectTransform);

RectTransform& RectTransform::SetAnchors(Vec2 min, Vec2 max) {
  TakeMoves();
  _anchorMin = min;
  _anchorMax = max;
  Refresh();
  return *this;
}

RectTransform& RectTransform::SetPivot(Vec2 pivot) {
  TakeMoves();
  _pivot = pivot;
  Refresh();
  return *this;
}

RectTransform& RectTransform::SetSize(Vec2 size) {
  TakeMoves();
  _size = size;
  Refresh();
  return *this;
}

Vec2 RectTransform::Position() const {
  TakeMoves();
  return _position;
}

RectTransform& RectTransform::SetPosition(Vec2 position) {
  TakeMoves();
  _position = position;
  Refresh();
  return *this;
}

RectTransform& RectTransform::StretchToParent() {
  _anchorMin = {0, 0};
  _anchorMax = {1, 1};
  _size = _position = {0, 0};
  _isPlaced = false;
  Refresh();
  return *this;
}

Vec2 RectTransform::FullSize() const {
  const auto* parent = Parent();
  return parent ? _size + parent->FullSize() * (_anchorMax - _anchorMin) : _size;
}

Rect RectTransform::Area() const {
  const Vec2 size = FullSize(), low = -(size * _pivot);
  return {low.x, low.y, size.x, size.y};
}

void RectTransform::SetFullSize(Vec2 size) { SetSize(_size + size - FullSize()); }

RectTransform* RectTransform::Parent() const {
  auto* parent = GetTransform().Parent();
  return parent ? parent->Find<RectTransform>() : nullptr;
}

Vec2 RectTransform::AnchorPoint() const {
  const auto* parent = Parent();
  if (!parent) return {};
  const Rect area = parent->Area();
  const Vec2 share = _anchorMin + (_anchorMax - _anchorMin) * _pivot;
  return area.Low() + area.Size() * share;
}

void RectTransform::TakeMoves() const {
  if (!_isPlaced) return;
  const Vec3 now = GetTransform().LocalPosition();
  if (Same(now, _placed)) return;
  _position += (now - _placed).XY();
  _placed = now;
}

void RectTransform::Refresh() {
  TakeMoves();
  // The root of a canvas stands where the canvas puts it.
  if (Parent()) {
    const Vec3 place(AnchorPoint() + _position, GetTransform().LocalPosition().z);
    if (!_isPlaced || !Same(place, _placed)) GetTransform().SetLocalPosition(place);
    _placed = place;
    _isPlaced = true;
  }
  for (auto* child : GetTransform().Children()) {
    if (auto* rect = child->Find<RectTransform>()) rect->Refresh();
  }
}

RectTransform& AddRect(Component& parent, std::string name) {
  auto& rect = GameObject::Create(std::move(name), &parent.GetTransform()).Add<RectTransform>();
  return rect.StretchToParent();
}

}  // namespace engine
