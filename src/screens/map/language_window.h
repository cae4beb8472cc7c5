// The languages of the game, each by its own name. Choosing one switches the game to it.
#pragma once

#include "engine/ui/controls.h"
#include "ui/framework/view.h"

namespace ui {

class LanguageWindow final : public UiViewBase {
 public:
  static auto Fields() {
    return engine::FieldList(UiViewBase::Fields(), engine::Field("language", &LanguageWindow::_template));
  }

  void Construct();

 private:
  engine::Ref<engine::Button> _template;
  std::vector<engine::Ref<engine::Button>> _buttons;  // one for each language
};

}  // namespace ui
