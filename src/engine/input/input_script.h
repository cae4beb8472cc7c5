// Plays a game from a text file, so that tests and people without a display can play too. One action a line:
//
//   wait 0.5            # seconds; everything behind waits
//   tap 640 360         # pixels from the lower left corner
//   press 100 100       # then any number of moves, then release
//   move 300 100 0.4    # gets there in so many seconds, at once without a number
//   release
//   key escape          # presses and releases; `hold w` and `let w` do one of them
//   type Hello
//   scroll -2
//   shot picture.png    # saves the next frame
//   film 0.5 /tmp/walk  # from now on saves one every half second: /tmp/walk000.png, /tmp/walk001.png
//   quit
//   click Play          # the button with this name or text; waits until nothing covers it
//   expect 40 energy    # waits until this can be read somewhere
//
// Other modules add actions of their own with AddAction. A script that fails says what was there, as far as somebody
// has told with AddReport how to find out.
#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "engine/input/input.h"

namespace engine {

class InputScript {
 public:
  // Gets what stands behind the action's name. Returning false it is asked again in the next frame; a script whose
  // action takes longer than MaxWait fails.
  using Action = std::function<bool(const std::string& arguments)>;
  static constexpr int MaxWait = 20;  // in seconds
  static void AddAction(const std::string& name, Action action);
  // What there is at this moment, such as `the buttons "Play", "Shop"`; empty when there is nothing to say.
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
  std::string _film;  // what its pictures begin with; empty when there is none
  float _filmPause = 0, _untilPicture = 0;
  int _pictures = 0;
  Vec2 _finger, _start;
};

}  // namespace engine
