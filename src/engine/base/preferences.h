// Small values that outlive the program: settings, the player's id. Main thread only.
//
//   Preferences::Set("sound", 1);
//
// They stand in one file of the data folder and are saved by themselves, together with all else (saved_state.h).
#pragma once

#include <string>
#include <string_view>

namespace engine {

class Preferences {
 public:
  // The stored value, or `otherwise` when there is none of that kind.
  static int GetInt(std::string_view key, int otherwise = 0);
  static std::string GetText(std::string_view key, std::string_view otherwise = {});
  static bool Has(std::string_view key);

  static void Set(std::string_view key, int value);
  static void Set(std::string_view key, std::string_view text);
  static void Delete(std::string_view key);
  static void DeleteAll();

  // At once, with all else that has changed: see saved_state.h for when not to. False when that failed, which is
  // logged; the values stay, and it is tried again.
  static bool Save();

  static void Reload();  // for tests: as after a new start
};

}  // namespace engine
