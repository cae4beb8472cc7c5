// What a window is doing, and how others talk to it: they ask it to open or to close, and hear when it does.
//
//   UiViewState& shop = view.State();
//   shop.ExecuteCommandA();                                   // opens it
//   shop.OnClosed.Subscribe(*this, [this] { GoOn(); });
//
// What was asked last holds: a window that cannot follow yet, because it still moves the other way or has not started,
// does so when it can.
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
  bool StoreInClosableQueue = false;  // the back key comes to it, once all that opened later are closed
  bool AllowBackClose = false;        // and closes it

  bool operator==(const WindowSettings&) const = default;
  static auto Fields() {
    return engine::FieldList(engine::Field("storeInClosableQueue", &WindowSettings::StoreInClosableQueue),
                             engine::Field("allowBackClose", &WindowSettings::AllowBackClose));
  }
};

class UiViewState;

// Asks for the dark between a window and what lies below it.
struct ShadowRequest {
  static constexpr engine::Color DefaultColor{0.115f, 0.115f, 0.115f, 0.5f};

  engine::Ref<UiViewState> Window;
  engine::Color Color = DefaultColor;
};

class UiViewState final : public engine::Object {
 public:
  // Opens or closes the window: with `true` at once, without motion or sound.
  class MoveCommand final : public engine::Command<bool> {
   public:
    MoveCommand(UiViewState& view, WindowState from);
    bool Execute(bool isInstant = false);  // false: not now, perhaps later

   private:
    UiViewState& _view;
  };

  UiViewState();

  engine::Property<WindowState> State;
  engine::Property<WindowSettings> Settings;
  engine::Property<int> SortingOrder;  // the window manager decides it
  WindowLayer Layer = WindowLayer::Controls;
  engine::Command<ui::ShadowRequest> ShadowRequest;

  const engine::Stream<WindowState> OnClosing, OnClosed, OnOpening, OnOpened;

  MoveCommand OpenCommand, CloseCommand;
  engine::Command<> BackCommand;  // what the back key does

  bool ExecuteCommandA() { return OpenCommand.Execute(); }
  bool ExecuteCommandB() { return CloseCommand.Execute(); }

  // For transitions, whenever the window has come to rest: does what was asked meanwhile.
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
