// Turns and scales the thing in hand with a knob: moving the knob around the thing turns it, moving it away makes it
// larger. A tap on the knob resets both.
#pragma once

#include "engine/ui/controls.h"
#include "screens/editors/level_editor_model.h"
#include "ui/gestures/world_anchored_element.h"
#include "ui/lines/line_renderer.h"

namespace ui {

class RotateScaleGizmo final : public WorldAnchoredElement, public engine::TakesDrag {
 public:
  static auto Fields() {
    using engine::Field;
    using R = RotateScaleGizmo;
    return engine::FieldList(Field("knob", &R::_knob), Field("angle", &R::_angleLabel), Field("scale", &R::_scaleLabel),
                             Field("arm", &R::_arm), Field("labels", &R::_labels), Field("rest", &R::_restDistance),
                             Field("upright", &R::_upright), Field("turned", &R::_turned));
  }

  void Construct(LevelEditorModel& editor, CameraRig& cameras);

  void OnDrag(const engine::PointerEvent& event) override;

 private:
  void Show(const foundation::TileOrientation& orientation);
  void ShowLabels(float alpha);

  engine::Ref<engine::Button> _knob;
  engine::Ref<engine::Label> _angleLabel, _scaleLabel;
  engine::Ref<UiLineRenderer> _arm, _upright;  // where the knob is, and where it rests
  engine::Ref<engine::Image> _turned;          // how far it has gone round
  engine::Ref<engine::CanvasGroup> _labels;
  float _restDistance = 150;  // of the knob from the middle, at scale 1

  LevelEditorModel* _editor = nullptr;
  CameraRig* _cameras = nullptr;
};

// `orientation` turned by an angle in degrees from upright, as far as `look` allows it.
foundation::TileOrientation Turned(foundation::TileOrientation orientation, const app::WorldObjectDefinition& look,
                                   float angle);
foundation::TileOrientation Scaled(foundation::TileOrientation orientation, const app::WorldObjectDefinition& look,
                                   float scale);

}  // namespace ui
