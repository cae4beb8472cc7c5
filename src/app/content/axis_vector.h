// The two lines along which a rocket can fly. The sign of its speed gives the direction.
#pragma once

#include "engine/base/enum_names.h"
#include "engine/base/vec.h"

namespace app {

enum class AxisKind { Horizontal, Vertical };
constexpr auto NamesOf(AxisKind) {
  return std::to_array<engine::EnumName<AxisKind>>(
      {{AxisKind::Horizontal, "horizontal"}, {AxisKind::Vertical, "vertical"}});
}

struct AxisVector {
  static constexpr engine::Vec2 FromKind(AxisKind kind) {
    return kind == AxisKind::Vertical ? engine::Vec2{0, 1} : engine::Vec2{1, 0};
  }
  static constexpr int ToCode(AxisKind kind) { return kind == AxisKind::Vertical ? 4 : 3; }
};

}  // namespace app
