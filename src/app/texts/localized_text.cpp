/*
 * Shows texts in labels and adapts their fonts. FindLabel notes a label's font and size before
 * they are first changed, so later changes start from the design and do not add up. LocalizedText
 * applies a font once per language, LocalizedKeyText also looks its text up again, and
 * FontCoverageText reacts to a new text in LateUpdate.
 */
#include "app/texts/localized_text.h"

#include "app/texts/localization.h"
#include "engine/assets/component_type.h"

namespace app {

using namespace engine;

namespace {

constexpr std::string_view LineBreak = "<br>";
constexpr std::size_t MinKey = 3;

}  // namespace

Label* LabelDesign::FindLabel() {
  if (!_label) _label = Find<Label>();
  if (_label && !_designFont) {
    _designFont = _label->GetFont() ? _label->GetFont() : Font::Default();
    _designSize = _label->FontSize();
  }
  return _label.Get();
}

// --- LocalizedText

void LocalizedText::SetText(std::string text) {
  Label* const label = FindLabel();
  if (!label) return;
  if (_applyReplacement) {
    for (auto at = text.find(LineBreak); at != text.npos; at = text.find(LineBreak, at)) {
      text.replace(at, LineBreak.size(), "\n");
    }
  }
  label->SetText(text);
  // The font stays until the language differs; starting from None lets the first text apply it.
  if (_appliedLanguage == Localization::GetLanguage()) return;
  _appliedLanguage = Localization::GetLanguage();
  Localization::ApplyFont(*label, DesignFont(), DesignSize());
}

std::string LocalizedText::GetText() {
  const Label* const label = FindLabel();
  return label ? label->Text() : "";
}

// --- LocalizedKeyText

void LocalizedKeyText::SetKey(std::string key) {
  if (key == _key) return;
  _key = std::move(key);
  Refresh();
}

void LocalizedKeyText::OnLanguageChanged() {
  if (AppliedLanguage() != Localization::GetLanguage()) Refresh();
}

void LocalizedKeyText::Refresh() {
  // The label's text is its key, unless it is the translation that was put there last time.
  const std::string text = GetText();
  if (text != _shown) _labelKey = text;
  // A key of one or two characters counts as none.
  const std::string& key = _key.size() < MinKey ? _labelKey : _key;
  if (key.empty()) return;
  SetText(Localization::Get(key));
  // Read back from the label, since SetText may have turned "<br>" into line breaks.
  _shown = GetText();
}

// --- FontCoverageText

void FontCoverageText::LateUpdate() {
  Label* const label = FindLabel();
  // `_lastText` starts without a value, so even an empty first text is handled.
  if (!label || label->Text() == _lastText) return;
  _lastText = label->Text();
  Localization::ApplyFontForText(*label, DesignFont(), *_lastText, DesignSize());
}

REGISTER_COMPONENT(LocalizedText);
REGISTER_COMPONENT(LocalizedKeyText);
REGISTER_COMPONENT(FontCoverageText);

}  // namespace app
