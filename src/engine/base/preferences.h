// Small values that outlive the program: settings, the player's id. Main thread only.
//
//   Preferences::Set("sound", 1);
//
// They are kept in one file of the data folder and saved automatically, with all other state (saved_state.h).
#pragma once

#include <string>
#include <string_view>

namespace engine {

class Preferences {
 public:
  // The stored value, or `otherwise` if there is none of that type.
  static int GetInt(std::string_view key, int otherwise = 0);
  static std::string GetText(std::string_view key, std::string_view otherwise = {});
  static bool Has(std::string_view key);

  static void Set(std::string_view key, int value);
  static void Set(std::string_view key, std::string_view text);
  static void Delete(std::string_view key);
  static void DeleteAll();

  // Saves now, with all other changes; saved_state.h says when not to. If that fails, logs it and returns false; the
  // values are kept and saved later.
  static bool Save();

  static void Reload();  // for tests: as after a restart
};

}  // namespace engine
