// Arranges its children on a circle around its middle, evenly along all or a part of it.
//
//   "RectLayout": {"radius": 140, "startAngle": 90}    // in a prefab: the first one on top
//
// Angles are in degrees, from the right and counter-clockwise.
#pragma once

#include "engine/ui/layout.h"

namespace ui {

class RectLayout final : public engine::LayoutGroup {
 public:
  static auto Fields() {
    using engine::Field;
    using R = RectLayout;
    return engine::FieldList(
        Field("radius", &R::Radius), Field("clockwise", &R::Clockwise),
        Field("centerSingleChild", &R::CenterSingleChild), Field("minAngle", &R::MinAngle),
        Field("maxAngle", &R::MaxAngle), Field("startAngle", &R::StartAngle),
        Field("rotateChildren", &R::RotateChildren), Field("childRotationOffset", &R::ChildRotationOffset),
        Field("controlChildWidth", &R::ControlChildWidth), Field("childWidth", &R::ChildWidth),
        Field("maxWidthStep", &R::MaxWidthStep), Field("childWidthFromRadius", &R::ChildWidthFromRadius),
        Field("widthRadiusFactor", &R::WidthRadiusFactor), Field("controlChildHeight", &R::ControlChildHeight),
        Field("childHeight", &R::ChildHeight), Field("childHeightFromRadius", &R::ChildHeightFromRadius),
        Field("heightRadiusFactor", &R::HeightRadiusFactor));
  }

  // Changes take effect with the next arrangement, once a frame.
  float Radius = 0;
  bool Clockwise = false;
  bool CenterSingleChild = false;
  float MinAngle = 0, MaxAngle = 360;  // the part of the circle that is used
  float StartAngle = 0;                // of the first child
  bool RotateChildren = false;         // with the circle
  float ChildRotationOffset = 0;

  // The width of children can follow from their share of the circle, and their height from the radius.
  bool ControlChildWidth = false;
  float ChildWidth = 1;  // for each degree
  float MaxWidthStep = 360;
  bool ChildWidthFromRadius = false;
  float WidthRadiusFactor = 0.01f;
  bool ControlChildHeight = false;
  float ChildHeight = 100;
  bool ChildHeightFromRadius = false;
  float HeightRadiusFactor = 0.0025f;

 protected:
  void Place(const std::vector<engine::RectTransform*>& children) override;

 private:
  engine::Vec2 SizeOf(const engine::RectTransform& child, float step) const;
};

}  // namespace ui
