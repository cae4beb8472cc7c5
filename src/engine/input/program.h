// Runs a program from its command line to its last frame, in a window or without one, by hand or from a script.
//
//   ProgramOptions options;
//   if (!options.Read(count, arguments, "My tool.\n")) return 0;
//   Program program(options, "My tool");   // from now on there is a stage and, if needed, a screen
//   GameObject::Create("tool").Add<Tool>();
//   program.Run();
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/graphics/screen.h"
#include "engine/input/input_script.h"
#include "engine/objects/stage.h"

namespace engine {

struct ProgramOptions {
  bool isHeadless = false;
  int frames = 0;          // 0: until the program quits
  std::string screenshot;  // of the last frame
  std::string input;       // a script to play
  Vec2Int size{1280, 720};
  bool isInRealTime = false;  // even without a window, for programs that wait for other programs

  // Handles the program's own options. `value` returns the option's argument. False if there is no such option.
  using Other = std::function<bool(const std::string& option, const std::function<std::string()>& value)>;
  // False if the program has nothing more to do, as after --help. Throws ArgumentError.
  bool Read(int count, const char* const* arguments, const std::string& about, const Other& takeOther = {});
};

// How long to wait before the next frame, in seconds, so that there are about `rate` per second and all are shown
// equally long. Drawing already waits for a display with a `refreshRate`; 0 means that there is none.
double PauseBeforeFrame(double sinceLast, int rate, int refreshRate);

class Program {
 public:
  Program(const ProgramOptions& options, const std::string& title);

  // Opens a page in the player's browser: from the web, or from the content ("outside/terms").
  static void OpenPage(const std::string& address);

  bool IsSeen() const { return !_screen || _screen->IsSeen(); }  // false while the window is minimised

  // `beforeFrame` gets the seconds since the last frame, and returns how many pass in the next.
  void Run(const std::function<float(float seconds)>& beforeFrame = {});

 private:
  bool HasOwnTime() const { return _options.isHeadless && !_options.isInRealTime; }

  const ProgramOptions _options;
  std::optional<InputScript> _script;
  std::optional<Stage> _stage;
  std::optional<Screen> _screen;
};

}  // namespace engine
