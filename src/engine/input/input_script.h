// Plays a game from a text file, for tests and for people without a display. One action per line:
//
//   wait 0.5            # seconds; everything after it waits
//   tap 640 360         # pixels from the lower left corner
//   press 100 100       # then any number of moves, then release
//   move 300 100 0.4    # arrives after 0.4 seconds, or at once without a number
//   release
//   key escape          # presses and releases; `hold w` and `let w` do one of them
//   type Hello
//   scroll -2
//   shot picture.png    # saves the next frame
//   film 0.5 /tmp/walk  # from now on saves one every half second: /tmp/walk000.png, /tmp/walk001.png
//   quit
//   click Play          # the button with this name or text; waits until nothing covers it
//   expect 40 energy    # waits until this text is visible
//
// Other modules add actions with AddAction. A script that fails also reports the current state, collected by the
// functions added with AddReport.
#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "engine/input/input.h"

namespace engine {

class InputScript {
 public:
  // Gets the text after the action's name. If it returns false it is called again in the next frame; if that goes on
  // for longer than MaxWait, the script fails.
  using Action = std::function<bool(const std::string& arguments)>;
  static constexpr int MaxWait = 20;  // in seconds
  static void AddAction(const std::string& name, Action action);
  // Describes the current state, such as `the buttons "Play", "Shop"`; empty if there is nothing to say.
  using Report = std::function<std::string()>;
  static void AddReport(Report report);

  explicit InputScript(const std::filesystem::path& file);  // throws IoError, or FormatError naming the line
  InputScript(const std::string& text, std::string name);

  void Step(float seconds);    // before each frame
  bool TakesPictures() const;  // has `shot` or `film` lines
  bool IsOver() const { return _next >= _lines.size() && _pause <= 0; }

 private:
  struct Line {
    int number;
    std::string action, arguments;
  };

  bool Run(const Line& line);
  bool RunMove(const Line& line);
  void Film();
  void PostTouch(InputEvent::Kind kind, Vec2 place);
  std::vector<float> Numbers(const Line& line, std::size_t least) const;
  [[noreturn]] void Fail(const Line& line, const std::string& expected) const;

  std::string _name;
  std::vector<Line> _lines;
  std::size_t _next = 0;
  float _pause = 0;   // left of a wait
  float _step = 0;    // of this frame
  float _waited = 0;  // for an action of another module
  float _moving = 0;  // seconds since the current move began
  std::string _film;  // the prefix of its files; empty when not filming
  float _filmPause = 0, _untilPicture = 0;
  int _pictures = 0;
  Vec2 _finger, _start;
};

}  // namespace engine
