/*
 * Ties four buttons to requests of the title's signals, and runs command A once when Played first
 * reports true.
 */
#include "ui/editors/command_menu_window.h"

#include "engine/assets/component_type.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(CommandMenuWindow);

void CommandMenuWindow::Construct(flow::CutsceneSignals& title) {
  _playButton->Bind(*this, title.SecondLoadRequest);
  _playOwnButton->Bind(*this, title.LoadRequest);
  _buildMapButton->Bind(*this, title.ReloadRequest);
  _buildLevelsButton->Bind(*this, title.FinishRequest);
  // Where stands before Take, so a false doesn't use up the one value.
  title.Played.Where([](bool isOver) { return isOver; }).Take(1).Subscribe(*this, [this] {
    State().ExecuteCommandA();
  });
}

}  // namespace ui
