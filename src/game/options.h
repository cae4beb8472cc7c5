// What the player's command line asks for.
#pragma once

#include <optional>
#include <string>

#include "engine/base/vec.h"

namespace game {

struct Options {
  bool isHeadless = false;
  int frames = 0;          // 0: until the game quits
  std::string screenshot;  // of the last frame
  std::string input;       // a script that plays
  std::string scene;       // empty: the start of the game
  engine::Vec2Int size{1280, 720};
  bool hasGifts = false, hasDiagnostics = false;  // app/debug_switches.h

  // Nothing, after a word to the player, when the program has no more to do.
  static std::optional<Options> Read(int count, const char* const* arguments);
};

}  // namespace game
