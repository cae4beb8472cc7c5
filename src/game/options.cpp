/*
 * Reads the command line in two layers: the engine's ProgramOptions goes through the arguments,
 * and takeOwn stores those that belong to the game. Both fill the same Options object.
 */
#include "game/options.h"

namespace game {

// The ./play script also extracts this text from the source, before there is a program.
static constexpr const char* About = R"(Cellarlight, a game in a world of cells.

  ./play                      in a window
  --scene NAME                starts in this scene
  --level NAME                starts in this level, such as "The old store"
  --language NAME             sets the language, such as de or ja, for later starts, too
  --gifts                     adds buttons that give everything for free
  --diagnostics               shows the frame rate and the clock
  --bare                      hides the controls in levels, for screenshots
)";

std::optional<Options> Options::Read(int count, const char* const* arguments) {
  Options options;
  // The value comes as a function, so only options that have one ask for it: --level calls it,
  // --gifts does not. If both a level and a scene are given, Play starts the level.
  const auto takeOwn = [&](const std::string& option, const std::function<std::string()>& value) {
    if (option == "--scene") {
      options.scene = value();
    } else if (option == "--level") {
      options.level = value();
    } else if (option == "--language") {
      engine::ByName::Read(value(), options.language);
    } else if (option == "--gifts") {
      options.hasGifts = true;
    } else if (option == "--diagnostics") {
      options.hasDiagnostics = true;
    } else if (option == "--bare") {
      options.isBare = true;
    } else {
      // Tells the engine's reader that this option is not one of the game's.
      return false;
    }
    return true;
  };
  if (!options.ProgramOptions::Read(count, arguments, About, takeOwn)) return std::nullopt;
  return options;
}

}  // namespace game
