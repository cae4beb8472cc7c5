// Draws nothing but takes hits: covers the screen behind a window, or makes a small control easier to touch.
#pragma once

#include "engine/ui/graphic.h"

namespace ui {

class EmptyGraphic final : public engine::Graphic {
 public:
  static auto Fields() { return engine::Graphic::Fields(); }

  void Draw(engine::Painter&, const engine::Rect&, const engine::Color&) override {}
};

}  // namespace ui
