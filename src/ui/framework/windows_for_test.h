// A scene with windows as in the game: on a canvas with their manager, with their dependencies injected.
#pragma once

#include <gmock/gmock.h>
#include <nlohmann/json.hpp>

#include "app/requests.h"
#include "app/saved/wallet.h"
#include "engine/assets/object_file.h"
#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/context/contexts.h"
#include "engine/context/inject.h"
#include "engine/graphics/screen.h"
#include "engine/input/input.h"
#include "engine/objects/stage.h"
#include "ui/framework/window_manager.h"

namespace ui {

// Fixture whose constructor binds the program's services, with sounds and preloaded windows taken
// from its own members. A test may change `preloaded` first, then calls BuildScene once its texts
// are ready, and from then on uses Get, Find and the input helpers, which need the scene.
class WindowsTest : public testing::Test {
 protected:
  struct Sounds final : app::IAudioOutput {
    void PlayClip(app::WindowSound kind, engine::Ref<engine::AudioClip>) override { played.push_back(kind); }
    std::vector<app::WindowSound> played;
  };

  WindowsTest() {
    engine::Screen::SetSize({1280, 720});
    engine::Contexts::Get().StartProgram([this](engine::Container& container) {
      container.Bind<app::IAudioOutput>().From(sounds);
      container.Bind<app::DialogService>();
      container.Bind<app::MessageService>();
      container.Bind<app::Wallet>();
      container.Bind<WindowModel>();
      container.Bind<PreloadedWindows>().From(preloaded);
    });
  }
  // The time scale is global, so a test that paused the game would otherwise pause the next one.
  ~WindowsTest() override { engine::Clock::SetTimeScale(1); }

  // `windows` are objects as in a scene's file.
  void BuildScene(const std::string& windows = {}) {
    // Keeps components from waking until they are injected at the end of this function; Awake may
    // need what Construct received.
    const engine::HoldWaking hold;
    const std::string text = R"({"name": "windows", "Canvas": {}, "WindowManager": {}, "children": [)" + windows + "]}";
    scene = engine::ReadObject(engine::ParseJson(text), "scene");
    engine::Inject(*scene, engine::Contexts::Get().OfScene());
  }
  template <class T>
  T& Get() {
    return engine::Contexts::Get().OfScene().Get<T>();
  }
  template <class T>
  T& Find() {
    return *scene->FindInChildren<T>(true);
  }

  void Press(engine::Key key) {
    // Down and up each get a step of their own, so the key is released again before the next
    // press.
    for (const auto kind : {engine::InputEvent::Kind::KeyDown, engine::InputEvent::Kind::KeyUp}) {
      engine::Input::Get().Post({kind, static_cast<std::int64_t>(key), {}, 1, {}});
      stage.Step();
    }
  }
  void Tap(const engine::RectTransform& rect) {
    const engine::Vec2 place = RectToScreen(rect, rect.Area().Centre());
    for (const auto kind : {engine::InputEvent::Kind::TouchDown, engine::InputEvent::Kind::TouchUp}) {
      engine::Input::Get().Post({kind, 1, place, 1, {}});
      stage.Step();
    }
  }
  // Steps of 0.02 s, rounded up so that at least the given time passes: 0.3 s takes 15 steps, 0.05
  // s takes 3.
  void Wait(float seconds) { stage.Steps(engine::CeilToInt(seconds * 50), 0.02f); }

  // The container refers to these two; declared before the stage and the scene, they are destroyed
  // after them.
  Sounds sounds;
  PreloadedWindows preloaded;
  engine::TemporaryFolder folder;
  engine::Stage stage;
  engine::Ref<engine::GameObject> scene;
};

}  // namespace ui
