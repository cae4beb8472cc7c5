/*
 * Reads a script into lines and plays them against the running game. Step, called before each
 * frame, runs lines until one must be tried again or a wait is pending. Actions for touches, keys,
 * text and scrolling post events to Input, whose queue may spread them over several frames, so a
 * line can be done before its effect is seen. Names that are not built in are looked up in a map
 * shared by all scripts. Lines are checked when they run, not when they are loaded, and a bad one
 * ends in Fail, which throws.
 */
#include "engine/input/input_script.h"

#include <fmt/format.h>

#include <algorithm>
#include <fstream>
#include <map>
#include <sstream>
#include <stdexcept>

#include "engine/base/errors.h"
#include "engine/graphics/screen.h"
#include "engine/objects/scenes.h"
#include "engine/objects/stage.h"

namespace engine {
namespace {

using Kind = InputEvent::Kind;

// Built on first use, so that other modules can add actions while their own statics are
// initialised, in whatever order that happens.
std::map<std::string, InputScript::Action>& MoreActions() {
  static std::map<std::string, InputScript::Action> actions;
  return actions;
}

std::vector<InputScript::Report>& Reports() {
  static std::vector<InputScript::Report> reports;
  return reports;
}

std::string WhatIsThere() {
  std::string all = fmt::format("scene \"{}\"", Scenes::Active().Name());
  for (const auto& report : Reports()) {
    // An empty report leaves no separator behind. A result looks like: scene "Menu"; the buttons
    // "Play", "Shop"
    if (const std::string part = report(); !part.empty()) all += "; " + part;
  }
  return all;
}

std::string ReadAll(const std::filesystem::path& file) {
  std::ifstream stream(file);
  if (!stream) throw IoError(fmt::format("cannot read \"{}\"", file.string()));
  return {std::istreambuf_iterator<char>(stream), {}};
}

Key KeyNamed(const std::string& name) {
  static const std::map<std::string, Key> names = {
      {"left", Key::Left},           {"right", Key::Right},   {"up", Key::Up},       {"down", Key::Down},
      {"escape", Key::Escape},       {"space", Key::Space},   {"enter", Key::Enter}, {"tab", Key::Tab},
      {"backspace", Key::Backspace}, {"delete", Key::Delete}, {"f11", Key::F11},     {"alt", Key::LeftAlt},
      {"control", Key::LeftControl}};
  if (const auto found = names.find(name); found != names.end()) return found->second;
  // A single character stands for itself. Anything else that is not in the table becomes None,
  // which Run rejects.
  return name.size() == 1 ? static_cast<Key>(name[0]) : Key::None;
}

}  // namespace

// A second action of the same name replaces the first. Run tests its built-in names before this
// map, so an added `tap` would never be reached.
void InputScript::AddAction(const std::string& name, Action action) { MoreActions()[name] = std::move(action); }

void InputScript::AddReport(Report report) { Reports().push_back(std::move(report)); }

InputScript::InputScript(const std::filesystem::path& file) : InputScript(ReadAll(file), file.filename().string()) {}

InputScript::InputScript(const std::string& text, std::string name) : _name(std::move(name)) {
  std::istringstream stream(text);
  int number = 0;
  for (std::string line; std::getline(stream, line);) {
    // Blank lines and comments count, too, so that errors name the line that an editor shows.
    ++number;
    // Without a # find gives npos, and substr takes the whole line. A # also cuts off the text of
    // `type`.
    std::istringstream words(line.substr(0, line.find('#')));
    Line parsed{number, {}, {}};
    if (!(words >> parsed.action)) continue;
    std::getline(words >> std::ws, parsed.arguments);
    // Of `press 10 20  # begins` this leaves `10 20`. The \r comes from files with Windows line
    // ends. Without arguments find_last_not_of gives npos, and npos + 1 = 0 is a valid place to
    // erase from.
    parsed.arguments.erase(parsed.arguments.find_last_not_of(" \t\r") + 1);
    _lines.push_back(std::move(parsed));
  }
}

bool InputScript::TakesPictures() const {
  return std::ranges::any_of(_lines, [](const Line& line) { return line.action == "shot" || line.action == "film"; });
}

void InputScript::Step(float seconds) {
  _step = seconds;
  // Time beyond the end of a wait is dropped: with steps of 0.1 the line after `wait 0.25` runs in
  // the third step that follows, without 0.05 in credit.
  _pause = Max(_pause - seconds, 0.f);
  while (_pause <= 0 && _next < _lines.size() && Run(_lines[_next])) ++_next;
  // Comes after the lines, so that `film` takes its first picture in the same step.
  if (!_film.empty()) Film();
}

void InputScript::Film() {
  _untilPicture -= _step;
  if (_untilPicture > 0) return;
  // Adding the pause instead of restarting it keeps the average rate. With a pause of 0.5 and
  // steps of 0.2 the rest goes 0.3, 0.1, -0.1; the picture taken then leaves 0.4, not 0.5.
  _untilPicture += _filmPause;
  if (auto* screen = Screen::Current()) screen->SaveNextFrame(fmt::format("{}{:03}.png", _film, _pictures++));
}

// Returns false if the same line must run again in the next step.
bool InputScript::Run(const Line& line) {
  auto& input = Input::Get();
  const auto postKey = [&](Kind kind) {
    const Key key = KeyNamed(line.arguments);
    if (key == Key::None) Fail(line, "a key such as escape, space or w");
    input.Post({kind, static_cast<std::int64_t>(key), {}, 1, {}});
  };

  if (line.action == "wait") {
    _pause += Numbers(line, 1)[0];
  } else if (line.action == "tap" || line.action == "press") {
    const auto place = Numbers(line, 2);
    PostTouch(Kind::TouchDown, {place[0], place[1]});
    // PostTouch has just stored the place, so the finger is lifted where it went down.
    if (line.action == "tap") PostTouch(Kind::TouchUp, _finger);
  } else if (line.action == "move") {
    return RunMove(line);
  } else if (line.action == "release") {
    PostTouch(Kind::TouchUp, _finger);
  } else if (line.action == "key") {
    postKey(Kind::KeyDown);
    postKey(Kind::KeyUp);
  } else if (line.action == "hold") {
    postKey(Kind::KeyDown);
  } else if (line.action == "let") {
    postKey(Kind::KeyUp);
  } else if (line.action == "type") {
    input.Post({Kind::Text, 0, {}, 1, line.arguments});
  } else if (line.action == "scroll") {
    input.Post({Kind::Scroll, 0, {0, Numbers(line, 1)[0]}, 1, {}});
  } else if (line.action == "shot") {
    if (auto* screen = Screen::Current()) screen->SaveNextFrame(line.arguments);
  } else if (line.action == "film") {
    std::istringstream words(line.arguments);
    // The prefix is read as one word, so it cannot contain spaces. A later `film` changes the
    // pause and the prefix, while the numbers of the pictures go on.
    if (!(words >> _filmPause >> _film) || _filmPause <= 0) Fail(line, "seconds and the beginning of the files' names");
    _untilPicture = 0;
  } else if (line.action == "quit") {
    Stage::RequestQuit();
  } else if (const auto found = MoreActions().find(line.action); found != MoreActions().end()) {
    const auto isDone = [&] {
      try {
        return found->second(line.arguments);
      } catch (const std::invalid_argument&) {  // from std::stof and the like
        Fail(line, "a number");
      }
    };
    if (isDone()) {
      _waited = 0;
      return true;
    }
    _waited += _step;
    // Only more than MaxWait fails; a total of exactly 20 seconds still passes.
    if (_waited > MaxWait) Fail(line, fmt::format("this to happen within {} seconds. Now: {}", MaxWait, WhatIsThere()));
    return false;
  } else {
    Fail(line, "an action such as tap, key or wait");
  }
  return true;
}

bool InputScript::RunMove(const Line& line) {
  const auto to = Numbers(line, 2);
  const float seconds = to.size() > 2 ? to[2] : 0;
  // Zero marks a new move. Without the reset on arrival the next move would begin at the old
  // start.
  if (_moving == 0) _start = _finger;
  _moving += _step;
  // From (10, 20) to (40, 20) in 0.3 seconds, steps of 0.1 post x = 20, 30 and 40: the step that
  // starts the move already covers a part.
  const float progress = seconds > 0 ? _moving / seconds : 1;
  PostTouch(Kind::TouchMove, Lerp(_start, {to[0], to[1]}, progress));
  if (progress < 1) return false;
  _moving = 0;
  return true;
}

void InputScript::PostTouch(Kind kind, Vec2 place) {
  constexpr std::int64_t Finger = -1;  // an id that no window uses
  // Kept for `release` and as the start of the next move. As the id is fixed, a script has a
  // single finger.
  _finger = place;
  Input::Get().Post({kind, Finger, place, 1, {}});
}

std::vector<float> InputScript::Numbers(const Line& line, std::size_t least) const {
  std::istringstream words(line.arguments);
  std::vector<float> numbers;
  for (float number; words >> number;) numbers.push_back(number);
  // Reading stops at the first word that is not a number, and eof tells this from the real end, so
  // `here 7` fails. Extra numbers pass, which RunMove needs for its optional duration.
  if (numbers.size() < least || !words.eof()) Fail(line, least == 1 ? "a number" : fmt::format("{} numbers", least));
  return numbers;
}

void InputScript::Fail(const Line& line, const std::string& expected) const {
  // For example: play.txt:2: "tap 3": expected 2 numbers
  throw FormatError(
      fmt::format("{}:{}: \"{} {}\": expected {}", _name, line.number, line.action, line.arguments, expected));
}

}  // namespace engine
