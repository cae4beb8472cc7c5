#include "game/options.h"

#include <fmt/format.h>

#include <cstdio>
#include <cstdlib>

#include "engine/base/errors.h"

namespace game {
namespace {

constexpr const char* Help = R"(Cellarlight, a game in a world of cells.

  ./play                      in a window
  ./play --headless           without one; as fast as the machine can, unless it shall end:
    --frames N                ends after N frames
    --input FILE              plays from a script: taps, keys and waits, one a line (src/engine/input/input_script.h)
    --screenshot FILE         saves the last frame as a PNG picture
  --size WIDTHxHEIGHT         of the picture, 1280x720 by itself
  --scene NAME                begins in that scene
  --gifts                     windows have buttons that give everything for nothing
  --diagnostics               shows the frame rate and the clock
)";

int Number(const std::string& option, const std::string& text) {
  char* end = nullptr;
  const long number = std::strtol(text.c_str(), &end, 10);
  if (text.empty() || *end || number <= 0 || number > 1'000'000'000) {
    throw engine::ArgumentError(fmt::format("{}: expected a number above 0, not \"{}\"", option, text));
  }
  return static_cast<int>(number);
}

}  // namespace

std::optional<Options> Options::Read(int count, const char* const* arguments) {
  Options options;
  for (int i = 1; i < count; ++i) {
    const std::string option = arguments[i];
    const auto value = [&]() -> std::string {
      if (i + 1 >= count) throw engine::ArgumentError(option + " needs a value; --help says more");
      return arguments[++i];
    };
    if (option == "--help" || option == "-h") {
      std::fputs(Help, stdout);
      return std::nullopt;
    } else if (option == "--headless") {
      options.isHeadless = true;
    } else if (option == "--frames") {
      options.frames = Number(option, value());
    } else if (option == "--screenshot") {
      options.screenshot = value();
    } else if (option == "--input") {
      options.input = value();
    } else if (option == "--scene") {
      options.scene = value();
    } else if (option == "--gifts") {
      options.hasGifts = true;
    } else if (option == "--diagnostics") {
      options.hasDiagnostics = true;
    } else if (option == "--size") {
      const auto text = value();
      const auto cross = text.find('x');
      if (cross == std::string::npos) throw engine::ArgumentError("--size: expected a size such as 1280x720");
      options.size = {Number(option, text.substr(0, cross)), Number(option, text.substr(cross + 1))};
    } else {
      throw engine::ArgumentError(fmt::format("there is no option {}; --help says more", option));
    }
  }
  return options;
}

}  // namespace game
