/*
 * Connects parameters to controls that offer a few fixed values. Each Bind first reads what may be
 * chosen, then shows the present value, and writes to the parameter only when the player chooses.
 * The enum list reuses the binding of the text list and replaces only ReadOptions. A parameter of
 * the wrong type or with unusable colors leaves its row without choices.
 */
#include "screens/param_editors/choice_param_editors.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "foundation/params/param_json.h"

namespace ui {

using engine::Color;
using foundation::MaxKey;
using foundation::ParamDefinition;
using foundation::ParamText;
using foundation::ValuesKey;

REGISTER_COMPONENT(ToggleParamEditor);
REGISTER_COMPONENT(DropdownParamEditor);
REGISTER_COMPONENT(EnumParamEditor);
REGISTER_COMPONENT(ColorIndexEditor);

void ToggleParamEditor::Bind(ParamDefinition& param) {
  auto* const isOn = ParamAs<foundation::BoolParamDefinition>(param);
  if (isOn) _toggle->Bind(isOn->Value, [isOn](bool wanted) { isOn->Value.Set(wanted); });
}

// --- Lists

void DropdownParamEditor::Bind(ParamDefinition& param) {
  Options options = ReadOptions(param);
  // Empty only if an override found nothing to offer, such as for a parameter of another type; the
  // plain list has at least its "none".
  if (options.empty()) return;
  const ParamText stored = param.Text.Value();
  // An absent text and an empty one count as equal, so both select "none" in the plain list.
  auto chosen = std::ranges::find_if(
      options, [&](const auto& option) { return option.second.value_or("") == stored.value_or(""); });
  // A value that is no longer offered stays until the player takes another one.
  if (chosen == options.end()) chosen = options.insert(options.begin(), {*stored, stored});

  std::vector<std::string> names;
  for (const auto& [name, value] : options) names.push_back(name);
  _dropdown->SetOptions(std::move(names));
  // Silent, because merely showing a value must not write it back.
  _dropdown->SetChoiceSilently(static_cast<int>(chosen - options.begin()));
  _dropdown->Changed().Subscribe(*this, [&param, options = std::move(options)](int index) {
    param.Text.Set(options.at(static_cast<std::size_t>(index)).second);
  });
}

DropdownParamEditor::Options DropdownParamEditor::ReadOptions(ParamDefinition& param) const {
  Options options{{DisplayName("value.none"), {}}};
  if (param.Spec && param.Spec->Entries) {
    options.insert(options.end(), param.Spec->Entries->begin(), param.Spec->Entries->end());
  }
  return options;
}

DropdownParamEditor::Options EnumParamEditor::ReadOptions(ParamDefinition& param) const {
  const auto* const choice = ParamAs<foundation::EnumParamDefinition>(param);
  if (!choice) return {};
  std::vector<int> allowed;
  const bool isLimited = param.Spec && foundation::TryGetJson(*param.Spec, ValuesKey, allowed);
  auto values = choice->EnumType;
  // Pairs sort by their number first, so the list does not depend on the order in which the names
  // were declared.
  std::ranges::sort(values);
  Options options;
  for (const auto& [value, name] : values) {
    const bool isOffered = !isLimited || std::ranges::find(allowed, value) != allowed.end();
    // With 1 and 2 allowed and 3 stored, all three are listed: the present value has to be found
    // by Bind.
    if (!isOffered && value != choice->Value.Value()) continue;
    options.emplace_back(DisplayName("value." + name), foundation::ParamFormat::ToInvariant(value));
  }
  return options;
}

// --- Colors

std::vector<Color> ReadColors(const ParamDefinition& param) {
  std::vector<Color> colors;
  if (param.Spec) foundation::TryGetJson(*param.Spec, ValuesKey, colors);
  // The option is the highest index, not a count: three colors with a maximum of 1 give two.
  // Without it, all colors count.
  const int count = OptionOr(param, MaxKey, static_cast<int>(colors.size()) - 1) + 1;
  if (count < 1 || count > static_cast<int>(colors.size())) {
    LogInvalidParams(param);
    return {};
  }
  colors.resize(static_cast<std::size_t>(count));
  return colors;
}

void ColorIndexEditor::Bind(ParamDefinition& param) {
  auto* const index = ParamAs<foundation::IntParamDefinition>(param);
  if (!index) return;
  const auto colors = ReadColors(param);
  for (int i = 0; i < static_cast<int>(colors.size()); ++i) {
    const Color& color = colors[static_cast<std::size_t>(i)];
    auto& swatch = _swatches.Add();
    swatch.SetColors(color, Color(0.3f, 0.3f, 0.3f) * color);
    // Ignores the wanted state, so pressing the chosen swatch again keeps it chosen.
    swatch.Bind(index->Value.Select([i](int now) { return now == i; }), [index, i](bool) { index->Value.Set(i); });
  }
}

}  // namespace ui
