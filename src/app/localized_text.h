// Labels that speak the player's language, in a font that has its letters.
//
//   title.SetText(Localization::Get("map.title"));   // a LocalizedText shows what it is given
//   caption.SetKey("shutter.open");                  // a LocalizedKeyText looks it up, and follows the language
//
// Each stands on the object of its label, or names it.
#pragma once

#include <optional>
#include <string>

#include "app/language.h"
#include "engine/ui/graphic.h"

namespace app {

class LocalizedText : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("label", &LocalizedText::_label),
                             engine::Field("applyReplacement", &LocalizedText::_applyReplacement));
  }

  void SetText(std::string text);
  std::string GetText() const;  // what the label shows

  Language AppliedLanguage() const { return _appliedLanguage; }  // whose font it has
  virtual void OnLanguageChanged() {}

  void OnEnable() override { FindLabel(); }

 protected:
  engine::Label* FindLabel();  // null while there is none

 private:
  engine::Ref<engine::Label> _label;
  bool _applyReplacement = false;  // "<br>" begins a new line
  Language _appliedLanguage = Language::None;
  engine::Ref<engine::Font> _designFont;  // as the label had them before any change
  float _designSize = 0;
};

// Without a key of its own it takes the label's first text for one.
class LocalizedKeyText final : public LocalizedText {
 public:
  static auto Fields() {
    return engine::FieldList(LocalizedText::Fields(), engine::Field("key", &LocalizedKeyText::_key));
  }

  const std::string& Key() const { return _key; }
  void SetKey(std::string key);

  void OnLanguageChanged() override;
  void OnEnable() override { OnLanguageChanged(); }

 private:
  void Refresh();

  std::string _key;
  std::string _labelKey, _shown;
};

// For texts that others set, such as names that players give: takes the first font that has all their characters.
class FontCoverageText final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("label", &FontCoverageText::_label)); }

  void LateUpdate() override;

 private:
  engine::Ref<engine::Label> _label;
  engine::Ref<engine::Font> _designFont;
  float _designSize = 0;
  std::optional<std::string> _lastText;
};

}  // namespace app
