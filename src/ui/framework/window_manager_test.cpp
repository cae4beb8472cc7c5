/*
 * Opens and closes windows through the commands of their states and checks what follows: sorting
 * orders, the back key, answers to requests, sounds, the backdrop and the animations. A test
 * writes its windows as scene text with Window(), has BuildScene read and inject them, and then
 * takes each window's state from StateOf. Time moves by steps of the stage, so durations are
 * checked without real waiting. Whatever a window reads while it is constructed has to be set
 * before BuildScene.
 */
#include "ui/framework/window_manager.h"

#include "engine/assets/assets.h"
#include "engine/assets/component_type.h"
#include "engine/base/log.h"
#include "engine/streams/waits.h"
#include "ui/framework/windows_for_test.h"

namespace ui {
namespace {

using namespace engine;
using app::WindowSound;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Empty on purpose: the tests need only distinct class names, since a window is found and
// requested by the name of its class.
struct MapWindow final : UiViewBase {};
struct BagWindow final : UiViewBase {};
struct ShopWindow final : UiViewBase {};
REGISTER_COMPONENT(MapWindow);
REGISTER_COMPONENT(BagWindow);
REGISTER_COMPONENT(ShopWindow);

// Follows a value that may change before the window has started.
struct MenuWindow final : UiViewBase {
  static inline bool isWanted = false;
  void Construct(WindowModel&) {
    // Runs during injection, while BuildScene still holds waking, so the transition has not
    // subscribed to the command yet. The wish has to be kept until the transition catches up.
    if (isWanted) State().OpenCommand.Execute();
  }
};
REGISTER_COMPONENT(MenuWindow);

// The object is named after its class, so that "#MapWindow" in a transition can refer to it.
// `fields` continues the view's own object and must start with a comma; `transition` is a whole
// "key": value pair that replaces the instant one.
std::string Window(const std::string& type, const std::string& fields = {}, const std::string& transition = {}) {
  return R"({"name": ")" + type + R"(", "RectTransform": {}, "Canvas": {}, "CanvasGroup": {}, ")" + type +
         R"(": {"layer": "windows")" + fields + "}, " +
         (transition.empty() ? R"("InstantTransition": {})" : transition) + "}";
}
// Fits MapWindow only, because it names its target; another window needs its own text, as
// BagWindow has below.
const std::string Slide = R"("SlideTransition": {"rect": "#MapWindow", "group": "#MapWindow"})";

class WindowManagerTest : public WindowsTest {
 protected:
  template <class T>
  UiViewState& StateOf() {
    return Find<T>().State();
  }
  int Order(UiViewState& state) { return state.SortingOrder.Value(); }
};

TEST_F(WindowManagerTest, TheWindowOpenedLastIsOnTop) {
  BuildScene(Window("MapWindow") + "," + Window("BagWindow") + "," + Window("ShopWindow"));
  auto &map = StateOf<MapWindow>(), &bag = StateOf<BagWindow>(), &shop = StateOf<ShopWindow>();
  for (auto* window : {&map, &bag, &shop}) {
    EXPECT_EQ(window->State.Value(), WindowState::Closed);
    EXPECT_TRUE(window->OpenCommand.Execute());
  }
  // The first window of this layer gets 100, and each one opened above it gets 5 more.
  EXPECT_EQ(std::tuple(Order(map), Order(bag), Order(shop)), std::tuple(100, 105, 110));
  EXPECT_TRUE(bag.CloseCommand.Execute());
  EXPECT_EQ(Order(bag), -1);
  bag.OpenCommand.Execute();
  // The 105 it had before is not taken again: ShopWindow still holds 110, so the next order is 110
  // + 5 = 115.
  EXPECT_EQ(Order(bag), 115);
  EXPECT_EQ(Find<BagWindow>().GetCanvas().SortingOrder(), 115);
  EXPECT_FALSE(bag.OpenCommand.Execute()) << "is open";
}

TEST_F(WindowManagerTest, AWindowOpensAboveOneThatIsStillClosing) {
  const std::string bagSlide = R"("SlideTransition": {"rect": "#BagWindow", "group": "#BagWindow"})";
  BuildScene(Window("MapWindow", {}, Slide) + "," + Window("BagWindow", {}, bagSlide));
  UiViewState *last = &StateOf<MapWindow>(), *next = &StateOf<BagWindow>();
  last->OpenCommand.Execute();
  // If each opening just added 5, the 20th round would reach 100 + 20 * 5 = 200 and fail the last
  // check. So orders have to come down again as windows close.
  for (int i = 0; i < 30; ++i, std::swap(last, next)) {
    // Longer than the slide of 0.2 s, so the window opened in the round before is fully open, and
    // the other one closed, before they change roles.
    Wait(0.5f);
    last->CloseCommand.Execute();
    next->OpenCommand.Execute();
    // Both windows are visible at this moment, which is why their order matters.
    ASSERT_TRUE(last->State.Value() == WindowState::Closing);
    ASSERT_GT(Order(*next), Order(*last));
    ASSERT_LT(Order(*next), 200) << "it belongs to the next layer";
  }
}

TEST_F(WindowManagerTest, ASecondTapDoesNotHitAWindowThatJustOpened) {
  BuildScene(Window("MapWindow", {}, R"("InstantTransition": {"group": "#MapWindow"})"));
  StateOf<MapWindow>().OpenCommand.Execute();
  const auto& controls = Find<MapWindow>().Get<CanvasGroup>();
  // The window is open at once, but its group takes no input for a moment, so the second tap of a
  // double tap finds the controls off.
  EXPECT_FALSE(controls.IsInteractable());
  Wait(0.5f);
  EXPECT_TRUE(controls.IsInteractable());
}

TEST_F(WindowManagerTest, TheBackKeyClosesTheTopmostWindowIfAllowed) {
  BuildScene(Window("MapWindow") + "," + Window("BagWindow") + "," +
             Window("ShopWindow", R"(, "settings": {"allowBackClose": false})"));
  auto &map = StateOf<MapWindow>(), &bag = StateOf<BagWindow>(), &shop = StateOf<ShopWindow>();
  stage.Step();
  // With no window open, the key must leave everything as it is.
  Press(Key::Escape);
  // BagWindow is opened last and is therefore the topmost, with ShopWindow below it and MapWindow
  // at the bottom.
  for (auto* window : {&map, &shop, &bag}) window->OpenCommand.Execute();
  // ShopWindow counts too, although its settings refuse the back key.
  EXPECT_EQ(Get<WindowModel>().ClosableCount.Value(), 3);
  Press(Key::Escape);
  EXPECT_EQ(bag.State.Value(), WindowState::Closed);
  // ShopWindow is on top now and stays open; MapWindow gets its turn once ShopWindow has been
  // closed by command.
  Press(Key::Escape);
  EXPECT_EQ(shop.State.Value(), WindowState::Opened);
  shop.CloseCommand.Execute();
  Press(Key::Escape);
  EXPECT_EQ(map.State.Value(), WindowState::Closed);
  EXPECT_EQ(Get<WindowModel>().ClosableCount.Value(), 0);
}

TEST_F(WindowManagerTest, EachRequestIsAnswered) {
  std::vector<Ref<UiViewState>> answers;
  Owner player;
  const auto ask = [&](std::string name) {
    // The lambda captures nothing, because its closure is gone before the coroutine resumes. What
    // it needs comes as parameters: the name is moved into the coroutine, while the references
    // must outlive it.
    engine::Run([](Owner&, WindowModel& windows, auto& to, std::string window) -> Task<> {
      const Ref<UiViewState> answer = co_await windows.OpenAsync(window);
      to.push_back(answer);
    }(player, Get<WindowModel>(), answers, std::move(name)));
  };
  const LogCapture log;
  preloaded.Views = {"Nonsense"};
  Assets::SetFailing("windows/message_feed");
  // This request waits for IsReady, which BuildScene's manager brings about.
  ask("MapWindow");  // no manager yet
  BuildScene(Window("MapWindow"));
  ask("ChoiceDialog");
  ask("ChoiceDialog");  // while it loads
  ask("MessageFeedView");
  stage.Steps(5);
  // Switched back before the first ASSERT, which could leave the test early and let the failure
  // reach later tests.
  Assets::SetFailing("windows/message_feed", false);

  ASSERT_EQ(answers.size(), 4u);
  EXPECT_EQ(answers[0], Ref(StateOf<MapWindow>()));
  // The null is for MessageFeedView, whose asset fails to load.
  EXPECT_EQ(std::ranges::count(answers, nullptr), 1);
  // Searched for rather than indexed, as answers that depend on loading may arrive in another
  // order than they were asked.
  const auto dialog = *std::ranges::find_if(answers, [&](auto& a) { return a && a != answers[0]; });
  EXPECT_EQ(std::ranges::count(answers, dialog), 2) << "both get the same one";
  EXPECT_TRUE(dialog->OpenCommand.Execute());
  EXPECT_THAT(log.Texts(), AllOf(Contains(HasSubstr("\"Nonsense\"")), Contains(HasSubstr("\"MessageFeedView\""))));

  Get<WindowModel>().ReleaseCommand.Execute();
  ask("MapWindow");
  // No step of the stage is needed: without a manager subscribed, OpenAsync returns null at once.
  EXPECT_EQ(answers.size(), 5u);
  EXPECT_FALSE(answers.back());
}

TEST_F(WindowManagerTest, RejectsASecondWindowOfTheSameClass) {
  const LogCapture log;
  BuildScene(Window("MapWindow") + "," + Window("MapWindow"));
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("second MapWindow")));
}

TEST_F(WindowManagerTest, TheLastRequestWins) {
  MenuWindow::isWanted = true;
  BuildScene(Window("MapWindow", {}, Slide) + "," + Window("MenuWindow"));
  EXPECT_EQ(StateOf<MenuWindow>().State.Value(), WindowState::Opened) << "asked before it started";

  auto& map = StateOf<MapWindow>();
  // The slide takes 0.2 s, so the window is open after 0.3 s. The second opening comes 0.1 s into
  // the closing and is refused, but remembered: the remaining 0.1 s of closing and 0.2 s of
  // opening fit into the last 0.6 s.
  std::vector<WindowState> states;
  map.State.Changes().Subscribe(*scene, [&](WindowState state) { states.push_back(state); });
  map.OpenCommand.Execute();
  Wait(0.3f);
  map.CloseCommand.Execute();
  Wait(0.1f);
  EXPECT_FALSE(map.OpenCommand.Execute()) << "still closes";
  Wait(0.6f);
  EXPECT_THAT(states, ElementsAre(WindowState::Opening, WindowState::Opened, WindowState::Closing, WindowState::Closed,
                                  WindowState::Opening, WindowState::Opened));
  EXPECT_TRUE(Find<MapWindow>().GetCanvas().IsEnabled());
}

TEST_F(WindowManagerTest, SoundsPlayOnlyWithAnimations) {
  BuildScene(Window("MapWindow") + "," + Window("BagWindow", R"(, "disableDefaultSounds": true)"));
  for (auto* window : {&StateOf<MapWindow>(), &StateOf<BagWindow>()}) {
    // The argument asks for an instant change, which makes no sound.
    window->OpenCommand.Execute(true);
    window->CloseCommand.Execute(true);
    EXPECT_THAT(sounds.played, IsEmpty());
  }
  for (auto* window : {&StateOf<MapWindow>(), &StateOf<BagWindow>()}) {
    window->OpenCommand.Execute();
    window->CloseCommand.Execute();
  }
  // Four commands ran but only two sounds are expected, both from MapWindow, because BagWindow
  // disables its own.
  EXPECT_THAT(sounds.played, ElementsAre(WindowSound::Open, WindowSound::Close));
}

TEST_F(WindowManagerTest, TheBackdropIsBelowTheTopmostWindowThatNeedsIt) {
  const std::string bright = R"("InstantTransition": {"shadowColor": [1, 0, 0, 0.2]})";
  BuildScene(Window("MapWindow") + "," + Window("BagWindow", {}, bright) + "," +
             Window("ShopWindow", {}, R"("InstantTransition": {"enableShadow": false})"));
  StateOf<MapWindow>().OpenCommand.Execute();
  // The backdrop is the last child of the scene's root, behind the windows listed in its text.
  const auto& canvas = scene->GetTransform().Children().back()->Get<Canvas>();
  const auto& image = canvas.Get<Image>();
  // The fade has to run even while game time stands still.
  Clock::SetTimeScale(0);
  Wait(0.3f);
  EXPECT_EQ(image.GetColor(), ShadowRequest::DefaultColor);
  // One below MapWindow's 100.
  EXPECT_EQ(canvas.SortingOrder(), 99);

  StateOf<BagWindow>().OpenCommand.Execute();
  StateOf<ShopWindow>().OpenCommand.Execute();
  Wait(0.3f);
  EXPECT_EQ(image.GetColor(), ShadowRequest::DefaultColor) << "a lighter color does not brighten anything";
  // ShopWindow is on top at 110 but wants no shadow, so the backdrop goes just below BagWindow:
  // 105 - 1 = 104.
  EXPECT_EQ(canvas.SortingOrder(), 104);

  StateOf<BagWindow>().CloseCommand.Execute();
  // It does not drop at the moment of closing, but within the following 0.3 s, down to MapWindow,
  // which still needs it.
  EXPECT_EQ(canvas.SortingOrder(), 104);
  Wait(0.3f);
  EXPECT_EQ(canvas.SortingOrder(), 99);
  EXPECT_TRUE(canvas.IsEnabled());

  auto& map = StateOf<MapWindow>();
  // After 0.2 s the delay of 0.3 s still holds the old color; after 0.5 s in all, delay and fade
  // (0.3 + 0.1) are over.
  map.ShadowRequest.Execute({.Window = map, .Color = {0, 0, 0, 1}, .Delay = 0.3f, .Duration = 0.1f});
  Wait(0.2f);
  EXPECT_EQ(image.GetColor(), ShadowRequest::DefaultColor);
  Wait(0.3f);
  EXPECT_EQ(image.GetColor(), Color(0, 0, 0, 1));
  Find<MapWindow>().GetObject().Destroy();
  stage.Steps(3);
  // Only ShopWindow is left open, and it needs no backdrop.
  EXPECT_FALSE(canvas.IsEnabled());
}

TEST_F(WindowManagerTest, TheStateOfWindowsCanBeObserved) {
  BuildScene(Window("MapWindow") + "," + Window("BagWindow"));
  std::vector<int> counts;
  Get<WindowModel>()
      .ObserveCount({"MapWindow", "BagWindow", "ShopWindow"}, {WindowState::Opened})
      .Subscribe(*scene, [&](int count) { counts.push_back(count); });
  StateOf<MapWindow>().OpenCommand.Execute();
  StateOf<BagWindow>().OpenCommand.Execute();
  StateOf<MapWindow>().CloseCommand.Execute();
  // The 0 comes on subscribing. Opening and Closed are published too but leave the count as it
  // was, and repeated counts are dropped.
  EXPECT_THAT(counts, ElementsAre(0, 1, 2, 1));
}

// `seconds` is how long the transition should take, with 0 for one that is open before the command
// returns. The texts are kept as pointers, so they must last as long as the tests.
struct Kind {
  const char* name;
  const char* transition;
  float seconds;
};
class TransitionTest : public WindowManagerTest, public testing::WithParamInterface<Kind> {};

TEST_P(TransitionTest, OpensAndClosesWhileTheGameIsPaused) {
  BuildScene(Window("MapWindow", {}, GetParam().transition));
  auto& window = StateOf<MapWindow>();
  const auto& view = Find<MapWindow>();
  const auto& group = view.Get<CanvasGroup>();
  Clock::SetTimeScale(0);
  EXPECT_FALSE(view.GetCanvas().IsEnabled());

  // The second round shows that closing leaves nothing behind that would spoil the next opening.
  for (int round = 0; round < 2; ++round) {
    window.OpenCommand.Execute();
    EXPECT_TRUE(view.GetCanvas().IsEnabled());
    if (GetParam().seconds > 0) {
      EXPECT_EQ(window.State.Value(), WindowState::Opening);
      Wait(GetParam().seconds * 0.5f);
      EXPECT_EQ(window.State.Value(), WindowState::Opening);
    }
    Wait(GetParam().seconds * 0.5f + 0.1f);
    EXPECT_EQ(window.State.Value(), WindowState::Opened);
    // However the window moved or faded, it must end up as designed.
    EXPECT_EQ(view.Get<RectTransform>().Position(), Vec2());
    EXPECT_EQ(view.Get<RectTransform>().Pivot(), Vec2(0.5f, 0.5f));
    EXPECT_EQ(group.Alpha(), 1);

    window.CloseCommand.Execute();
    Wait(GetParam().seconds + 0.1f);
    EXPECT_EQ(window.State.Value(), WindowState::Closed);
    EXPECT_FALSE(view.GetCanvas().IsEnabled());
  }
  // Destroyed in mid-motion.
  window.OpenCommand.Execute();
  // Far enough for the animated kinds to have started, but not to have finished.
  stage.Step(0.1f);
  WindowState last{};
  Get<WindowModel>().StateChanges.Subscribe(*scene, [&](const WindowStateChange& change) { last = change.State; });
  scene->FindInChildren<MapWindow>()->GetObject().Destroy();
  // Long enough for any leftover animation to end; a state published after Destroyed would
  // overwrite `last`.
  Wait(0.5f);
  EXPECT_EQ(last, WindowState::Destroyed);
}

INSTANTIATE_TEST_SUITE_P(
    Kinds, TransitionTest,
    testing::Values(Kind{"Instant", R"("InstantTransition": {})", 0}, Kind{"Slide", Slide.c_str(), 0.2f},
                    Kind{"Pivot", R"("OffsetTransition": {"rect": "#MapWindow", "group": "#MapWindow"})", 0.4f},
                    Kind{"Offset",
                         R"("OffsetTransition": {"rect": "#MapWindow", "group": "#MapWindow",
                                                 "useAnchoredPosition": true, "offset": [0, 300]})",
                         0.4f},
                    Kind{"Animator",
                         R"("Animator": {"realTime": true}, "AnimatorTransition": {"animator": "#MapWindow"})", 0.2f}),
    [](const auto& info) { return std::string(info.param.name); });

}  // namespace
}  // namespace ui
