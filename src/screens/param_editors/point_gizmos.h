// Parameters that belong to one point: a place next to the thing, or its color.
#pragma once

#include "screens/param_editors/gizmo_handle.h"
#include "screens/param_editors/param_gizmo.h"

namespace ui {

class PointOffsetGizmo final : public ParamGizmo {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("handle", &PointOffsetGizmo::_handle), Field("name", &PointOffsetGizmo::_name));
  }

 private:
  bool Setup(foundation::ParamDefinition& param) override;
  void Refresh() override;

  engine::Ref<GizmoHandle> _handle;
  engine::Ref<engine::Label> _name;

  bool _hasName = false;
};

// Shows the color above the thing. It is chosen in the panel.
class ColorIndexMarker final : public ParamGizmo {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("anchor", &ColorIndexMarker::_anchor), Field("marker", &ColorIndexMarker::_marker));
  }

 private:
  bool Setup(foundation::ParamDefinition& param) override;

  engine::Ref<WorldAnchoredElement> _anchor;
  engine::Ref<engine::Graphic> _marker;
};

}  // namespace ui
