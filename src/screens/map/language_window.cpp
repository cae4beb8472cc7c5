/*
 * Makes a button for each language when constructed; a click switches the language and closes the
 * window.
 */
#include "screens/map/language_window.h"

#include "app/texts/localization.h"
#include "engine/assets/component_type.h"
#include "engine/assets/copies.h"

namespace ui {

using namespace engine;
using app::Localization;

REGISTER_COMPONENT(LanguageWindow);

void LanguageWindow::Construct() {
  const auto names = Localization::GetAll("language.name", false);
  ShowCopies(_template, _buttons, names.size());
  for (std::size_t i = 0; i < names.size(); ++i) {
    const auto& [language, name] = names[i];
    Button& button = *_buttons[i];
    button.GetObject().FindInChildren<Label>()->SetText(name);
    // The language is captured by value, since the list of names ends with Construct.
    button.Clicked().Subscribe(*this, [this, language] {
      Localization::SetLanguage(language);
      State().CloseCommand.Execute();
    });
    // Colored at each opening, as the language may have changed since the last one.
    State().OnOpening.Subscribe(*this, [&panel = button.Get<Panel>(), language] {
      const bool isSpoken = language == Localization::GetLanguage();
      panel.SetColor(isSpoken ? Color::FromHex(0x2fa5a0) : Color::FromHex(0x33425e));
    });
  }
}

}  // namespace ui
