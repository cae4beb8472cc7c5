// Labels in the player's language, in a font that has its letters.
//
//   title.SetText(Localization::Get("map.title"));   // a LocalizedText shows what it is given
//   caption.SetKey("shutter.open");                  // a LocalizedKeyText looks it up, and follows the language
//
// Each one sits on the object of its label, or refers to it.
#pragma once

#include <optional>
#include <string>

#include "app/texts/language.h"
#include "engine/ui/graphic.h"

namespace app {

// Remembers the font and size that a label had before its language changed them.
class LabelDesign : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("label", &LabelDesign::_label),
                             engine::Field("designFont", &LabelDesign::_designFont, engine::NotSaved),
                             engine::Field("designSize", &LabelDesign::_designSize, engine::NotSaved));
  }

 protected:
  engine::Label* FindLabel();  // null if there is none
  const engine::Font& DesignFont() const { return *_designFont; }
  float DesignSize() const { return _designSize; }

 private:
  engine::Ref<engine::Label> _label;
  engine::Ref<engine::Font> _designFont;
  float _designSize = 0;
};

class LocalizedText : public LabelDesign {
 public:
  static auto Fields() {
    return engine::FieldList(LabelDesign::Fields(),
                             engine::Field("applyReplacement", &LocalizedText::_applyReplacement),
                             engine::Field("appliedLanguage", &LocalizedText::_appliedLanguage, engine::NotSaved));
  }

  void SetText(std::string text);
  std::string GetText();  // as shown by the label

  Language AppliedLanguage() const { return _appliedLanguage; }  // the language of its current font
  virtual void OnLanguageChanged() {}

  void OnEnable() override { FindLabel(); }

 private:
  bool _applyReplacement = false;  // "<br>" starts a new line
  Language _appliedLanguage = Language::None;
};

// Without a key of its own, it uses the label's initial text as the key.
class LocalizedKeyText final : public LocalizedText {
 public:
  static auto Fields() {
    return engine::FieldList(LocalizedText::Fields(), engine::Field("key", &LocalizedKeyText::_key),
                             engine::Field("labelKey", &LocalizedKeyText::_labelKey, engine::NotSaved),
                             engine::Field("shown", &LocalizedKeyText::_shown, engine::NotSaved));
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

// For texts set by others, such as player names: uses the first font that has all their characters.
class FontCoverageText final : public LabelDesign {
 public:
  void LateUpdate() override;

 private:
  std::optional<std::string> _lastText;
};

}  // namespace app
