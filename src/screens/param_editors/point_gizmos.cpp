/*
 * Shows a parameter at the object it belongs to, either as a handle that can be dragged or as a
 * colored marker. Dragging only writes the value, and the subscription to that value moves the
 * handle, so edits from elsewhere take the same path. The marker only reads its parameter.
 */
#include "screens/param_editors/point_gizmos.h"

#include "engine/assets/component_type.h"
#include "engine/streams/combine.h"
#include "foundation/views/tween_visibility.h"
#include "screens/param_editors/choice_param_editors.h"

namespace ui {

using namespace engine;
using foundation::ShowLabelKey;
using foundation::StepKey;

REGISTER_COMPONENT(PointOffsetGizmo);
REGISTER_COMPONENT(ColorIndexMarker);

bool PointOffsetGizmo::Setup(foundation::ParamDefinition& param) {
  auto* const offset = ParamAs<foundation::Vector2ParamDefinition>(param);
  if (!offset) return false;
  const float step = OptionOr(param, StepKey, 1.f);
  if (step < 0) return LogInvalidParams(param), false;
  _hasName = OptionOr(param, ShowLabelKey, false);
  _name->SetText(DisplayName("param." + param.Key));

  _handle->Init(Cameras());
  _handle->DragTargets.Subscribe(*this, [this, offset, step](Vec2 place) {
    // Rounds the offset, not the place in the world: with the object at x = 2.5 and a step of 1, a
    // drag to 4.2 gives 1.7, so 2, and the handle lands at 4.5.
    offset->Value.Set(Snap(place - ObjectPosition().Value().XY(), step));
  });
  CombineLatest(offset->Value, ObjectPosition()).Subscribe(*this, [this](Vec2 now, Vec3 place) {
    _handle->Position.Set(place + now);
  });
  return true;
}

void PointOffsetGizmo::Refresh() {
  _handle->SetColor(GetColor());
  _handle->SetInteractable(CanEdit());
  _name->GetObject().SetActive(_hasName && IsShown());
  if (_hasName && IsShown()) foundation::TweenVisibility::Pop(_name->GetTransform());
}

bool ColorIndexMarker::Setup(foundation::ParamDefinition& param) {
  const auto* const index = ParamAs<foundation::IntParamDefinition>(param);
  if (!index) return false;
  auto colors = ReadColors(param);
  if (colors.empty()) return false;
  _anchor->Bind(ObjectPosition(), Cameras());
  index->Value.Subscribe(*this, [this, colors = std::move(colors)](int now) {
    // An index outside the list leaves the last color in place.
    if (now >= 0 && now < static_cast<int>(colors.size())) _marker->SetColor(colors[static_cast<std::size_t>(now)]);
  });
  return true;
}

}  // namespace ui
