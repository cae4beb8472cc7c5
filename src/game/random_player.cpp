// Plays at random, for tests/play/at_random. `random` performs one action of a player: press a button or any other
// place, hold a key, zoom, leave the game for hours. It fails when there is nothing left to press, and when an
// invariant is broken. The same `seed` gives the same play.
#include <fmt/format.h>

#include <map>
#include <random>
#include <vector>

#include "app/saved/area_entry.h"
#include "app/saved/cell_area.h"
#include "app/saved/edit_history.h"
#include "app/saved/wallet.h"
#include "board/board_signals.h"
#include "board/tile_world_signals.h"
#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/context/contexts.h"
#include "engine/graphics/screen.h"
#include "engine/input/input_script.h"
#include "engine/objects/scenes.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "screens/editors/level_editor_model.h"
#include "screens/editors/object_choice_model.h"
#include "ui/framework/view.h"
#include "ui/gestures/camera_rig.h"

namespace game {

using namespace engine;
using Kind = InputEvent::Kind;

namespace {

std::vector<Vec2> PlacesOfButtons() {
  std::vector<Vec2> places;
  for (const auto* button : Scenes::FindAll<Button>()) {
    const RectTransform& rect = button->GetRect();
    if (button->IsInteractable() && button->IsOnTop()) places.push_back(RectToScreen(rect, rect.Area().Centre()));
  }
  return places;
}

class RandomPlayer {
 public:
  void Seed(unsigned seed) { _dice.seed(seed); }

  // Returns whether an action was due and there was something to press.
  bool Play() {
    CheckWindows();
    CheckPurse();
    if (--_framesToPause > 0) return false;
    CheckDraft();
    if (Roll(40) == 0) Clock::SetSlow(Roll(2));  // then players act while something is still being built or saved
    _framesToPause = Roll(Clock::IsSlow() ? 10 : 30);
    const std::vector<Vec2> buttons = PlacesOfButtons();
    DoSomething(buttons);
    return !buttons.empty();
  }

 private:
  int Roll(int below) { return static_cast<int>(_dice() % static_cast<unsigned>(below)); }
  static void Post(Kind kind, std::int64_t source, Vec2 place = {}) { Input::Get().Post({kind, source, place, 1, {}}); }

  void DoSomething(const std::vector<Vec2>& buttons) {
    const int deed = Roll(1000);
    if (deed < 400) {
      Touch(buttons.empty() || Roll(4) == 0
                ? AnyPlace()
                : buttons[static_cast<std::size_t>(Roll(static_cast<int>(buttons.size())))]);
    } else if (deed < 900) {
      Contexts::Get().OfScene().Find<ui::LevelEditorModel>() ? Build() : PressKey(Key("ddddaaaassse  "[Roll(14)]));
    } else if (deed < 910) {
      PressKey(Key::Escape);
    } else if (deed < 970) {
      Post(Kind::Scroll, 0, {0, static_cast<float>(Roll(5) - 2)});
    } else if (deed < 990) {
      Input::Get().Post({Kind::Text, 0, {}, 1, "Ä 7"});
    } else {
      Clock::Advance(TimeSpan::FromMinutes(Roll(2000)));  // the device sleeps
    }
  }

  // Presses, moves or lifts one of two fingers: taps, drags, long presses and pinches result by themselves.
  void Touch(Vec2 place) {
    const int finger = Roll(8) == 0;
    bool& isDown = _isFingerDown[finger];
    if (isDown && Roll(3) == 0) {
      Post(Kind::TouchMove, finger - 2, place);
      return;
    }
    if (!isDown) Post(Kind::TouchDown, finger - 2, _places[finger] = place);
    if (isDown || Roll(4) > 0) {
      Post(Kind::TouchUp, finger - 2, _places[finger]);
      isDown = false;
      CountPress();
    } else {
      isDown = true;
    }
  }

  // Holds a thing to pick it up, or undoes a step with Control and Z.
  void Build() {
    const auto things = Scenes::FindAll<world::WorldEntity>();
    if (things.empty() || Roll(2)) return PressKey(Roll(3) == 0 ? Key::LeftControl : Key('z'));
    if (std::exchange(_isFingerDown[0], true)) return;
    const auto* thing = things[static_cast<std::size_t>(Roll(static_cast<int>(things.size())))];
    const auto& cameras = Contexts::Get().Program().Get<ui::CameraRig>();
    _places[0] = cameras.WorldToScreen(thing->WorldPosition().Value().XY());
    Post(Kind::TouchDown, -2, _places[0]);
    _framesToPause = Clock::IsSlow() ? 20 : 60;
  }

  void PressKey(Key key) {
    bool& isHeld = _areKeysHeld[key];
    isHeld = !isHeld;
    Post(isHeld ? Kind::KeyDown : Kind::KeyUp, static_cast<std::int64_t>(key));
    CountPress();
  }

  Vec2 AnyPlace() {
    const Vec2Int size = Screen::Size();
    return {static_cast<float>(Roll(size.x)), static_cast<float>(Roll(size.y))};
  }

  // --- Invariants

  void CheckWindows() {
    std::map<ObjectId, double> wrong;
    const auto mayLast = [&](double seconds, const Component& component, const char* what) {
      const auto known = _wrongSince.find(component.Id());
      const double since = known == _wrongSince.end() ? Clock::RealTime() : known->second;
      wrong.emplace(component.Id(), since);
      if (Clock::RealTime() - since > seconds) Fail(component.Name() + what);
    };
    for (auto* window : Scenes::FindAll<ui::UiViewBase>()) {
      const auto state = window->State().State.Value();
      const bool isMoving = state == ui::WindowState::Opening || state == ui::WindowState::Closing;
      if (isMoving) mayLast(5, *window, " keeps moving");
    }
    for (const auto* button : Scenes::FindAll<Button>()) {
      if (button->IsInteractable() && !SaysSomething(*button) && button->IsOnTop())
        mayLast(1, *button, " shows nothing");
    }
    _wrongSince = std::move(wrong);
  }

  static bool SaysSomething(const Button& button) {
    const auto labels = button.GetObject().FindAllInChildren<Label>();
    const auto images = button.GetObject().FindAllInChildren<Image>();
    return labels.empty() || std::ranges::any_of(labels, [](const Label* label) { return !label->Text().empty(); }) ||
           std::ranges::any_of(images, [](const Image* image) { return static_cast<bool>(image->GetSprite()); });
  }

  // Each press pays at most once, and nothing is paid without one.
  void CountPress() { _unpaidPresses = std::min(_unpaidPresses + 1, 2); }
  void CheckPurse() {
    const auto now = Contexts::Get().Program().Get<app::Wallet>().GetSnapshot();
    bool hasPaid = false;
    for (const auto kind :
         {foundation::AmountKind::Energy, foundation::AmountKind::Coins, foundation::AmountKind::Gems}) {
      const int amount = now.Get(kind);
      if (amount < 0) Fail("an amount is below 0");
      const auto before = _purse.find(kind);
      hasPaid |= before != _purse.end() && amount < before->second;
      _purse[kind] = amount;
    }
    if (hasPaid && --_unpaidPresses < 0) Fail("something was paid without a press");
  }

  // The draft is what players find after a crash. It has everything that the editor shows, and the thing in hand where
  // that was picked up.
  void CheckDraft() {
    auto& scene = Contexts::Get().OfScene();
    const std::string step = scene.Get<app::EditHistory>().LastStep();
    const Places before = std::exchange(_draft, {});
    Places expected;
    Owner owner;
    if (step.empty()) return;
    if (scene.Find<ui::AreaEditorModel>()) {
      auto& level = scene.Get<board::TileWorldSignals>();
      if (level.Size.Value() == Vec2Int()) return;
      _draft = PlacesOf(app::CellArea::Parse(step)->Cells->Items);
      level.ResizeRequests.Add().Subscribe(owner, [&](const auto& now) { expected = PlacesOf(now->Cells->Items); });
    } else if (scene.Find<ui::BoardModeModel>()) {
      auto& map = scene.Get<board::BoardSignals>();
      if (map.Tiles.Count() == 0) return;
      _draft = PlacesOf(app::AreaEntry::Parse(step)->Content.Objects);
      map.SnapshotRequests.Add().Subscribe(owner, [&](const auto& now) { expected = PlacesOf(now->Content.Objects); });
    } else {
      return;
    }
    if (const auto& hand = scene.Get<ui::LevelEditorModel>().Selection.Value()) {
      for (const Places& known : {_draft, before}) {
        if (const auto found = known.find(hand->GetId()); found != known.end()) expected.insert(*found);
      }
    }
    if (_draft != expected) Fail(fmt::format("the draft has {} things in place of {}", _draft.size(), expected.size()));
  }

  using Places = std::map<std::string, Vec2>;  // of things, by their ids
  static Places PlacesOf(const std::vector<app::PlacedObjectRecord>& things) {
    Places places;
    for (const auto& thing : things) {
      if (!places.emplace(thing.Id, thing.Position).second) Fail("a thing is there twice");
    }
    return places;
  }

  [[noreturn]] static void Fail(const std::string& what) { throw InvalidOperationError("At random: " + what); }

  std::mt19937 _dice;
  int _framesToPause = 0;  // game time stands still while an advertisement plays
  bool _isFingerDown[2] = {};
  Vec2 _places[2];
  std::map<Key, bool> _areKeysHeld;
  std::map<ObjectId, double> _wrongSince;
  std::map<foundation::AmountKind, int> _purse;
  int _unpaidPresses = 0;
  Places _draft;  // as it was at the last check
};

RandomPlayer& Player() {
  static RandomPlayer player;
  return player;
}

const bool areKnown = (InputScript::AddAction("seed",
                                              [](const std::string& seed) {
                                                Player().Seed(static_cast<unsigned>(std::stoul(seed)));
                                                return true;
                                              }),
                       InputScript::AddAction("random", [](const std::string&) { return Player().Play(); }), true);

}  // namespace

}  // namespace game
