// The place of a control: a rectangle that hangs on its parent's by anchors, which are shares of the parent's size.
//
//   auto& bar = AddRect(parent, "bar");              // fills its parent
//   bar.SetAnchors({0, 1}, {1, 1}).SetPivot({0.5f, 1}).SetSize({-40, 80}).SetPosition({0, -20});
//
// Where the anchors are one point, the size is the rectangle's own; where they are apart, it is what the rectangle has
// more than the part of the parent between them. The position leads from the anchors to the pivot. It follows when
// somebody moves the object's transform, and both are in the units of the canvas.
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

  Vec2 FullSize() const;  // as it appears
  Rect Area() const;      // about its pivot, in its own units
  // Makes it appear so large, whatever the anchors are.
  void SetFullSize(Vec2 size);

  RectTransform* Parent() const;

  // Puts this one and all below in place. The frame does so once for all; writes do so at once.
  void Refresh();

  void Awake() override { Refresh(); }

 private:
  void Refresh(const RectTransform* parent, Vec2 parentSize);
  void RefreshIfChanged(bool isWritten);
  Vec2 PlaceIn(const RectTransform& parent, Vec2 parentSize) const;
  void TakeMoves() const;

  Vec2 _anchorMin{0.5f, 0.5f}, _anchorMax{0.5f, 0.5f}, _pivot{0.5f, 0.5f}, _size{100, 100};
  mutable Vec2 _position;
  mutable Vec3 _placed;  // where Refresh put the transform; when it stands elsewhere, somebody has moved it
  bool _isPlaced = false;
  Vec2 _shownSize;  // for which those below were put in place
};

// A new object with a rectangle that fills its parent's.
RectTransform& AddRect(Component& parent, std::string name);

}  // namespace engine
