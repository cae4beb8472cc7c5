// How a window opens and closes. Belongs on the same object as the view, and takes it from state to state; a view
// without one is always open. The kinds are in transition_kinds.h.
#pragma once

#include "ui/framework/view.h"

namespace ui {

class WindowTransition : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(
        Field("closeOnStart", &WindowTransition::_closesOnStart), Field("content", &WindowTransition::_content),
        Field("enableShadow", &WindowTransition::_hasShadow), Field("shadowColor", &WindowTransition::_shadowColor));
  }

  void Awake() final;

 protected:
  virtual void Init() {}  // while the window is still as designed
  // Must call OnShown and OnHidden when done; at once if instant.
  virtual void Show(bool isInstant) = 0;
  virtual void Hide(bool isInstant) = 0;
  void OnShown();
  void OnHidden();

 private:
  void Open(bool isInstant);
  void Close(bool isInstant);

  bool _closesOnStart = true;                // false for views that nothing opens, such as controls
  engine::Ref<engine::GameObject> _content;  // switched off while the window is closed
  bool _hasShadow = true;
  engine::Color _shadowColor = ShadowRequest::DefaultColor;

  UiViewState* _state = nullptr;
};

}  // namespace ui
