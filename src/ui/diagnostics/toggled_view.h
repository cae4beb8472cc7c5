// The panel for testing the game: ./play --diagnostics. It belongs to no scene, and lies above the windows of all
// scenes.
#pragma once

#include "ui/framework/view.h"

namespace ui {

// Opens and closes with DebugSwitches::HasDiagnostics.
class ToggledView final : public UiViewBase {
 public:
  void Start() override;
};

}  // namespace ui
