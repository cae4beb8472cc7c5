// The title: where the player can go.
#pragma once

#include "engine/ui/controls.h"
#include "flow/screen_signals.h"
#include "ui/framework/view.h"

namespace ui {

// Each button only triggers a request, so where the player goes is decided by whoever listens to
// the signals.
class CommandMenuWindow final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using C = CommandMenuWindow;
    // This Fields hides the one of UiViewBase, so the base's fields have to be listed here as
    // well.
    return engine::FieldList(UiViewBase::Fields(), Field("play", &C::_playButton), Field("playOwn", &C::_playOwnButton),
                             Field("buildMap", &C::_buildMapButton), Field("buildLevels", &C::_buildLevelsButton));
  }

  void Construct(flow::CutsceneSignals& title);

 private:
  engine::Ref<engine::Button> _playButton, _playOwnButton, _buildMapButton, _buildLevelsButton;
};

}  // namespace ui
