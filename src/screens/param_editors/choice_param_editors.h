// Rows for parameters with a few values: a switch, a list, a row of colors.
#pragma once

#include "screens/editors/entry_list.h"
#include "screens/param_editors/param_editor.h"
#include "screens/param_editors/toggle_image_button.h"

namespace ui {

class ToggleParamEditor final : public ParamEditor {
 public:
  static auto Fields() {
    return engine::FieldList(ParamEditor::Fields(), engine::Field("toggle", &ToggleParamEditor::_toggle));
  }

 private:
  void Bind(foundation::ParamDefinition& param) override;

  engine::Ref<ToggleImageButton> _toggle;
};

// One of the texts that the options name, or none.
class DropdownParamEditor : public ParamEditor {
 public:
  static auto Fields() {
    return engine::FieldList(ParamEditor::Fields(), engine::Field("dropdown", &DropdownParamEditor::_dropdown));
  }

 protected:
  using Options = std::vector<std::pair<std::string, foundation::ParamText>>;  // what is shown, and what is stored

  void Bind(foundation::ParamDefinition& param) override;
  virtual Options ReadOptions(foundation::ParamDefinition& param) const;

 private:
  engine::Ref<engine::Dropdown> _dropdown;
};

class EnumParamEditor final : public DropdownParamEditor {
 public:
  static auto Fields() { return DropdownParamEditor::Fields(); }

 private:
  Options ReadOptions(foundation::ParamDefinition& param) const override;
};

// The number of one of the colors in the options.
class ColorIndexEditor final : public ParamEditor {
 public:
  static auto Fields() {
    return engine::FieldList(ParamEditor::Fields(), engine::Field("swatch", &ColorIndexEditor::_template));
  }

  void Construct(engine::Container& container) { _swatches.Bind(container, _template); }

 private:
  void Bind(foundation::ParamDefinition& param) override;

  engine::Ref<ToggleImageButton> _template;
  EntryList<ToggleImageButton> _swatches;
};

// The colors to choose from. If the options are inconsistent, logs that and returns none.
std::vector<engine::Color> ReadColors(const foundation::ParamDefinition& param);

}  // namespace ui
