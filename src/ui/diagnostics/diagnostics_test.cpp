/*
 * Drives the diagnostics panel, built from its prefab, through its switch, its frame count, its
 * clock and its noted time. The clock is frozen and the device offline, so time moves as the tests
 * step it with Wait, stage.Steps or Clock::Advance. Part finds the label or button to check by the
 * name of its object. The switch and the clock are reached through static calls and not owned by
 * the fixture, so the destructor resets both.
 */
#include <gmock/gmock.h>

#include "app/debug_switches.h"
#include "app/time/network_clock.h"
#include "engine/assets/assets.h"
#include "engine/base/preferences.h"
#include "engine/device/device.h"
#include "ui/diagnostics/frame_rate_graph.h"
#include "ui/diagnostics/network_clock_panel.h"
#include "ui/diagnostics/toggled_view.h"
#include "ui/framework/windows_for_test.h"

namespace ui {
namespace {

using namespace engine;
using app::DebugSwitches;
using testing::EndsWith;
using testing::HasSubstr;

class DiagnosticsTest : public WindowsTest {
 protected:
  DiagnosticsTest() {
    Clock::Freeze();
    Device::Get().isOnline.Set(false);  // avoids waiting for a time server
    app::NetworkClock::Instance();
    auto& container = Contexts::Get().Program();
    panel = &MakeFromPrefab<ToggledView>(container, *Assets::Find<GameObject>("windows/diagnostics"));
  }
  ~DiagnosticsTest() override {
    DebugSwitches::HasDiagnostics().Set(false);
    Clock::Unfreeze();
  }

  // The name must exist in the prefab with a T on it, as the result is dereferenced without a
  // check. Of several objects with the same name, the last one visited counts.
  template <class T>
  T& Part(std::string_view name) {
    T* found = nullptr;
    panel->GetObject().ForTree([&](GameObject& object) {
      if (object.Name() == name) found = object.Find<T>();
    });
    return *found;
  }

  Ref<ToggledView> panel;
};

TEST_F(DiagnosticsTest, ASwitchOpensAndClosesThePanel) {
  Wait(0.1f);
  EXPECT_FALSE(panel->GetCanvas().IsEnabled());
  DebugSwitches::HasDiagnostics().Set(true);
  Wait(1);
  EXPECT_EQ(panel->State().State.Value(), WindowState::Opened);
  EXPECT_TRUE(panel->GetCanvas().IsEnabled());
  DebugSwitches::HasDiagnostics().Set(false);
  Wait(1);
  EXPECT_FALSE(panel->GetCanvas().IsEnabled());
}

TEST_F(DiagnosticsTest, CountsFramesPerSecondOfRealTime) {
  Clock::SetTimeScale(0);
  // 60 steps of 1/60 s fill one second, so the last of them reports and the count starts anew. The
  // 20 longer steps then fill the next second.
  stage.Steps(60, 1 / 60.f);
  EXPECT_EQ(Part<Label>("frames").Text(), "60 frames a second");
  stage.Steps(20, 1 / 20.f);
  EXPECT_EQ(Part<Label>("frames").Text(), "20 frames a second");
}

TEST_F(DiagnosticsTest, TheClockRunsWhileTheGameIsPaused) {
  Clock::SetTimeScale(0);
  Wait(65);
  const auto labels = Part<RectTransform>("game time").GetObject().FindAllInChildren<Label>();
  // The last digit is left open because the panel refreshes its texts only every half second.
  EXPECT_THAT(labels.back()->Text(), HasSubstr("12:01:0"));
}

TEST_F(DiagnosticsTest, ANotedTimeCanBeReadLater) {
  Wait(0.1f);
  auto &note = Part<Button>("note time"), &read = Part<Button>("read time");
  EXPECT_TRUE(note.IsInteractable());
  EXPECT_FALSE(read.IsInteractable()) << "nothing is noted";
  note.Click();
  Clock::Advance(TimeSpan::FromSeconds(90));
  read.Click();
  EXPECT_THAT(Part<Label>("noted").Text(), EndsWith(": 90 s ago"));

  // The panel isn't told of this, so the read button is still enabled and the click reaches the
  // branch for an empty note.
  Preferences::Delete(NetworkClockPanel::NotedKey);
  read.Click();
  EXPECT_FALSE(read.IsInteractable());
}

}  // namespace
}  // namespace ui
