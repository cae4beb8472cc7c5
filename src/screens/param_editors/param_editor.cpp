/*
 * Holds what the parameter rows share: showing a row, naming it, reading options and logging those
 * that do not fit. Show names and activates the row, lets the subclass bind its control, and then
 * ties the whole row to the parameter's lock. The option readers fall back to a standard value, so
 * that a faulty option does not keep a row from appearing.
 */
#include "screens/param_editors/param_editor.h"

#include <cctype>

#include "app/texts/localization.h"
#include "engine/base/log.h"
#include "engine/ui/canvas.h"

namespace ui {

using foundation::ParamDefinition;
using foundation::ParamReader;

void ParamEditor::Show(ParamDefinition& param) {
  if (_name) _name->SetText(DisplayName("param." + param.Key));
  GetObject().SetActive(true);
  Bind(param);
  auto& row = GetObject().Add<engine::CanvasGroup>();
  // A locked row is dimmed and takes no input, but stays visible with its value.
  param.Flag.Subscribe(*this, [&row](bool isLocked) {
    row.SetInteractable(!isLocked);
    row.SetAlpha(isLocked ? 0.45f : 1);
  });
}

std::string DisplayName(std::string_view textKey) {
  std::string text;
  if (app::Localization::TryGet(textKey, text)) return text;
  // Without a translation, "value.veryFast" becomes "Very fast". In a key without a dot, find
  // returns npos, and adding 1 wraps it to 0, so the whole key is used.
  for (const char letter : textKey.substr(textKey.find('.') + 1)) {
    // The functions of cctype are undefined for negative values, which a plain char may have.
    const auto code = static_cast<unsigned char>(letter);
    if (std::isupper(code)) text += ' ';
    text += static_cast<char>(std::tolower(code));
  }
  if (!text.empty()) text.front() = static_cast<char>(std::toupper(static_cast<unsigned char>(text.front())));
  return text;
}

void LogTypeMismatch(const ParamDefinition& param, const std::string& expected) {
  engine::Log::Error("parameter \"{}\": its editor needs a {}", param.Key, expected);
}

void LogInvalidParams(const ParamDefinition& param) {
  std::string options;
  if (param.Spec && param.Spec->Entries) {
    for (const auto& [key, value] : *param.Spec->Entries) options += " " + key + "=" + value;
  }
  engine::Log::Error("parameter \"{}\": no editor supports these options:{}", param.Key, options);
}

template <class T>
static T Read(const ParamDefinition& param, const char* key, T standard,
              bool (*read)(const foundation::ParamSet&, std::string_view, T&)) {
  if (!param.Spec) return standard;
  T value;
  // A missing option silently gives the standard, while one that is present but unreadable, such
  // as "abc" for a number, is logged first.
  if (read(*param.Spec, key, value)) return value;
  foundation::ParamText text;
  if (ParamReader::TryGetString(*param.Spec, key, text) && text) {
    engine::Log::Error("parameter \"{}\": its option {} cannot be \"{}\"", param.Key, key, *text);
  }
  return standard;
}
// The type of the standard selects the overload and thereby how the option is parsed: 1 reads an
// int, 1.0f a float.
int OptionOr(const ParamDefinition& param, const char* key, int standard) {
  return Read(param, key, standard, &ParamReader::TryGetInt);
}
float OptionOr(const ParamDefinition& param, const char* key, float standard) {
  return Read(param, key, standard, &ParamReader::TryGetFloat);
}
bool OptionOr(const ParamDefinition& param, const char* key, bool standard) {
  return Read(param, key, standard, &ParamReader::TryGetValue);
}

}  // namespace ui
