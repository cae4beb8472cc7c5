#include <dlfcn.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>

#include "app/debug_switches.h"
#include "app/texts/localization.h"
#include "engine/assets/content.h"
#include "engine/audio/audio_output.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/saved_state.h"
#include "engine/device/device.h"
#include "engine/device/outside.h"
#include "engine/device/udp.h"
#include "engine/graphics/font.h"
#include "engine/streams/worker.h"
#include "game/game.h"
#include "game/options.h"

using namespace engine;

namespace {

volatile std::sig_atomic_t endSignal = 0;  // 0: none yet

// The program cannot continue without its display, and nothing can be shut down in order in the middle of a frame. But
// everything that needs saving is saved.
int EndWithoutDisplay(void*, void*) {
  std::fputs("The display or the window is gone.\n", stderr);
  SavedState::Save();
  WorkerJob::WaitAsAtExit();
  std::_Exit(1);
}

// By default, the X library ends the program before anything can be saved, both when the connection is lost and when
// something else has destroyed the window.
void WatchDisplay() {
  using Handler = int (*)(void* display, void* error);
  for (const char* const name : {"XSetIOErrorHandler", "XSetErrorHandler"}) {
    const auto setHandler = reinterpret_cast<Handler (*)(Handler)>(dlsym(RTLD_DEFAULT, name));
    if (setHandler) setHandler(&EndWithoutDisplay);
  }
}

// Ending the program from outside loses no more than quitting it. If it hangs, it ends after ten seconds. A second
// signal ends it at once, but not a second SIGHUP: a terminal that is closed sends two.
void EndWhenAsked() {
  for (const int signal : {SIGINT, SIGTERM, SIGHUP}) {
    std::signal(signal, [](int asked) {
      if (!endSignal) alarm(10);
      endSignal = asked;
      if (asked != SIGHUP) std::signal(asked, SIG_DFL);
    });
  }
}

void CheckFolders() {
  if (Content::Find("scenes/start", ".json").empty()) {
    throw IoError("The game's content is missing: there is no folder \"content\" beside the program or above it.");
  }
  Font::Default();  // throws if there is no font: the game would be unplayable
  if (!Files::LockDataFolder()) {
    throw InvalidOperationError("Cellarlight is already running, and uses the saved games in " + Files::DataFolder());
  }
}

void Play(const game::Options& options) {
  EndWhenAsked();
  CheckFolders();
  Program program(options, "Cellarlight");
  if (!options.isHeadless) {
    WatchDisplay();
    AudioOutput::Open();
  }

  auto& outside = Outside::Get();
  outside.isUnattended = options.isHeadless && options.input.empty();  // no player or script answers questions
  if (options.isHeadless) {
    Device::Get().language = "en";  // so that scripts find the same texts on every machine
  } else {
    outside.addresses.browser = &Program::OpenPage;
    outside.pinger.network = &PingTimeServer;
  }
  app::DebugSwitches::HasGifts().Set(options.hasGifts);
  app::DebugSwitches::HasDiagnostics().Set(options.hasDiagnostics);
  app::DebugSwitches::HidesPlayControls().Set(options.isBare);
  if (options.language != app::Language::None) app::Localization::SetLanguage(options.language);
  if (options.level.empty()) {
    game::Start(options.scene);
  } else {
    game::StartLevel(options.level);
  }
  program.Run([&](float seconds) {
    if (endSignal) {
      alarm(0);  // it does not hang
      Stage::RequestQuit();
    }
    const bool isHeld = outside.questions.HoldGame();  // an advertisement brings its own sound
    Device::Get().isPaused.Set(!program.IsSeen());
    AudioOutput::SetMuted(isHeld || !program.IsSeen());
    return isHeld || !program.IsSeen() ? 0 : seconds;
  });
}

}  // namespace

int main(int count, char** arguments) {
  try {
    if (const auto options = game::Options::Read(count, arguments)) Play(*options);
    return endSignal ? 128 + endSignal : 0;  // as in shells: a script that was cut short has not succeeded
  } catch (const NotSupportedError& e) {
    std::fprintf(stderr, "%s\nWithout a display: ./play --headless --frames 300 --screenshot picture.png\n", e.what());
  } catch (const std::exception& e) {
    std::fprintf(stderr, "%s\n", e.what());
  }
  return 1;
}
