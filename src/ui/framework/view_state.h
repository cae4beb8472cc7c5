// The state of a window, and how the rest of the game controls it: request that it open or close, and subscribe to be
// notified when it does.
//
//   UiViewState& shop = view.State();
//   shop.OpenCommand.Execute();
//   shop.OnClosed.Subscribe(*this, [this] { GoOn(); });
//
// The latest request applies. A window that cannot follow it yet, because it is still moving the other way or has not
// started, does so as soon as it can.
#pragma once

#include <optional>

#include "engine/base/enum_names.h"
#include "engine/data/fields.h"
#include "engine/objects/object.h"
#include "engine/streams/command.h"

namespace ui {

enum class WindowState { Opened, Opening, Closing, Closed, Destroyed };

// From the lowest to the topmost.
enum class WindowLayer { Controls, Windows, Dialogs, Notices };
constexpr auto NamesOf(WindowLayer) {
  return std::to_array<engine::EnumName<WindowLayer>>({{WindowLayer::Controls, "controls"},
                                                       {WindowLayer::Windows, "windows"},
                                                       {WindowLayer::Dialogs, "dialogs"},
                                                       {WindowLayer::Notices, "notices"}});
}

struct WindowSettings {
  bool StoreInClosableQueue = false;  // the back key reaches it once all windows opened later are closed
  bool AllowBackClose = false;        // and closes it

  bool operator==(const WindowSettings&) const = default;
  static auto Fields() {
    return engine::FieldList(engine::Field("storeInClosableQueue", &WindowSettings::StoreInClosableQueue),
                             engine::Field("allowBackClose", &WindowSettings::AllowBackClose));
  }
};

class UiViewState;

// Requests the dark layer between a window and what is below it.
struct ShadowRequest {
  static constexpr engine::Color DefaultColor{0.115f, 0.115f, 0.115f, 0.5f};

  engine::Ref<UiViewState> Window;
  engine::Color Color = DefaultColor;
  float Delay = 0;  // seconds until it begins to darken
  float Duration = 0.2f;
};

class UiViewState final : public engine::Object {
 public:
  // Opens or closes the window; with `true`, at once and without motion or sound.
  class MoveCommand final : public engine::Command<bool> {
   public:
    MoveCommand(UiViewState& view, WindowState from);
    bool Execute(bool isInstant = false);  // false: not now, but perhaps later

   private:
    UiViewState& _view;
  };

  UiViewState();

  engine::Property<WindowState> State;
  engine::Property<WindowSettings> Settings;
  engine::Property<int> SortingOrder;  // set by the window manager
  WindowLayer Layer = WindowLayer::Controls;
  engine::Command<ui::ShadowRequest> ShadowRequest;

  const engine::Stream<WindowState> OnClosing, OnClosed, OnOpening, OnOpened;

  MoveCommand OpenCommand, CloseCommand;
  engine::Command<> BackCommand;  // what the back key does

  bool ExecuteCommandA() { return OpenCommand.Execute(); }
  bool ExecuteCommandB() { return CloseCommand.Execute(); }

  // Called by transitions whenever the window has come to rest: does what was requested in the meantime.
  void CatchUp();

 private:
  struct Wish {
    MoveCommand* command;
    bool isInstant;
  };

  engine::Stream<WindowState> When(WindowState state) const;

  std::optional<Wish> _lastWish;
  engine::Owner _life;
};

}  // namespace ui
