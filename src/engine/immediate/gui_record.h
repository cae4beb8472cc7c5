// What the screens have shown in the last pass, and a hand that uses them, for tests and scripts.
//
//   stage.Step();
//   EXPECT_THAT(GuiRecord::Labels(), Contains("pressed 0 times"));
//   GuiRecord::Press("Press");
//   stage.Step();
//
// Controls of one kind that look alike are told apart by their number, from 0.
#pragma once

#include <string>
#include <vector>

#include "engine/base/vec.h"

namespace engine {

struct GuiControl {
  enum class Kind { Box, Label, Button, TextField, Slider, Choice, Picture };
  Kind kind;
  std::string text;  // of a slider its value
  Rect area;         // from the upper left corner of the screen
  bool isVisible;    // not scrolled away
};

class GuiRecord {
 public:
  static const std::vector<GuiControl>& Controls();
  static std::vector<std::string> Labels();
  static std::vector<std::string> Buttons();
  static bool Shows(std::string_view text);  // part of a label, button or field

  // Each takes effect in the next pass, and throws a KeyMissingError when there is no such control.
  static void Press(const std::string& caption, int number = 0);  // buttons and choices
  static void Type(int field, std::string text);                  // in place of what stands there
  static void Slide(int slider, float value);

  // The actions `click Start`, `expect some text` and `fill 0 some text` for input scripts (see input_script.h). A
  // click is a tap on the screen, so it waits until the button is in sight.
  static void AddScriptActions();
};

}  // namespace engine
