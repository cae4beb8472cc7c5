/*
 * Checks how texts and fonts follow the language, first with small made-up tables and then with
 * the shipped content. The fixture writes its tables and fonts to a temporary folder and makes
 * that the content folder, starting on an English device. Its tests change the language or add
 * files and then look at texts, labels and the captured log, where a test that expects no entries
 * also proves that nothing was reported by mistake. The last test does without the fixture and
 * compares the real tables with their English texts.
 */
#include "app/texts/localization.h"

#include <gmock/gmock.h>

#include "app/app_settings.h"
#include "app/texts/duration_text.h"
#include "app/texts/localization_tables.h"
#include "app/texts/localized_text.h"
#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/assets/instantiate.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/preferences.h"
#include "engine/device/device.h"
#include "engine/objects/stage.h"

namespace app {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pair;

struct LocalizationTest : testing::Test {
  LocalizationTest() {
    Preferences::Reload();
    Device::Get().language = "en";
    // Each key serves a case: "map.only" has no German text and an empty French one, the German
    // "price" lacks its closing brace, and "name" is also in table b, whose priority 1 beats the
    // default 0 here.
    Write("a", R"({"type": "LocalizationTable", "texts": {
      "map.back": {"en": "Back", "de": "Zurück", "ja": "もどる"},
      "map.only": {"en": "Only English", "fr": ""},
      "price": {"en": "{0} coins", "de": "{0 Münzen"},
      "name": {"en": "low"}}})");
    Write("b", R"({"type": "LocalizationTable", "priority": 1, "texts": {"name": {"en": "high"}}})");
    Write("fonts", R"({"type": "FontOverrideSet", "default": {"font": "OpenSans-Semibold"},
      "languages": [{"language": "ja", "font": "wqy-microhei", "sizeScale": 0.5}]})");
  }
  // The temporary folder is deleted with the fixture's members, after this body, so the content
  // must point elsewhere by then.
  ~LocalizationTest() override { Content::SetFolder("content"); }

  void Write(const std::string& name, std::string_view text) {
    Files::CreateFolder(folder.Path() + "/texts");
    Files::Write(folder.Path() + "/texts/" + name + ".json", text);
    // Set again after each file, so that a test can add tables of its own after the constructor
    // has run.
    Content::SetFolder(folder.Path());
  }
  // The label gets its text before the component is added, because a LocalizedKeyText without a
  // key takes the text it finds on being enabled as its key.
  template <class T>
  T& AddText(const std::string& text) {
    GameObject& object = GameObject::Create("text");
    object.Add<Label>().SetText(text);
    return object.Add<T>();
  }

  TemporaryFolder folder;
  Stage stage;
  AppSettings settings;
  LogCapture log;
};

TEST_F(LocalizationTest, UsesTheDevicesLanguageUntilThePlayerChooses) {
  const auto map = &Localization::MapSystemLanguage;
  EXPECT_EQ(map("uk_UA.UTF-8"), Language::Russian);
  EXPECT_EQ(map("zh_TW"), Language::Chinese);
  EXPECT_EQ(map("C.UTF-8"), Language::English);
  // Converting a language to the system's form and back must give the same language.
  for (const auto& [language, name] : NamesOf(Language())) {
    EXPECT_EQ(map(Localization::ToSystemLanguage(language)), language) << name;
  }

  // Neither the region nor the part after the @ keeps this from being German.
  Device::Get().language = "de_AT@euro";
  EXPECT_EQ(Localization::Get("map.back"), "Zurück");
  Localization::SetLanguage("ja");
  EXPECT_EQ(Localization::Get("map.back"), "もどる");
  // The choice is saved as a number, so renumbering the languages would change what players have
  // already chosen.
  EXPECT_EQ(Preferences::GetInt("language"), 8);
}

TEST_F(LocalizationTest, MissingTextsComeFromTheDefaultLanguageAndAreLogged) {
  Localization::SetLanguage(Language::German);
  EXPECT_EQ(Localization::Get("map.only"), "Only English");
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("\"map.only\" is missing in de")));
  log.Clear();
  // With no text in any language, the key itself is shown.
  EXPECT_EQ(Localization::Get("nowhere"), "nowhere");
  EXPECT_EQ(log.Count(LogLevel::Warning), 1);
  EXPECT_EQ(log.Count(LogLevel::Error), 1);

  log.Clear();
  std::string text;
  EXPECT_TRUE(Localization::TryGet("map.only", text));
  // False rules out the default language. The failed call also empties `text`, which still held
  // "Only English" from the call before.
  EXPECT_FALSE(Localization::TryGet("map.only", text, false));
  EXPECT_EQ(text, "");
  EXPECT_FALSE(Localization::TryGet("nowhere", text));
  EXPECT_THAT(log.Texts(), ElementsAre());

  EXPECT_EQ(Localization::Get("name"), "high");
  // Without the default language, just German's lack of a text and the empty French one matter:
  // neither gets an entry.
  EXPECT_THAT(Localization::GetAll("map.only", false), ElementsAre(Pair(Language::English, "Only English")));
  EXPECT_EQ(Localization::GetAll("map.only", true).size(),
            NamesOf(Language()).size() - 1);  // all but the empty French one
}

TEST_F(LocalizationTest, InvalidTablesAndPatternsAreReportedAndTheRestWorks) {
  Write("broken", R"({"type": "LocalizationTable", "texts": {"x": )");
  Write("typo", R"({"type": "LocalizationTable", "texts": {"x": {"en": "X", "gr": "X"}}})");
  // The entry for the unknown language "gr" is reported, but the English text beside it still
  // loads.
  EXPECT_EQ(Localization::Get("x"), "X");
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("texts/broken.json"), HasSubstr("texts/typo.json: \"x\"")));

  log.Clear();
  Localization::SetLanguage(Language::German);
  EXPECT_EQ(Localization::Format("price", 3), "3 coins");
  // The second use of the faulty German pattern also falls back to English, but adds no entry to
  // the log.
  EXPECT_EQ(Localization::Format("price", 4), "4 coins");
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("\"price\" in de")));
}

TEST_F(LocalizationTest, LabelsWithKeysFollowTheLanguageInTextAndFont) {
  auto& byKey = AddText<LocalizedKeyText>("");
  byKey.SetKey("map.back");
  auto& byLabel = AddText<LocalizedKeyText>("map.back");
  auto& given = AddText<LocalizedText>("");
  given.SetText("Back");
  EXPECT_EQ(byLabel.GetText(), "Back");
  const float size = byKey.Get<Label>().FontSize();

  Localization::SetLanguage(Language::Japanese);
  for (auto* text : {&byKey, &byLabel}) {
    EXPECT_EQ(text->GetText(), "もどる");
    EXPECT_EQ(text->Get<Label>().GetFont(), &Font::Asian());
    // The Japanese font has a sizeScale of 0.5 in the fixture's fonts.
    EXPECT_EQ(text->Get<Label>().FontSize(), size / 2);
  }
  EXPECT_NE(given.Get<Label>().GetFont(), &Font::Asian());  // its owner has yet to set the new text
  given.SetText("もどる");
  EXPECT_EQ(given.Get<Label>().GetFont(), &Font::Asian());

  // A copy also knows the label's original font.
  auto& copy = Instantiate(byLabel);
  // The full size returns because the scale applies to the remembered design size. Scaling the
  // current size by 1 would leave the labels at half.
  Localization::SetLanguage(Language::German);
  for (auto* text : {&byKey, &byLabel, &copy}) {
    EXPECT_EQ(text->GetText(), "Zurück");
    EXPECT_EQ(text->Get<Label>().GetFont(), &Font::Default());
    EXPECT_EQ(text->Get<Label>().FontSize(), size);
  }
  EXPECT_THAT(log.Texts(), ElementsAre());
}

TEST_F(LocalizationTest, ADisabledLabelFollowsTheLanguageWhenEnabled) {
  auto& text = AddText<LocalizedKeyText>("map.back");
  text.GetObject().SetActive(false);
  Localization::SetLanguage(Language::German);
  // Enabling compares the language last applied, English, with the current one, German, and looks
  // the text up again because they differ.
  text.GetObject().SetActive(true);
  EXPECT_EQ(text.GetText(), "Zurück");
}

TEST_F(LocalizationTest, NamesGetAFontThatHasTheirLetters) {
  auto& text = AddText<FontCoverageText>("");
  auto& label = text.Get<Label>();
  label.SetText("ไทย");  // which no font supports
  // FontCoverageText picks the font in LateUpdate, so each new text needs a step before its font
  // can be checked.
  stage.Step();
  EXPECT_EQ(label.GetFont(), nullptr);
  label.SetText("ひかり");
  stage.Step();
  EXPECT_EQ(label.GetFont(), &Font::Asian());
  label.SetText("Hikari");
  stage.Step();
  EXPECT_NE(label.GetFont(), &Font::Asian()) << "its own font has these letters";
}

// What is shipped: every text in each language, with the same placeholders, in fonts that have its letters.
TEST(Content, TextsAreCompleteInAllLanguages) {
  Content::SetFolder("content");
  const TemporaryFolder folder;
  const Stage stage;
  LogCapture log;
  const auto tables = Assets::FindAll<LocalizationTable>("texts");
  const auto fonts = Assets::FindAll<FontOverrideSet>("texts");
  // Without tables or fonts, the loops below would pass without having checked anything.
  ASSERT_FALSE(tables.empty());
  ASSERT_FALSE(fonts.empty());
  const std::string terms = Files::Read("content/outside/terms.html");
  for (const auto& [language, name] : NamesOf(Language())) {
    EXPECT_THAT(terms, HasSubstr("lang=\"" + std::string(name) + "\""))
        << "players must be able to read what they agree to";
  }
  // Lists the digits that follow an opening brace, each once and in ascending order: "{1} of {0},
  // {1}" gives "01". A translation may thus reorder or repeat placeholders, but not drop or add
  // one.
  const auto places = [](const std::string& text) {
    std::string found;
    for (char place = '0'; place <= '9'; ++place) {
      if (text.find(std::string{'{', place}) != text.npos) found += place;
    }
    return found;
  };
  for (const auto* table : tables) {
    const auto english = table->GetTable(Language::English);
    for (const auto& [language, name] : NamesOf(Language())) {
      const auto texts = table->GetTable(language);
      for (const auto& [key, text] : english) {
        const auto translated = texts.find(key);
        if (translated == texts.end()) {
          ADD_FAILURE() << "content/texts/" << table->Name() << ".json: \"" << key << "\" lacks \"" << name << "\"";
          // Goes on with the next key, so that one run lists all the missing texts.
          continue;
        }
        EXPECT_EQ(places(translated->second), places(text)) << key << " in " << name;
        for (const char* loose : {" !", " ?", " :", " ;", " »", "« ", " — "}) {
          EXPECT_EQ(translated->second.find(loose), std::string::npos)
              << key << " allows a line break before punctuation";
        }
        for (const auto* set : fonts) {
          EXPECT_TRUE(set->GetSpec(language).Font->HasAll(translated->second)) << key << " in " << name;
        }
      }
      // The loop above finds English keys that a translation lacks; equal counts then rule out
      // keys that English lacks.
      EXPECT_EQ(table->GetKeyCount(language), table->GetKeyCount(Language::English)) << table->Name() << " in " << name;
    }
  }
  Localization::SetLanguage(Language::Japanese);
  // 90061 is 86400 + 3600 + 60 + 1, and the last second is not shown beside days.
  EXPECT_EQ(DurationText::FormatLocalized(90061), "1日1時間1分");
  EXPECT_THAT(log.Texts(), ElementsAre());
}

}  // namespace
}  // namespace app
