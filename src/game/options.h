// The options of the player's command line.
#pragma once

#include <optional>
#include <string>

#include "app/texts/language.h"
#include "engine/input/program.h"

namespace game {

struct Options : engine::ProgramOptions {
  std::string level;                                              // its name; empty: none
  std::string scene;                                              // empty: the start of the game
  bool hasGifts = false, hasDiagnostics = false, isBare = false;  // app/debug_switches.h
  app::Language language = app::Language::None;                   // none: as before

  // Absent if the program should end; the player has then been told why.
  static std::optional<Options> Read(int count, const char* const* arguments);
};

}  // namespace game
