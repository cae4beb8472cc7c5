// The panel for those who test the game: ./play --diagnostics. It belongs to no scene and lies above the windows of
// all.
#pragma once

#include "ui/framework/view.h"

namespace ui {

// Opens and closes with DebugSwitches::HasDiagnostics.
class ToggledView final : public UiViewBase {
 public:
  void Start() override;
};

}  // namespace ui
