// A program from its command line to its last frame: in a window, or without one, played by a script.
//
//   ProgramOptions options;
//   if (!options.Read(count, arguments, "My tool.\n")) return 0;
//   Program program(options, "My tool");   // from now on there are a stage and, if anybody looks, a screen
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
  std::string input;       // a script that plays
  Vec2Int size{1280, 720};
  bool isInRealTime = false;  // also without a window: for programs that wait for others

  // Options of the program itself. `value` gives what stands behind the option; false when there is no such option.
  using Other = std::function<bool(const std::string& option, const std::function<std::string()>& value)>;
  // False, after a word to the user, when the program has no more to do. Throws ArgumentError.
  bool Read(int count, const char* const* arguments, const std::string& about, const Other& takeOther = {});
};

// How long the next frame waits, in seconds, so that there are about `rate` a second and all are shown equally long.
// Who draws waits for a display with a `refreshRate` anyway; 0 stands for none.
double PauseBeforeFrame(double sinceLast, int rate, int refreshRate);

class Program {
 public:
  Program(const ProgramOptions& options, const std::string& title);

  // Shows a page in the player's browser: one of the web, or of the content ("outside/terms").
  static void OpenPage(const std::string& address);

  bool IsSeen() const { return !_screen || _screen->IsSeen(); }  // no window that is minimised

  // `beforeFrame` gets the seconds since the last frame, and gives those that shall pass in the next.
  void Run(const std::function<float(float seconds)>& beforeFrame = {});

 private:
  bool HasOwnTime() const { return _options.isHeadless && !_options.isInRealTime; }

  const ProgramOptions _options;
  std::optional<InputScript> _script;
  std::optional<Stage> _stage;
  std::optional<Screen> _screen;
};

}  // namespace engine
