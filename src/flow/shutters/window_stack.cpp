/*
 * Keeps the current window of each layer, and that window's state, as values that can be awaited.
 * Layer 0 takes its window from the head of _sceneWindows, layer 1 has the one registered last.
 * Closing and opening both wait for an opposite motion to end before they start their own. A
 * handle stands for the layer and not for a window, so the window may change between the two
 * calls.
 */
#include "flow/shutters/window_stack.h"

#include <fmt/format.h>

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/streams/waits.h"

namespace flow {

using namespace engine;

struct WindowStack::Layer {
  // The state comes from whichever window the layer has, and is Hidden without one. `window` must
  // stay declared before `state`, whose initializer reads it.
  explicit Layer(Owner& owner) : state(owner, window.Select(&StateOf).SwitchLatest(), StackWindowState::Hidden) {}

  static Stream<StackWindowState> StateOf(IStackWindow* window) {
    if (!window) return Return(StackWindowState::Hidden);
    return window->State();
  }

  Property<IStackWindow*> window;  // null when there is none
  Held<StackWindowState> state;
};

WindowStack::WindowStack() {
  for (auto& layer : _layers) layer = std::make_unique<Layer>(*this);
  _layers[0]->window.Follow(
      *this, _sceneWindows.CountChanged().Select([this](int count) { return count > 0 ? _sceneWindows[0] : nullptr; }));
}

// Ends the subscriptions while the layers and the list they use still exist; the base class would
// be destroyed only after them.
WindowStack::~WindowStack() { End(); }

WindowStack::Layer& WindowStack::LayerFor(int layer) const {
  if (layer != 0 && layer != 1) throw ArgumentError(fmt::format("window stack: there is no layer {}", layer));
  return *_layers[layer];
}

void WindowStack::Register(IStackWindow& window, int layer) {
  Layer& target = LayerFor(layer);
  if (layer == 0) {
    _sceneWindows.Add(&window);
  } else {
    target.window.Set(&window);
  }
}

void WindowStack::Unregister(IStackWindow& window, int layer) {
  Layer& target = LayerFor(layer);
  if (layer == 0) {
    _sceneWindows.Remove(&window);
  } else if (target.window.Value() == &window) {  // unless another one has taken its place
    target.window.Set(nullptr);
  }
}

void WindowStack::TrimLayer(Layer& layer) {
  // A single window is the one in use and stays.
  if (&layer != _layers[0].get() || _sceneWindows.Count() < 2) return;
  Log::Warning("window stack: a shutter was left over from an earlier scene");
  IStackWindow& oldest = *_sceneWindows[0];
  // With [old, next], this leaves [next], which becomes the window of the layer. The old one hides
  // on its own, and the caller does not wait for it.
  _sceneWindows.RemoveAt(0);
  Run(oldest.HideAsync(false));
}

Task<WindowStack::LayerHandle> WindowStack::AwaitLayerStateAsync(int number) {
  Layer& layer = LayerFor(number);
  TrimLayer(layer);
  co_await layer.state.Where([](auto state) { return state != StackWindowState::Hiding; }).Take(1);
  // Read after the wait, because another window may have taken the layer meanwhile.
  if (auto* window = layer.window.Value()) {
    co_await window->ShowAsync(false);
  } else {
    Log::Error("window stack: there is no shutter on layer {} to close", number);
  }
  // The handle is returned even without a window, so a missing shutter does not stop the change
  // itself.
  co_return &layer;
}

Task<> WindowStack::AwaitStateAsync(LayerHandle layer) {
  co_await layer->state.Where([](auto state) { return state != StackWindowState::Showing; }).Take(1);
  if (auto* window = layer->window.Value()) {
    co_await window->HideAsync(false);
  } else {
    Log::Error("window stack: there is no shutter to open");
  }
}

}  // namespace flow
