#include "game/options.h"

namespace game {

// ./play shows this as well, before there is a program.
static constexpr const char* About = R"(Cellarlight, a game in a world of cells.

  ./play                      in a window
  --scene NAME                begins in that scene
  --level NAME                begins in that level of the game, such as "The old store"
  --language NAME             speaks it from now on, such as de or ja
  --gifts                     windows have buttons that give everything for nothing
  --diagnostics               shows the frame rate and the clock
  --bare                      levels have no buttons, for pictures of them
)";

std::optional<Options> Options::Read(int count, const char* const* arguments) {
  Options options;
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
      return false;
    }
    return true;
  };
  if (!options.ProgramOptions::Read(count, arguments, About, takeOwn)) return std::nullopt;
  return options;
}

}  // namespace game
