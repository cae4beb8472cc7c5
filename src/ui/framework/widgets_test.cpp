/*
 * Tests small interface parts by building tiny scenes from JSON, sending input or advancing time,
 * and checking what the player would see. WidgetsTest adds a lookup by name to the shared fixture
 * for windows, while the tests of CallbackList need no scene and use plain TEST. Tests that change
 * static state, such as the time scale or the time source, set it back before they end.
 */
#include <fmt/format.h>

#include "app/content/content_loader.h"
#include "app/saved/progress_data_store.h"
#include "app/saved/save_settings.h"
#include "engine/assets/component_type.h"
#include "engine/device/device.h"
#include "engine/streams/loop.h"
#include "foundation/amounts/amount_defaults.h"
#include "foundation/ticks/time_shortcut.h"
#include "ui/framework/amount_widgets.h"
#include "ui/framework/callback_list.h"
#include "ui/framework/keyed_handlers.h"
#include "ui/framework/message_feed.h"
#include "ui/framework/safe_area_fitter.h"
#include "ui/framework/tab_group.h"
#include "ui/framework/two_state_toggle_view.h"
#include "ui/framework/windows_for_test.h"

namespace ui {
namespace {

using namespace engine;
using foundation::AmountKind;
using testing::ElementsAre;
using testing::IsEmpty;

class WidgetsTest : public WindowsTest {
 protected:
  // Also finds inactive objects, which many checks here rely on. The name must exist, because a
  // missing one leaves `found` null; if several objects share it, the last one visited is
  // returned.
  GameObject& Part(const std::string& name) {
    GameObject* found = nullptr;
    scene->ForTree([&](GameObject& object) {
      if (object.Name() == name) found = &object;
    });
    return *found;
  }
};

// The checks follow one timeline. At 0.22 s only the first message is visible and at 0.42 s the
// second has joined it, so messages sent together must still appear one after another.
TEST_F(WidgetsTest, MessagesAppearInOrderAndReturnToTheirPool) {
  preloaded.Views = {"MessageFeedView"};
  BuildScene();
  stage.Steps(3);
  const auto shown = [&] {
    std::vector<std::string> texts;
    for (auto* message : scene->FindAllInChildren<FloatingMessageLabel>())
      texts.push_back(message->GetObject().FindInChildren<Label>()->Text());
    return texts;
  };
  for (const char* text : {"one", "two", "three"}) Get<app::MessageService>().Show.Execute(text);
  EXPECT_THAT(shown(), IsEmpty());
  Wait(0.22f);
  EXPECT_THAT(shown(), ElementsAre("one"));
  Wait(0.2f);
  EXPECT_THAT(shown(), ElementsAre("one", "two"));
  Wait(2);
  // Now 2.42 s after sending: the oldest message has risen and is fading. Another 1.5 s later all
  // three must be gone.
  const auto* first = scene->FindInChildren<FloatingMessageLabel>();
  EXPECT_GT(first->Get<RectTransform>().Position().y, 300);
  EXPECT_LT(first->Get<CanvasGroup>().Alpha(), 0.5f);
  Wait(1.5f);
  EXPECT_THAT(shown(), IsEmpty());

  Get<app::MessageService>().Show.Execute("four");
  Wait(0.25f);
  auto* again = scene->FindInChildren<FloatingMessageLabel>();
  // The earlier messages faded out, so a label taken from the pool must get its full opacity back.
  EXPECT_EQ(again->Get<CanvasGroup>().Alpha(), 1);
  again->GetObject().SetActive(false);
  EXPECT_EQ(again->State(), app::PooledObjectState::Idle) << "not lost when it is disabled in flight";

  Get<app::MessageService>().Show.Execute("five");  // still in flight when the scene ends
  Wait(0.25f);
}

TEST_F(WidgetsTest, TheSafeAreaLimitsAnchors) {
  struct Case {
    const char* axes;
    Rect expected;
  };
  // Left, bottom, width and height as fractions of the screen. The bar's upper anchor (1, 0.5)
  // becomes 0.1 + 1 * 0.8 = 0.9 across and 0.5 * 0.9 = 0.45 up; with one axis, the other keeps its
  // own value.
  const Rect notch{0.1f, 0, 0.8f, 0.9f};
  for (const auto& [axes, expected] : {Case{"both", {0.1f, 0, 0.8f, 0.45f}}, Case{"vertical", {0, 0, 1, 0.45f}},
                                       Case{"horizontal", {0.1f, 0, 0.8f, 0.5f}}}) {
    BuildScene(std::string(R"({"name": "bar", "RectTransform": {"anchorMin": [0, 0], "anchorMax": [1, 0.5]},
                               "SafeAreaFitter": {"axes": ")") +
               axes + R"("}})");
    const auto& bar = Part("bar").Get<RectTransform>();
    // Rotating the device repeatedly shrinks nothing further.
    for (const Rect& safe : {notch, Rect{0, 0, 1, 1}, notch}) Device::Get().safeArea.Set(safe);
    // If the fitter started from its own last result instead of the original anchors, repeated
    // notches would shrink the bar: 0.45 * 0.9 = 0.405 instead of 0.45.
    EXPECT_EQ(bar.AnchorMin(), expected.Low()) << axes;
    EXPECT_EQ(bar.AnchorMax(), expected.High()) << axes;

    Part("bar").Get<SafeAreaFitter>().SetEnabled(false);
    Device::Get().safeArea.Set({0, 0, 1, 1});
    EXPECT_EQ(bar.AnchorMax(), expected.High()) << "it is disabled";
    Part("bar").Get<SafeAreaFitter>().SetEnabled(true);
    // Enabling it must apply the area that was set while it was disabled. That area is the full
    // screen, so the original anchor returns.
    EXPECT_EQ(bar.AnchorMax(), Vec2(1, 0.5f));
  }
}

TEST_F(WidgetsTest, TabsSetANumber) {
  std::string tabs;
  for (const char* index : {"0", "1", "2"}) {
    // The index with "e2" appended gives x positions of 0, 100 and 200. With a width of 90 the
    // buttons do not overlap, so a tap hits just one.
    tabs += fmt::format(R"({}{{"name": "tab{}", "RectTransform": {{"position": [{}e2, 0], "size": [90, 50]}},
                            "Image": {{}}, "Button": {{}},
                            "TabButtonView": {{"index": {}, "mark": "#mark{}", "button": "#tab{}"}},
                            "children": [{{"name": "mark{}"}}]}})",
                        tabs.empty() ? "" : ",", index, index, index, index, index, index);
  }
  BuildScene(R"({"name": "tabs", "RectTransform": {}, "TabGroupView": {}, "children": [)" + tabs + "]}");
  Property<int> mode{1}, selected{1};
  Find<TabGroupView>().Bind(mode, selected);
  const auto marks = [&] {
    return std::tuple(Part("mark0").IsActive(), Part("mark1").IsActive(), Part("mark2").IsActive());
  };
  EXPECT_EQ(marks(), std::tuple(false, true, false));
  stage.Step();
  Tap(Part("tab2").Get<RectTransform>());
  EXPECT_EQ(selected.Value(), 2);
  EXPECT_EQ(marks(), std::tuple(false, false, true));
  mode.Set(2);
  // Changing the mode from 1 to 2 clears all marks, even that of the tab just chosen.
  EXPECT_EQ(marks(), std::tuple(false, false, false));
}

// A key press counts only if the button was there and uncovered when the frame began. The later
// steps change the scene from Loop::Updated, in the same frame as the press, to check that.
TEST_F(WidgetsTest, TheEscapeKeyPressesAnUncoveredButton) {
  BuildScene(R"({"name": "leave", "RectTransform": {"size": [90, 50]}, "Image": {}, "Button": {}, "EscapeKey": {}},
                {"name": "window", "active": false, "RectTransform": {"size": [500, 500]}, "Image": {}})");
  int count = 0;
  Part("leave").Get<Button>().Clicked().Subscribe(*scene->Find<Canvas>(), [&] { ++count; });
  stage.Step();
  Press(Key::Escape);
  EXPECT_EQ(count, 1);

  Part("leave").SetActive(false);
  // Lasts as long as the canvas, so the button also stays active for the steps below.
  Loop::Updated().Subscribe(*scene->Find<Canvas>(), [&] { Part("leave").SetActive(true); });
  Press(Key::Escape);
  EXPECT_EQ(count, 1) << "the button has only just appeared";

  // The window comes after the button in the scene and is larger, 500 by 500 against 90 by 50, so
  // it covers the button.
  Part("window").SetActive(true);
  Press(Key::Escape);
  EXPECT_EQ(count, 1);

  Loop::Updated().Subscribe(*scene->Find<Canvas>(), [&] { Part("window").SetActive(false); });
  Press(Key::Escape);
  EXPECT_EQ(count, 1) << "the window has closed within one long frame";
}

// While a text field is selected, Space belongs to the text and must not press the button, but
// Enter still does: the count stays at 2 and then rises to 3.
TEST_F(WidgetsTest, EnterAndSpacePressTheMainButtonUnlessThePlayerTypes) {
  BuildScene(R"({"name": "play", "RectTransform": {"size": [90, 50]}, "Image": {}, "Button": {}, "EnterKey": {}},
                {"name": "text", "InputField": {}})");
  int count = 0;
  Part("play").Get<Button>().Clicked().Subscribe(*scene->Find<Canvas>(), [&] { ++count; });
  stage.Step();
  Press(Key::Enter);
  Press(Key::Space);
  EXPECT_EQ(count, 2);
  EventSystem::Get().Select(Part("text"));
  Press(Key::Space);
  EXPECT_EQ(count, 2);
  Press(Key::Enter);
  EXPECT_EQ(count, 3);
}

// Each callback appends its letter, so the string records the order. Passing true to Add calls "a"
// at once; Invoke then adds "cba", which makes "acba". Once the lamp is destroyed, "b" drops out
// and Invoke adds only "ca".
TEST(CallbackListTest, CallsTheNewestFirstAndSkipsDestroyedOwners) {
  Stage stage;
  CallbackList list;
  std::string calls;
  auto& object = GameObject::Create("lamp");
  list.Add([&] { calls += "a"; }, true);
  list.AddOwned(object, [&] { calls += "b"; });
  list.Add([&] { calls += "c"; });
  list.Invoke();
  EXPECT_EQ(calls, "acba");
  object.Destroy();
  stage.Step();
  list.Invoke();
  EXPECT_EQ(calls, "acbaca");
  auto& other = GameObject::Create("lamp");
  list.AddOwned(other, [&] {
    calls += "d";
    // Removes the running callback itself. The first Invoke gives "dca" and the second only "ca",
    // so the rest of the round must survive the removal.
    list.RemoveOwner(other);
  });
  list.Invoke();
  list.Invoke();
  EXPECT_EQ(calls, "acbacadcaca");
}

// The third callback removes one that has already run and one still to come. The first round gives
// "dcb", without "a", and the second "cb".
TEST(CallbackListTest, CallbacksCanRemoveAnyOther) {
  CallbackList list;
  std::string calls;
  const int oldest = list.Add([&] { calls += "a"; });
  list.Add([&] { calls += "b"; });
  // Captured by reference, because the number of the last callback is known only after the one
  // that removes it has been added.
  int newest = 0;
  list.Add([&] {
    calls += "c";
    list.Remove(oldest);
    list.Remove(newest);
  });
  newest = list.Add([&] { calls += "d"; });
  list.Invoke();
  list.Invoke();
  EXPECT_EQ(calls, "dcbcb");
}

TEST_F(WidgetsTest, AnEnabledObjectPopsUpEvenInAPause) {
  BuildScene(R"({"name": "star", "TwoStateToggleView": {"on": "#on", "off": "#off"},
                 "children": [{"name": "on"}, {"name": "off"}]})");
  auto& star = Find<TwoStateToggleView>();
  const auto scale = [&] { return Part("on").GetTransform().LocalScale().x; };
  Clock::SetTimeScale(0);
  star.SetState(true);
  EXPECT_FALSE(Part("off").IsActive());
  EXPECT_EQ(scale(), 0);
  Wait(0.6f);
  // The pop takes 0.5 s of real time. The breathing after it follows game time, which stands still
  // here, so the scale is exactly 1.
  EXPECT_EQ(scale(), 1);
  Clock::SetTimeScale(1);
  Wait(1);
  // With time running again, one second takes the breathing to its peak of about 1.05.
  EXPECT_GT(scale(), 1.04f);
  star.SetState(true);
  // Showing it again must stop the breathing and start the pop from zero.
  EXPECT_EQ(scale(), 0);
  star.SetState(false);
  EXPECT_TRUE(Part("off").IsActive());
  EXPECT_FALSE(Part("on").IsActive());
}

TEST_F(WidgetsTest, ShowAmountsAndTheTimeToTheNextEnergy) {
  DateTime now = DateTime::FromUnixSeconds(1e9);
  foundation::TimeShortcut::SetSource([&now] { return now; });
  auto& wallet = Get<app::Wallet>();
  wallet.Ensure(*foundation::AmountDefaults::Instance());
  wallet.SetAmount({AmountKind::Coins, 12});
  wallet.SetAmount({AmountKind::Energy, 3});
  // Worked out from the wallet, so the test does not depend on how long one energy takes. Setting
  // the last one to now - period + 10 s puts the next at now + 10 s, hence "0:10".
  const TimeSpan period = wallet.NextEnergy().Value() - wallet.LastEnergy.Value();
  wallet.LastEnergy.Set(now - period + TimeSpan::FromSeconds(10));
  BuildScene(R"({"name": "coins", "Label": {}, "AmountCounterText": {"kind": "coins", "label": "#coins"}},
                {"name": "energy", "Label": {},
                 "AmountCounterText": {"kind": "energy", "showMaximum": true, "label": "#energy"}},
                {"name": "countdown", "RechargeCountdown": {"label": "#time"},
                 "children": [{"name": "time", "Label": {}}]})");
  const auto text = [&](const char* name) { return Part(name).Get<Label>().Text(); };
  const int limit = wallet.Get(AmountKind::Energy).Value().Capacity;
  EXPECT_EQ(text("coins"), "12");
  EXPECT_EQ(text("energy"), "3/" + std::to_string(limit));
  EXPECT_EQ(text("time"), "0:10");
  now = now + TimeSpan::FromSeconds(1);
  Wait(1.1f);
  EXPECT_EQ(text("time"), "0:09");
  // Far past the due time, the countdown must stop at zero instead of going negative. It stays
  // visible because the energy is still below its limit.
  now = now + TimeSpan::FromDays(1);
  Wait(1.1f);
  EXPECT_EQ(text("time"), "0:00");
  EXPECT_TRUE(Part("time").IsActive());
  wallet.SetAmount({AmountKind::Energy, limit});
  EXPECT_FALSE(Part("time").IsActive());
  // The source refers to the local `now`, so it must not outlive this test.
  foundation::TimeShortcut::SetSource(nullptr);
}

// The earliest request is current, unless a later one is added with true and goes ahead of it. So
// `exit` wins over the plain `key`, then gives way to it.
TEST_F(WidgetsTest, ThePointerShowsTheFirstRequest) {
  KeyedHandlerHost host;
  Owner first, second;
  Transform *exit = &GameObject::Create("exit").GetTransform(), *key = &GameObject::Create("key").GetTransform();
  KeyedHandlerHandle one(first, host.Markers), other(second, host.Markers);
  const auto current = [&] { return host.Markers.Current().Value().Get(); };
  EXPECT_EQ(current(), nullptr);
  one.Add(exit);
  other.Add(key);
  EXPECT_EQ(current(), exit);
  other.Add(key, true);
  EXPECT_EQ(current(), key);
  second.End();  // with both of its places
  EXPECT_EQ(current(), exit);
  EXPECT_FALSE(other.Contains(key));
  one.Remove();
  // Null here also shows that ending `second` left neither of its two places behind, since either
  // would now be current.
  EXPECT_EQ(current(), nullptr);
}

}  // namespace
}  // namespace ui
