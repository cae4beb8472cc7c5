// Holds the gizmos of all placed things and of the one in hand. Each is a copy of the template that the parameter's
// options ask for; copies keep the template's place in the order, so that some kinds are always above others.
#pragma once

#include <map>

#include "engine/container/container.h"
#include "screens/editors/level_editor_model.h"
#include "screens/param_editors/param_gizmo.h"
#include "ui/framework/view.h"

namespace ui {

struct GizmoPrefabEntry {
  foundation::EditorKind kind = foundation::EditorKind::Plain;
  engine::Ref<ParamGizmo> prefab;

  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("kind", &GizmoPrefabEntry::kind, engine::SavedAs<engine::ByName>),
                             Field("gizmo", &GizmoPrefabEntry::prefab));
  }
};

class GizmoLayerView final : public UiViewBase {
 public:
  static auto Fields() {
    return engine::FieldList(UiViewBase::Fields(), engine::Field("gizmos", &GizmoLayerView::_entries));
  }

  void Construct(engine::Container& container, LevelEditorModel& editor, CameraRig& cameras);

 private:
  using Entity = LevelEditorModel::Entity;

  void AddGizmos(const Entity& object);
  void RemoveGizmos(engine::ObjectId object);

  std::vector<GizmoPrefabEntry> _entries;

  engine::Container* _container = nullptr;
  LevelEditorModel* _editor = nullptr;
  CameraRig* _cameras = nullptr;
  std::map<engine::ObjectId, std::vector<engine::Ref<ParamGizmo>>> _gizmos;  // by their thing
};

}  // namespace ui
