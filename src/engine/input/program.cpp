/*
 * Turns a command line into a running program. ProgramOptions::Read fills the options, the Program
 * constructor sets up the clock, the script, the stage and, if pictures are needed, the screen,
 * and Run then drives them one frame at a time. Within a frame the script steps first, then the
 * caller's function decides how much time passes, and then the stage steps by that time. Without a
 * window, frames have fixed lengths and do not wait for the clock, unless the options ask for real
 * time.
 */
#include "engine/input/program.h"

#include <SDL.h>
#include <fmt/format.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <thread>
#include <utility>

#include "engine/assets/content.h"
#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/base/random.h"
#include "engine/base/saved_state.h"
#include "engine/streams/worker.h"

namespace engine {
namespace {

constexpr const char* Help = R"(
  --headless                  without a window, as fast as the machine can; best with one of these:
    --frames N                ends after N frames
    --input FILE              plays a script: taps, keys and waits, one per line (src/engine/input/input_script.h)
    --screenshot FILE         saves the last frame as a PNG picture
  --size WIDTHxHEIGHT         the size of the picture, 1280x720 by default
)";

// Accepts only whole text: "30" gives 30, while "30fps" stops at the "f" and throws. Numbers too
// big for a long come back from strtol as its limits, so the range check catches them too. Zero is
// refused, so 0 in ProgramOptions::frames still means that no count was given.
int Number(const std::string& option, const std::string& text) {
  char* end = nullptr;
  const long number = std::strtol(text.c_str(), &end, 10);
  if (text.empty() || *end || number <= 0 || number > 1'000'000'000) {
    throw ArgumentError(fmt::format("{}: expected a number above 0, not \"{}\"", option, text));
  }
  return static_cast<int>(number);
}

// Measures the real time between frames, and waits to keep to the target frame rate.
class FrameTimer {
 public:
  // The clock is read again after the sleep, so the result includes the pause and any
  // oversleeping. The first call measures from the construction of the timer.
  float Next(int rate, int refreshRate) {
    const double pause = PauseBeforeFrame(Clock::SteadySeconds() - _last, rate, refreshRate);
    if (pause > 0) std::this_thread::sleep_for(std::chrono::duration<double>(pause));
    const double now = Clock::SteadySeconds();
    return static_cast<float>(now - std::exchange(_last, now));
  }

 private:
  double _last = Clock::SteadySeconds();
};

// F11, or Alt with Enter.
bool WantsOtherSize() {
  const Input& input = Input::Get();
  const bool isAltHeld = input.IsKeyHeld(Key::LeftAlt) || input.IsKeyHeld(Key::RightAlt);
  return input.IsKeyDown(Key::F11) || (isAltHeld && input.IsKeyDown(Key::Enter));
}

}  // namespace

double PauseBeforeFrame(double sinceLast, int rate, int refreshRate) {
  if (rate <= 0) return 0;
  // May be negative when the frame is already late; the timer then skips the sleep. At a rate of
  // 50, 5 ms after the last frame, 20 - 5 = 15 ms remain.
  if (refreshRate <= 0) return 1.0 / rate - sinceLast;
  // A rate of 60 on a display of 144 gives 144 / 60 = 2 pictures for each frame. The pause is at
  // least 1 / 144 s, about 6.9 ms, and drawing waits for the second picture. If only 2 ms have
  // passed, `least` is 10.4 - 2 = 8.4 ms and wins.
  const int pictures = Max(refreshRate / rate, 1);  // of the display, for each frame
  // Some displays do not make drawing wait, although they claim to.
  const double least = 0.75 * pictures / refreshRate - sinceLast;
  return Max((pictures - 1.0) / refreshRate, least);
}

bool ProgramOptions::Read(int count, const char* const* arguments, const std::string& about, const Other& takeOther) {
  for (int i = 1; i < count; ++i) {
    const std::string option = arguments[i];
    // Moves `i` past the argument, so that the loop does not take it for an option. Each call
    // takes one more, so an option with one argument must call it only once.
    const auto value = [&]() -> std::string {
      if (i + 1 >= count) throw ArgumentError(option + " needs a value; see --help");
      return arguments[++i];
    };
    if (option == "--help" || option == "-h") {
      std::fputs((about + Help).c_str(), stdout);
      return false;
    } else if (option == "--headless") {
      isHeadless = true;
    } else if (option == "--frames") {
      frames = Number(option, value());
    } else if (option == "--screenshot") {
      screenshot = value();
    } else if (option == "--input") {
      input = value();
    } else if (option == "--size") {
      const auto text = value();
      // Splits at the first cross: "640x360" gives 640 and 360. In "640x360x2" the second part is
      // "360x2", which Number refuses.
      const auto cross = text.find('x');
      if (cross == std::string::npos) throw ArgumentError("--size: expected a size such as 1280x720");
      size = {Number(option, text.substr(0, cross)), Number(option, text.substr(cross + 1))};
    } else if (!takeOther || !takeOther(option, value)) {
      throw ArgumentError(fmt::format("there is no option {}; see --help", option));
    }
  }
  return true;
}

Program::Program(const ProgramOptions& options, const std::string& title) : _options(options) {
  // Without a window, game time and the calendar run as fast as frames are computed. The random seed is fixed: the same
  // script always gives the same game.
  if (HasOwnTime()) {
    Clock::Freeze(Clock::UtcNow());
    Random::Seed(1);
  }
  // With its own time the program does not write saved state in the background, as frames then do
  // not keep pace with real time.
  SavedState::WriteInBackground(!HasOwnTime());
  if (!_options.input.empty()) _script.emplace(std::filesystem::path(_options.input));
  _stage.emplace(Stage::Time::Real);
  Screen::SetSize(_options.size);
  // Without a window, a screen exists only if the options or the script want pictures. Run relies
  // on this: a screenshot in the options implies that `_screen` is set.
  if (!_options.isHeadless || !_options.screenshot.empty() || (_script && _script->TakesPictures())) {
    _screen.emplace(_options.isHeadless ? Screen::Kind::Offscreen : Screen::Kind::Window, _options.size, title);
  }
}

void Program::OpenPage(const std::string& address) {
  const std::string file = Content::Find(address, ".html");
  // An address that is not in the content is opened as it stands. The path is made absolute
  // because a browser does not share this program's working directory.
  const std::string page = file.empty() ? address : "file://" + std::filesystem::absolute(file).string();
  if (SDL_OpenURL(page.c_str()) != 0) Log::Error("no browser could open {}: {}", page, SDL_GetError());
}

void Program::Run(const std::function<float(float seconds)>& beforeFrame) {
  constexpr float HeadlessFrame = 1 / 60.f, SlowFrame = 1 / 20.f;
  constexpr int UnseenRate = 10;  // while the window is minimised, to save power
  FrameTimer timer;
  // Counts from 1, so that `--frames 3` ends with frame 3, and the default of 0 never matches.
  for (int frame = 1; !Stage::IsQuitRequested(); ++frame) {
    const int rate = IsSeen() ? Clock::TargetFrameRate() : UnseenRate;
    const float seconds = !HasOwnTime()     ? timer.Next(rate, _screen ? _screen->RefreshRate() : 0)
                          : Clock::IsSlow() ? SlowFrame
                                            : HeadlessFrame;
    if (_script) _script->Step(seconds);
    // The end of a script ends the run only without a window and without a frame count; in a
    // window the player can go on.
    const bool isScriptOver = _script && _script->IsOver() && _options.frames == 0 && _options.isHeadless;
    const bool isLast = frame == _options.frames || isScriptOver;
    // Has to be requested before the stage steps, as this is the last frame that it will compute.
    if (isLast && !_options.screenshot.empty()) _screen->SaveNextFrame(_options.screenshot);
    const float passing = beforeFrame ? beforeFrame(seconds) : seconds;
    // Without a window, a frame counts as looked at only while a picture is awaited.
    const bool isLookedAt = !_options.isHeadless || (_screen && _screen->IsFrameAwaited());
    _stage->Step(passing, isLookedAt);
    if (_screen) _screen->CheckPictures();
    if (HasOwnTime()) WorkerJob::WaitAsAtExit();  // otherwise many frames would pass while a file is read
    if (_screen && WantsOtherSize()) _screen->ToggleFullScreen();
    // Leaves only here, after the whole frame, so that its pictures and background work are dealt
    // with first.
    if (isLast) break;
  }
}

}  // namespace engine
