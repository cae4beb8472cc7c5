/*
 * Reads the list of controls that GuiSystem filled in its last pass, and queues presses, texts and
 * slider values there for the next one. Press, Type and Slide check that list first, so a control
 * must have been shown before it can be operated. The script actions return false as long as their
 * control is not ready; Click then posts input events like a finger, whereas Fill ends in Type.
 */
#include "engine/immediate/gui_record.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "engine/base/errors.h"
#include "engine/graphics/screen.h"
#include "engine/immediate/gui_system.h"
#include "engine/input/input_script.h"

namespace engine {
namespace {

using Kind = GuiControl::Kind;

bool IsPressable(const GuiControl& control) { return control.kind == Kind::Button || control.kind == Kind::Choice; }

std::vector<std::string> TextsOf(Kind kind) {
  std::vector<std::string> texts;
  for (const auto& control : GuiRecord::Controls()) {
    if (control.kind == kind) texts.push_back(control.text);
  }
  return texts;
}

template <class F>
void Require(const std::string& what, int number, F isMeant) {
  // Numbers count from 0, so number 1 needs at least two matches.
  if (number >= 0 && std::ranges::count_if(GuiRecord::Controls(), isMeant) > number) return;
  throw KeyMissingError(fmt::format("the screen shows no {} number {}", what, number));
}

bool Click(const std::string& caption) {
  const auto& controls = GuiRecord::Controls();
  const auto found = std::ranges::find_if(controls, [&](const GuiControl& control) {
    return IsPressable(control) && control.text == caption && control.isVisible;
  });
  if (found == controls.end()) return false;
  static Rect lastArea;  // the previous press may have changed the layout, and the button may still move
  // The first sight of an area only remembers it; the tap follows when a later call finds the
  // button in the same place.
  if (std::exchange(lastArea, found->area) != found->area) return false;
  // Areas count y downwards, input upwards: on a screen 200 high, a centre at y = 30 is tapped at
  // 170.
  const Vec2 place{found->area.Centre().x, static_cast<float>(Screen::Size().y) - found->area.Centre().y};
  constexpr std::int64_t Finger = -1;  // an id that no window uses
  for (const auto kind : {InputEvent::Kind::TouchDown, InputEvent::Kind::TouchUp}) {
    Input::Get().Post({kind, Finger, place, 1, {}});
  }
  return true;
}

bool Fill(const std::string& arguments) {
  // For "0 a text", blank is 1, the field 0 and the text "a text"; without a blank, the text is
  // empty.
  const std::size_t blank = std::min(arguments.find(' '), arguments.size());
  const int field = std::atoi(arguments.substr(0, blank).c_str());
  if (std::ssize(TextsOf(Kind::TextField)) <= field) return false;
  GuiRecord::Type(field, arguments.substr(std::min(blank + 1, arguments.size())));
  return true;
}

}  // namespace

// The next pass clears and refills this list, so references to its elements must not be kept.
const std::vector<GuiControl>& GuiRecord::Controls() { return GuiSystem::Get()._controls; }
std::vector<std::string> GuiRecord::Labels() { return TextsOf(Kind::Label); }
std::vector<std::string> GuiRecord::Buttons() { return TextsOf(Kind::Button); }

bool GuiRecord::Shows(std::string_view text) {
  return std::ranges::any_of(Controls(), [&](const GuiControl& control) {
    return control.kind != Kind::Slider && control.text.find(text) != std::string::npos;
  });
}

void GuiRecord::Press(const std::string& caption, int number) {
  Require(fmt::format("button \"{}\"", caption), number,
          [&](const GuiControl& control) { return IsPressable(control) && control.text == caption; });
  // A set: pressing the same button twice before the next pass counts once.
  GuiSystem::Get()._presses.insert({caption, number});
}

void GuiRecord::Type(int field, std::string text) {
  Require("text field", field, [](const GuiControl& control) { return control.kind == Kind::TextField; });
  GuiSystem::Get()._texts[field] = std::move(text);
}

void GuiRecord::Slide(int slider, float value) {
  Require("slider", slider, [](const GuiControl& control) { return control.kind == Kind::Slider; });
  GuiSystem::Get()._values[slider] = value;
}

void GuiRecord::AddScriptActions() {
  InputScript::AddAction("click", &Click);
  InputScript::AddAction("expect", &GuiRecord::Shows);
  InputScript::AddAction("fill", &Fill);
}

}  // namespace engine
