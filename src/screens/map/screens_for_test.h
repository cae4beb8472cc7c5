// The screens of the map with the game's own services and prefabs, and a data folder of their own.
#pragma once

#include <gmock/gmock.h>

#include "app/requests.h"
#include "app/saved/recharge_definition.h"
#include "engine/assets/assets.h"
#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/context/inject.h"
#include "engine/ui/controls.h"
#include "screens/map/board_object_signals.h"
#include "services/game_run_for_test.h"
#include "ui/framework/view.h"

namespace ui {

struct TestBoost final : app::RechargeDefinition {
  TestBoost(std::uint8_t kind, app::RechargeLevel level) {
    Kind = kind;
    Levels = {std::move(level)};
  }
};

struct ScreensTest : testing::Test {
  using AmountKind = foundation::AmountKind;

  ScreensTest() {
    run.container.Bind<app::MessageService>();
    run.container.Bind<app::ProgressService>();
    run.container.Bind<board::BoardChangeLog>();
    run.container.Bind<BoardObjectSignals>();
    run.Get<app::MessageService>().Show.Subscribe(run.player,
                                                  [this](const std::string& text) { said.push_back(text); });
  }
  ~ScreensTest() override { engine::Clock::Unfreeze(); }

  // A window, or any other prefab.
  template <class T>
  T& Make(const char* prefab) {
    made = engine::MakeFromPrefab<T>(run.container, *engine::Assets::Find<engine::GameObject>(prefab)).GetObject();
    run.stage.Steps(2);
    return made->Get<T>();
  }
  // Finds a part of the object made last, by its name in the prefab.
  engine::GameObject& Part(const std::string& name) {
    engine::GameObject* found = nullptr;
    made->ForTree([&](engine::GameObject& object) {
      if (object.Name() == name && (!found || !found->IsActive())) found = &object;
    });
    if (!found) throw engine::KeyMissingError("no part \"" + name + "\"");
    return *found;
  }
  void Press(const std::string& button) { Part(button).Get<engine::Button>().Click(); }
  bool CanPress(const std::string& button) { return Part(button).Get<engine::Button>().IsInteractable(); }
  std::string Text(const std::string& part) { return Part(part).FindInChildren<engine::Label>(true)->Text(); }
  bool IsOpen() { return made->Get<UiViewBase>().State().State.Value() == WindowState::Opened; }
  // Also advances the wall clock.
  void Wait(float seconds) { run.stage.Steps(engine::CeilToInt(seconds * 10), 0.1f); }

  const bool isFrozen = (engine::Clock::Freeze(), true);  // before anything asks for the time
  engine::TemporaryFolder folder;
  // A keg with three charges, one in ten minutes, and a rocket whose cost has two parts.
  TestBoost keg{0, {.MaxCharges = 3, .Period = 600}};
  TestBoost rocket{3, {.MaxCharges = 2, .Costs = {{AmountKind::Coins, 30}, {AmountKind::Coins, 30}}}};
  app::RechargeCatalog boosts{{keg, rocket}};
  engine::LogCapture log;
  services::GameRun run;
  engine::Ref<engine::GameObject> made;
  std::vector<std::string> said;
};

}  // namespace ui
