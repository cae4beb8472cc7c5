// The shutters of the program: on layer 0 those that cover changes of scene, on layer 1 the one that covers changes
// inside a scene. Windows register themselves; whoever changes something closes the layer's shutter and opens it again.
//
//   const auto shutter = co_await windows.AwaitLayerStateAsync(0);   // everything is covered
//   ...
//   co_await windows.AwaitStateAsync(shutter);                       // and can be seen again
//
// On layer 0 the shutter of the next scene registers while the old one is still shown; the oldest one counts.
#pragma once

#include <memory>

#include "engine/streams/observable_list.h"
#include "flow/shutters/stack_window.h"

namespace flow {

class WindowStack : public engine::Owner {
 public:
  WindowStack();
  ~WindowStack();

  // Throw an ArgumentError for other layers than 0 and 1.
  void Register(IStackWindow& window, int layer);
  void Unregister(IStackWindow& window, int layer);

  struct Layer;
  using LayerHandle = Layer*;

  // Shows the window of the layer, once it does not hide any more.
  engine::Task<LayerHandle> AwaitLayerStateAsync(int layer);
  // Hides the window that the layer has by now, once it does not begin to show any more.
  engine::Task<> AwaitStateAsync(LayerHandle layer);

 private:
  Layer& LayerFor(int layer) const;
  void TrimLayer(Layer& layer);

  engine::ObservableList<IStackWindow*> _sceneWindows;  // of layer 0, the oldest first
  std::unique_ptr<Layer> _layers[2];
};

}  // namespace flow
