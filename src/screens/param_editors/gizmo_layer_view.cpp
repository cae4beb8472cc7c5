/*
 * Keeps one group of gizmos per thing in the editor's Objects, in step with that list's additions,
 * removals and clearing. Copies are made for each thing whether it is selected or not; a shared
 * stream then tells them when to show.
 */
#include "screens/param_editors/gizmo_layer_view.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/context/inject.h"
#include "engine/streams/combine.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(GizmoLayerView);

void GizmoLayerView::Construct(Container& container, LevelEditorModel& editor, CameraRig& cameras) {
  _container = &container;
  _editor = &editor;
  _cameras = &cameras;
  for (const GizmoPrefabEntry& entry : _entries) entry.prefab->GetObject().SetActive(false);
  for (const Entity& object : editor.Objects) AddGizmos(object);
  editor.Objects.Added().Subscribe(*this, [this](int, const Entity& object) { AddGizmos(object); });
  editor.Objects.Removed().Subscribe(*this, [this](int, const Entity& object) { RemoveGizmos(object.Id()); });
  // RemoveGizmos erases the entry it is given, so this takes the first one until none is left
  // instead of iterating.
  editor.Objects.Cleared().Subscribe(*this, [this] {
    while (!_gizmos.empty()) RemoveGizmos(_gizmos.begin()->first);
  });
}

void GizmoLayerView::AddGizmos(const Entity& object) {
  auto& gizmos = _gizmos[object->Id()];
  // True only in the mode for parameters and only for the selected thing, so selecting another one
  // needs no new copies.
  const auto isShown = CombineLatest(_editor->Selection, _editor->Mode)
                           .Select([id = object->Id()](const Entity& selected, SelectionMode mode) {
                             return mode == SelectionMode::Parameters && selected && selected->Id() == id;
                           });
  for (const auto& param : object->GetParamDefinitions()) {
    const auto entry =
        param->Spec ? std::ranges::find(_entries, param->Spec->Kind, &GizmoPrefabEntry::kind) : _entries.end();
    // A parameter without options, or of a kind without a template here, gets no gizmo.
    if (entry == _entries.end()) continue;
    const auto& pattern = entry->prefab;
    auto& gizmo = MakeFromPrefab<ParamGizmo>(*_container, pattern->GetObject(), pattern->GetTransform().Parent());
    gizmos.push_back(gizmo);
    gizmo.Init(*param, *object, *_cameras, isShown);
  }
}

void GizmoLayerView::RemoveGizmos(ObjectId object) {
  for (const auto& gizmo : _gizmos[object]) {
    // The gizmo may already be gone when its thing is removed.
    if (gizmo) gizmo->GetObject().Destroy();
  }
  _gizmos.erase(object);
}

}  // namespace ui
