/*
 * Sets the panel's sorting order, then turns what the diagnostics switch reports into open and
 * close commands, so the order is in place before the switch can open it.
 */
#include "ui/diagnostics/toggled_view.h"

#include "app/debug_switches.h"
#include "engine/assets/component_type.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(ToggledView);

void ToggledView::Start() {
  constexpr int AboveAllWindows = 29000;
  State().SortingOrder.Set(AboveAllWindows);
  app::DebugSwitches::HasDiagnostics().Subscribe(*this, [this](bool isOn) {
    if (isOn) {
      State().OpenCommand.Execute();
    } else {
      State().CloseCommand.Execute();
    }
  });
}

}  // namespace ui
