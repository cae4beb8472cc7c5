// Lays out, draws and hit-tests all canvases. Only this folder includes it.
#pragma once

#include <functional>
#include <vector>

#include "engine/objects/system.h"
#include "engine/ui/canvas.h"

namespace engine {

class LayoutGroup;

class UiSystem : public System {
 public:
  void Layout() override;
  void Draw() override;

  std::vector<Hit> HitsAt(Vec2 screenPoint);

  std::vector<Canvas*> canvases;  // enabled ones
  std::vector<LayoutGroup*> layouts;

 private:
  std::vector<Canvas*> InDrawingOrder() const;
};

}  // namespace engine
