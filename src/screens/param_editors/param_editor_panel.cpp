/*
 * Builds the rows for a thing's parameters from templates chosen by the kind in their options. The
 * templates stay hidden, and each Show discards the former rows and makes new copies, which Hide
 * destroys again.
 */
#include "screens/param_editors/param_editor_panel.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/context/inject.h"

namespace ui {

REGISTER_COMPONENT(ParamEditorPanel);

void ParamEditorPanel::Construct(engine::Container& container) {
  _container = &container;
  for (const EditorPrefabEntry& entry : _entries) entry.prefab->GetObject().SetActive(false);
  GetObject().SetActive(false);
}

const EditorPrefabEntry* ParamEditorPanel::FindEntry(const foundation::ParamDefinition& param) const {
  if (!param.Spec) return nullptr;
  // If two entries have the same kind, the first one wins. The result points into _entries, so it
  // is valid only while that vector stays unchanged.
  const auto found = std::ranges::find(_entries, param.Spec->Kind, &EditorPrefabEntry::kind);
  return found == _entries.end() ? nullptr : &*found;
}

bool ParamEditorPanel::HasAnyEditor(const Params& params) const {
  return std::ranges::any_of(params, [this](const auto& param) { return FindEntry(*param); });
}

void ParamEditorPanel::Show(const Params& params) {
  // Showing twice in a row would otherwise leave the rows of the former thing above the new ones.
  Hide();
  for (const auto& param : params) {
    const EditorPrefabEntry* entry = FindEntry(*param);
    if (!entry) continue;
    const auto& pattern = entry->prefab;
    // Placed under the template's parent, so the copies take part in the same layout.
    auto& editor =
        engine::MakeFromPrefab<ParamEditor>(*_container, pattern->GetObject(), pattern->GetTransform().Parent());
    _editors.push_back(editor.GetObject());
    editor.Show(*param);
  }
  GetObject().SetActive(true);
}

void ParamEditorPanel::Hide() {
  GetObject().SetActive(false);
  for (const auto& editor : _editors) editor->Destroy();
  _editors.clear();
}

}  // namespace ui
