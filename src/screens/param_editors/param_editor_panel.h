// The parameters of a thing, one row each. A parameter's options determine its kind of row; those without a row here
// are edited in the world (param_gizmo.h) or not at all.
//
//   _settings->Show(thing->GetParamDefinitions());
#pragma once

#include "engine/container/container.h"
#include "screens/param_editors/param_editor.h"
#include "world/placing/world_entity.h"

namespace ui {

struct EditorPrefabEntry {
  foundation::EditorKind kind = foundation::EditorKind::Plain;
  engine::Ref<ParamEditor> prefab;

  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("kind", &EditorPrefabEntry::kind, engine::SavedAs<engine::ByName>),
                             Field("editor", &EditorPrefabEntry::prefab));
  }
};

class ParamEditorPanel final : public engine::Component {
 public:
  using Params = world::WorldEntity::ParamDefinitions;

  static auto Fields() { return engine::FieldList(engine::Field("editors", &ParamEditorPanel::_entries)); }

  void Construct(engine::Container& container);

  bool HasAnyEditor(const Params& params) const;
  void Show(const Params& params);  // which must live until Hide
  void Hide();

 private:
  const EditorPrefabEntry* FindEntry(const foundation::ParamDefinition& param) const;

  std::vector<EditorPrefabEntry> _entries;

  engine::Container* _container = nullptr;
  std::vector<engine::Ref<engine::GameObject>> _editors;
};

}  // namespace ui
