// The dark layer below the topmost window that requests it. One serves all windows of a canvas.
#pragma once

#include <vector>

#include "engine/tween/tween.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "ui/framework/view_state.h"

namespace ui {

class Backdrop {
 public:
  explicit Backdrop(engine::Component& root) : _root(root) {}  // with the canvas

  void Show(const ShadowRequest& request);
  void Remove(const UiViewState& window, float seconds);

 private:
  void Create();
  void MoveBelow(const ShadowRequest& request);
  void FadeIn(const engine::Color& color, float seconds, float delay = 0);
  void FadeOut(float seconds);

  engine::Component& _root;
  std::vector<ShadowRequest> _requests;  // the last one applies
  engine::Ref<engine::Image> _image;
  engine::Ref<engine::Canvas> _canvas;
  engine::Scope _change{_root};  // a pending change of its order
};

}  // namespace ui
