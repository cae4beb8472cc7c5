// A rectangle next to or around a thing, such as the area in which it acts. Its sides, its corners and the whole can be
// dragged. The options may lock sides and limit the size.
#pragma once

#include "screens/param_editors/gizmo_handle.h"
#include "screens/param_editors/param_gizmo.h"

namespace ui {

class RectAreaGizmo final : public ParamGizmo {
 public:
  static auto Fields() {
    using engine::Field;
    using R = RectAreaGizmo;
    return engine::FieldList(Field("whole", &R::_whole), Field("edge", &R::_edgeTemplate),
                             Field("corner", &R::_cornerTemplate), Field("name", &R::_name));
  }

 private:
  // Which sides it moves: -1 is left or bottom, 1 right or top, 0 neither. The one in the middle moves all.
  struct Handle {
    engine::Vec2Int side;
    engine::Ref<GizmoHandle> knob;
  };

  bool Setup(foundation::ParamDefinition& param) override;
  void Refresh() override;
  GizmoHandle& CopyKnob(engine::Vec2Int side) const;
  void AddHandle(engine::Vec2Int side, GizmoHandle& knob);
  void Drag(const Handle& handle, engine::Vec2 target);
  void Place();

  engine::Ref<GizmoHandle> _whole, _edgeTemplate, _cornerTemplate;
  engine::Ref<engine::Label> _name;

  foundation::RectParamDefinition* _area = nullptr;
  float _step = 0, _minSize = 0, _maxSize = 0;
  bool _hasName = false;
  std::vector<Handle> _handles;
};

}  // namespace ui
