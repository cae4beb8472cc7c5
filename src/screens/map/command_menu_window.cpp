/*
 * Ties the buttons of the title menu to commands of the title scene, and opens the menu when the
 * title has played.
 */
#include "screens/map/command_menu_window.h"

#include "app/debug_switches.h"
#include "engine/assets/component_type.h"
#include "flow/steps/level_progression.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(CommandMenuWindow);

void CommandMenuWindow::Construct(flow::CutsceneSignals& title, flow::LevelProgression& levels) {
  _playButton->Bind(*this, title.SecondLoadRequest);
  // Skips buttons that this menu does not have.
  const auto bind = [this](const Ref<Button>& button, Command<>& command) {
    if (button) button->Bind(*this, command);
  };
  bind(_playOwnButton, title.LoadRequest);
  bind(_buildMapButton, title.ReloadRequest);
  bind(_buildLevelsButton, title.FinishRequest);
  bind(_remixMapButton, title.SecondReloadRequest);
  // A menu with the testers' group must also have the button for the first levels.
  if (_forTesters) {
    _firstLevelsButton->Clicked().Subscribe(*this, [&levels] { levels.Reset(); });
    app::DebugSwitches::HasGifts().Subscribe(*this, [this](bool isOn) { _forTesters->SetActive(isOn); });
  }
  // Take(1) lets Played open the menu once.
  title.Played.Where([](bool isOver) { return isOver; }).Take(1).Subscribe(*this, [this] {
    State().OpenCommand.Execute();
  });
}

}  // namespace ui
