// Keeps a rectangle clear of notches and rounded corners: its anchors then refer to the safe part of the screen. Meant
// for direct children of a canvas that fills the screen. While it is disabled, the rectangle stays as it is.
#pragma once

#include <optional>

#include "engine/base/enum_names.h"
#include "engine/data/fields.h"
#include "engine/objects/component.h"

namespace ui {

enum class SafeAreaAxes { Both, Vertical, Horizontal };
constexpr auto NamesOf(SafeAreaAxes) {
  return std::to_array<engine::EnumName<SafeAreaAxes>>(
      {{SafeAreaAxes::Both, "both"}, {SafeAreaAxes::Vertical, "vertical"}, {SafeAreaAxes::Horizontal, "horizontal"}});
}

class SafeAreaFitter final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("axes", &SafeAreaFitter::_axes, engine::SavedAs<engine::ByName>));
  }

  void OnEnable() override;
  void OnDisable() override { _whileEnabled.Clear(); }

 private:
  void Fit(const engine::Rect& safe);

  SafeAreaAxes _axes = SafeAreaAxes::Both;
  std::optional<engine::Rect> _designed;  // the anchors before the first change
  engine::Scope _whileEnabled{*this};
};

}  // namespace ui
