// The program's shutters: those on layer 0 cover scene changes, the one on layer 1 covers changes within a scene.
// Windows register themselves. To change something, close the layer's shutter first and open it afterwards:
//
//   const auto shutter = co_await windows.AwaitLayerStateAsync(0);   // everything is covered
//   ...
//   co_await windows.AwaitStateAsync(shutter);                       // and is visible again
//
// On layer 0, the next scene's shutter registers while the old one is still shown; the oldest one is used.
#pragma once

#include <memory>

#include "engine/streams/observable_list.h"
#include "flow/shutters/stack_window.h"

namespace flow {

class WindowStack : public engine::Owner {
 public:
  WindowStack();
  ~WindowStack();

  // Throw an ArgumentError for layers other than 0 and 1.
  void Register(IStackWindow& window, int layer);
  void Unregister(IStackWindow& window, int layer);

  struct Layer;
  using LayerHandle = Layer*;

  // Shows the layer's window, after it has finished hiding.
  engine::Task<LayerHandle> AwaitLayerStateAsync(int layer);
  // Hides the window that the layer has by then, after it has finished showing.
  engine::Task<> AwaitStateAsync(LayerHandle layer);

 private:
  Layer& LayerFor(int layer) const;
  void TrimLayer(Layer& layer);

  engine::ObservableList<IStackWindow*> _sceneWindows;  // of layer 0, the oldest first
  std::unique_ptr<Layer> _layers[2];
};

}  // namespace flow
