/*
 * Opens the window, picks German and expects the texts to change and the window to close.
 */
#include "screens/map/language_window.h"

#include "app/texts/localization.h"
#include "screens/map/screens_for_test.h"

namespace ui {
namespace {

using app::Language;
using app::Localization;

TEST_F(ScreensTest, TextsFollowTheChosenLanguage) {
  Localization::SetLanguage(Language::English);
  auto& window = Make<LanguageWindow>("windows/languages");
  window.State().OpenCommand.Execute();
  Wait(1);
  std::map<std::string, engine::Button*> languages;
  for (auto* button : made->FindAllInChildren<engine::Button>()) {
    // Buttons without a label are no languages and are passed over.
    if (auto* const name = button->GetObject().FindInChildren<engine::Label>()) languages[name->Text()] = button;
  }
  EXPECT_EQ(languages.size(), NamesOf(Language()).size());
  const std::string english = Text("title");
  languages.at("Deutsch")->Click();
  EXPECT_NE(Text("title"), english);
  Wait(1);
  EXPECT_FALSE(IsOpen());
  // The language is shared by the whole program, so it is set back for the tests that follow.
  Localization::SetLanguage(Language::English);
}

}  // namespace
}  // namespace ui
