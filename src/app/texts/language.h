// The languages of the game. Files and saved settings rely on the numbers, text tables on the short names.
#pragma once

#include "engine/base/enum_names.h"

namespace app {

// None is a marker, not a language: Localization uses it for a language that is not determined
// yet. Since the number is what gets saved, a new language needs an unused number, and the
// existing ones must keep theirs.
enum class Language : int {
  None = -1,
  English = 0,
  Russian = 1,
  French = 2,
  Italian = 3,
  Portuguese = 4,
  German = 5,
  Indonesian = 6,
  Chinese = 7,
  Japanese = 8,
  Korean = 9,
  Spanish = 10
};
// A new language needs a row here too, or its short name is not recognized in text tables and
// device settings. None has no row, so loops over the names, such as Localization::GetAll, skip
// it; their results follow the order of the rows.
constexpr auto NamesOf(Language) {
  return std::to_array<engine::EnumName<Language>>({{Language::English, "en"},
                                                    {Language::Russian, "ru"},
                                                    {Language::French, "fr"},
                                                    {Language::Italian, "it"},
                                                    {Language::Portuguese, "pt"},
                                                    {Language::German, "de"},
                                                    {Language::Indonesian, "id"},
                                                    {Language::Chinese, "zh"},
                                                    {Language::Japanese, "ja"},
                                                    {Language::Korean, "ko"},
                                                    {Language::Spanish, "es"}});
}

}  // namespace app
