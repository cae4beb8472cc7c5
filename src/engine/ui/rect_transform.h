// The place of a control: a rectangle attached to its parent's by anchors, which are fractions of the parent's size.
//
//   auto& bar = AddRect(parent, "bar");              // fills its parent
//   bar.SetAnchors({0, 1}, {1, 1}).SetPivot({0.5f, 1}).SetSize({-40, 80}).SetPosition({0, -20});
//
// If the anchors are one point, `size` is that of the rectangle; if they are apart, it is added to the part of the
// parent between them. The position is the offset from the anchors to the pivot. It follows when the object's transform
// is moved, and both are in the units of the canvas.
#pragma once

#include <string>

#include "engine/data/fields.h"
#include "engine/objects/component.h"

namespace engine {

class RectTransform final : public Component {
 public:
  static auto Fields() {
    return FieldList(Field("anchorMin", &RectTransform::_anchorMin), Field("anchorMax", &RectTransform::_anchorMax),
                     Field("pivot", &RectTransform::_pivot), Field("size", &RectTransform::_size),
                     Field("position", &RectTransform::_position));
  }

  Vec2 AnchorMin() const { return _anchorMin; }
  Vec2 AnchorMax() const { return _anchorMax; }
  RectTransform& SetAnchors(Vec2 min, Vec2 max);
  RectTransform& SetAnchor(Vec2 anchor) { return SetAnchors(anchor, anchor); }
  Vec2 Pivot() const { return _pivot; }
  RectTransform& SetPivot(Vec2 pivot);
  Vec2 Size() const { return _size; }
  RectTransform& SetSize(Vec2 size);
  Vec2 Position() const;
  RectTransform& SetPosition(Vec2 position);
  RectTransform& StretchToParent();  // covers its parent exactly

  Vec2 FullSize() const;  // the actual size
  Rect Area() const;      // relative to its pivot, in its own units
  // Sets the actual size, whatever the anchors are.
  void SetFullSize(Vec2 size);

  RectTransform* Parent() const;

  // Places this rectangle and all below it. Runs once per frame for all rectangles, and immediately after a change.
  void Refresh();

  void Awake() override { Refresh(); }

 private:
  void Refresh(const RectTransform* parent, Vec2 parentSize);
  void RefreshIfChanged(bool isWritten);
  Vec2 PlaceIn(const RectTransform& parent, Vec2 parentSize) const;
  void TakeMoves() const;

  Vec2 _anchorMin{0.5f, 0.5f}, _anchorMax{0.5f, 0.5f}, _pivot{0.5f, 0.5f}, _size{100, 100};
  mutable Vec2 _position;
  mutable Vec3 _placed;  // where Refresh put the transform; if it is elsewhere, it was moved
  bool _isPlaced = false;
  Vec2 _shownSize;  // the size that the children were placed for
};

// A new object with a rectangle that fills its parent's.
RectTransform& AddRect(Component& parent, std::string name);

}  // namespace engine
