/*
 * Places its children on a circle by advancing an angle from one to the next, and can derive their
 * size from that step and the radius. Without children, even its own size stays as it was.
 */
#include "screens/play/rect_layout.h"

#include <cmath>

#include "engine/assets/component_type.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(RectLayout);

void RectLayout::Place(const std::vector<RectTransform*>& children) {
  if (children.empty()) return;
  GetRect().SetSize({Radius * 2, Radius * 2});

  const auto count = static_cast<float>(children.size());
  const float most = 360 / count * (count - 1);  // between the first and the last on a full circle
  const float offset = Min(MinAngle, most);
  const bool isSingle = children.size() == 1;
  // A single child gets no step, as count - 1 would divide by zero. Four children on the full
  // circle give 360 / 4 * 3 = 270 for most and 270 / 3 = 90 for the step.
  const float step = isSingle ? 0 : (most - offset - Min(360 - MaxAngle, most)) / (count - 1);
  const float widthStep = isSingle ? MaxWidthStep : Min(step, MaxWidthStep);
  const float distance = isSingle && CenterSingleChild ? 0 : Radius;

  float angle = offset + StartAngle;
  for (auto* child : children) {
    const float radians = angle * DegreesToRadians;
    // Pivot and anchor in the middle make the position below an offset from the middle of the
    // circle.
    child->SetPivot({0.5f, 0.5f}).SetAnchor({0.5f, 0.5f});
    child->SetPosition(Vec2{std::cos(radians), std::sin(radians)} * distance);
    child->GetTransform().SetLocalRotation((RotateChildren ? angle : 0) + ChildRotationOffset);
    if (ControlChildWidth || ControlChildHeight) child->SetSize(SizeOf(*child, widthStep));
    angle += Clockwise ? -step : step;
  }
}

Vec2 RectLayout::SizeOf(const RectTransform& child, float step) const {
  Vec2 size = child.Size();
  if (ControlChildWidth) size.x = ChildWidth * step * (ChildWidthFromRadius ? Radius * WidthRadiusFactor : 1);
  if (ControlChildHeight) size.y = ChildHeight * (ChildHeightFromRadius ? Radius * HeightRadiusFactor : 1);
  return size;
}

}  // namespace ui
