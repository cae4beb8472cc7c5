// The title menu, with a button for each destination. Testers see a few more. All buttons but the first are optional.
#pragma once

#include "engine/ui/controls.h"
#include "flow/screen_signals.h"
#include "ui/framework/view.h"

namespace flow {
class LevelProgression;
}

namespace ui {

class CommandMenuWindow final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using C = CommandMenuWindow;
    return engine::FieldList(UiViewBase::Fields(), Field("play", &C::_playButton), Field("playOwn", &C::_playOwnButton),
                             Field("buildMap", &C::_buildMapButton), Field("buildLevels", &C::_buildLevelsButton),
                             Field("remixMap", &C::_remixMapButton), Field("forTesters", &C::_forTesters),
                             Field("firstLevels", &C::_firstLevelsButton));
  }

  void Construct(flow::CutsceneSignals& title, flow::LevelProgression& levels);

 private:
  engine::Ref<engine::Button> _playButton, _playOwnButton, _buildMapButton, _buildLevelsButton, _remixMapButton;
  engine::Ref<engine::GameObject> _forTesters;
  engine::Ref<engine::Button> _firstLevelsButton;  // from the very beginning
};

}  // namespace ui
