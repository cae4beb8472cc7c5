#include <chrono>
#include <cstdio>
#include <optional>
#include <thread>
#include <utility>

#include "app/debug_switches.h"
#include "engine/audio/audio_output.h"
#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/random.h"
#include "engine/device/device.h"
#include "engine/device/outside.h"
#include "engine/graphics/screen.h"
#include "engine/input/input_script.h"
#include "engine/objects/stage.h"
#include "game/game.h"
#include "game/options.h"

using namespace engine;

namespace {

// Real time, held back to the frame rate that the game asks for.
class FrameTimer {
 public:
  float Next() {
    if (const int rate = Clock::TargetFrameRate(); rate > 0) {
      const double left = _last + 1.0 / rate - Clock::SteadySeconds();
      if (left > 0) std::this_thread::sleep_for(std::chrono::duration<double>(left));
    }
    const double now = Clock::SteadySeconds();
    return static_cast<float>(now - std::exchange(_last, now));
  }

 private:
  double _last = Clock::SteadySeconds();
};

void Play(const game::Options& options) {
  constexpr float HeadlessFrame = 1 / 60.f;
  // Without a window game time runs as fast as frames are made, and the calendar with it.
  // The dice fall alike, too: the same script gives the same play.
  if (options.isHeadless) {
    Clock::Freeze(Clock::UtcNow());
    Random::Seed(1);
  }
  std::optional<InputScript> script;
  if (!options.input.empty()) script.emplace(std::filesystem::path(options.input));

  Stage stage(Stage::Time::Real);
  Screen::SetSize(options.size);
  std::optional<Screen> screen;
  const bool isSeen = !options.isHeadless || !options.screenshot.empty() || script;
  if (isSeen) {
    screen.emplace(options.isHeadless ? Screen::Kind::Offscreen : Screen::Kind::Window, options.size, "Cellarlight");
  }
  if (!options.isHeadless) AudioOutput::Open();

  auto& outside = Outside::Get();
  outside.isUnattended = options.isHeadless && !script;  // nobody is there to watch an advertisement
  app::DebugSwitches::HasGifts().Set(options.hasGifts);
  app::DebugSwitches::HasDiagnostics().Set(options.hasDiagnostics);
  game::Start(options.scene);
  FrameTimer timer;
  for (int frame = 1; !Stage::IsQuitRequested(); ++frame) {
    const float seconds = options.isHeadless ? HeadlessFrame : timer.Next();
    if (script) script->Step(seconds);
    const bool isLast =
        frame == options.frames || (script && script->IsOver() && options.frames == 0 && options.isHeadless);
    if (isLast && !options.screenshot.empty()) screen->SaveNextFrame(options.screenshot);
    if (screen) Device::Get().isPaused.Set(!screen->IsSeen());
    const bool isLookedAt = !options.isHeadless || (screen && screen->IsFrameAwaited());
    stage.Step(outside.questions.HoldGame() ? 0 : seconds, isLookedAt);
    if (isLast) break;
  }
}

}  // namespace

int main(int count, char** arguments) {
  try {
    if (const auto options = game::Options::Read(count, arguments)) Play(*options);
    return 0;
  } catch (const NotSupportedError& e) {
    std::fprintf(stderr, "%s\nWithout a display: ./play --headless --frames 300 --screenshot picture.png\n", e.what());
  } catch (const std::exception& e) {
    std::fprintf(stderr, "%s\n", e.what());
  }
  return 1;
}
