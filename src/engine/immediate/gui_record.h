// For tests and scripts: what the screens showed in the last pass, and functions that operate them.
//
//   stage.Step();
//   EXPECT_THAT(GuiRecord::Labels(), Contains("pressed 0 times"));
//   GuiRecord::Press("Press");
//   stage.Step();
//
// Controls that look alike are told apart by number, from 0.
#pragma once

#include <string>
#include <vector>

#include "engine/base/vec.h"

namespace engine {

struct GuiControl {
  enum class Kind { Box, Label, Button, TextField, Slider, Choice, Picture };
  Kind kind;
  std::string text;  // of a slider, its value
  Rect area;         // from the upper left corner of the screen
  bool isVisible;    // not scrolled away
};

class GuiRecord {
 public:
  static const std::vector<GuiControl>& Controls();
  static std::vector<std::string> Labels();
  static std::vector<std::string> Buttons();
  static bool Shows(std::string_view text);  // part of a label, button or field

  // Each takes effect in the next pass, and throws a KeyMissingError if there is no such control.
  static void Press(const std::string& caption, int number = 0);  // buttons and choices
  static void Type(int field, std::string text);                  // replaces the field's text
  static void Slide(int slider, float value);

  // Adds the actions `click Start`, `expect some text` and `fill 0 some text` to input scripts (see input_script.h). A
  // click is a tap on the screen, so it waits until the button is visible.
  static void AddScriptActions();
};

}  // namespace engine
