/*
 * Turns and scales the selected object with one knob, whose direction from the centre is the angle
 * and whose distance is the scale. OnDrag turns the pointer position into an orientation and sends
 * it as a command to the editor model. The knob itself is only placed by Show, which follows the
 * orientation in the model, so other changes to it are drawn the same way. Construct has to run
 * first, as it sets the model and the cameras that OnDrag uses.
 */
#include "screens/param_editors/rotate_scale_gizmo.h"

#include <fmt/format.h>

#include <cmath>

#include "engine/assets/component_type.h"
#include "engine/streams/combine.h"
#include "engine/ui/ui_tweens.h"

namespace ui {

using namespace engine;
using app::WorldObjectDefinition;
using foundation::TileOrientation;

REGISTER_COMPONENT(RotateScaleGizmo);

// Things that only allow quarter turns are saved in quarters, and an angle would be lost.
TileOrientation Turned(TileOrientation orientation, const WorldObjectDefinition& look, float angle) {
  if (look.AllowFreeRotation) {
    constexpr float Step = 10;
    orientation.QuarterTurns = 0;
    // Rounds to tens: 47 becomes 50.
    orientation.Angle = RoundToInt(angle / Step) * static_cast<int>(Step);
  } else if (look.AllowRotationSteps) {
    // Quarters count against the sign of the angle: 90 gives 3 and -90 gives 5 % 4 = 1. Starting
    // from 4 keeps the result from being negative for angles down to -180 and up to 180.
    orientation.QuarterTurns = (4 - RoundToInt(angle / 90)) % 4;
  }
  return orientation;
}

TileOrientation Scaled(TileOrientation orientation, const WorldObjectDefinition& look, float scale) {
  // Clamped first, then rounded to tenths: 1.27 becomes 1.3, and 3 becomes 2.
  if (look.AllowScale) orientation.Scale = static_cast<float>(RoundToInt(Clamp(scale, 0.4f, 2.f) * 10)) / 10;
  return orientation;
}

void RotateScaleGizmo::Construct(LevelEditorModel& editor, CameraRig& cameras) {
  _editor = &editor;
  _cameras = &cameras;
  _labels->SetAlpha(0);
  // Follows only the object selected last; a cleared selection is skipped here and hides the gizmo
  // below.
  Bind(editor.Selection.WhereNotNull()
           .Select([](const LevelEditorModel::Entity& object) { return Stream<Vec3>(object->WorldPosition()); })
           .SwitchLatest(),
       cameras);
  CombineLatest(editor.Selection, editor.Mode).Subscribe(*this, [this](const auto& object, SelectionMode mode) {
    if (!object) return GetObject().SetActive(false);
    const bool canScale = object->GetLook()->AllowScale;
    const bool canTurn = object->GetLook()->AllowFreeRotation || object->GetLook()->AllowRotationSteps;
    _scaleLabel->GetObject().SetActive(canScale);
    _angleLabel->GetObject().SetActive(canTurn);
    GetObject().SetActive(mode == SelectionMode::Arrange && (canScale || canTurn));
  });
  editor.Orientation.Subscribe(*this, [this](const TileOrientation& now) { Show(now); });
  editor.Orientation.Changes().Subscribe(*this, [this] { ShowLabels(0.5f); });
  editor.Orientation.Changes().Throttle(1.5f).Subscribe(*this, [this] { ShowLabels(0); });
  _knob->Clicked().Subscribe(*this, [&editor] {
    // Starts from the current value, so that anything else in the orientation is kept.
    TileOrientation upright = editor.Orientation.Value();
    upright.QuarterTurns = upright.Angle = 0;
    upright.Scale = 1;
    editor.OrientCommand.Execute(upright);
  });
}

void RotateScaleGizmo::Show(const TileOrientation& orientation) {
  const float turned = orientation.GetRotation();
  // Takes the shorter way round: -270 is shown as 90, and -180 as 180.
  const float angle = turned <= -180 ? turned + 360 : turned;
  // The reverse of OnDrag: at a scale of 2 the knob rests twice as far out.
  const Vec2 place = Vec2(0, _restDistance * orientation.Scale).Rotated(angle);
  _knob->GetRect().SetPosition(place);
  _arm->SetPoints({{}, place});
  _upright->SetPoints({{}, {0, _restDistance}});
  _turned->SetFillAmount(std::abs(angle) / 360);
  _turned->GetTransform().SetLocalScale({angle > 0 ? -1.f : 1.f, 1});  // it fills clockwise
  _angleLabel->SetText(fmt::format("{:.0f}°", angle));
  _scaleLabel->SetText(fmt::format("×{:.1f}", orientation.Scale));
}

void RotateScaleGizmo::ShowLabels(float alpha) {
  // An earlier fade may still be running and would work against the new one.
  KillTweens(*_labels);
  FadeTo(*_labels, alpha, 0.2f);
}

void RotateScaleGizmo::OnDrag(const PointerEvent& event) {
  const auto& object = _editor->Selection.Value();
  const Vec2 way = _cameras->ScreenToRectLocal(Get<RectTransform>(), event.position);
  // At the very centre there is no direction to take an angle from.
  if (!object || way == Vec2()) return;
  const WorldObjectDefinition& look = *object->GetLook();
  const TileOrientation turned = Turned(_editor->Orientation.Value(), look, SignedAngle({0, 1}, way));
  // Each of the two steps leaves its part as it was if the object does not allow it.
  _editor->OrientCommand.Execute(Scaled(turned, look, way.Length() / _restDistance));
}

}  // namespace ui
