// How a window opens and closes. It stands beside the view and leads it from state to state; without one a view is
// always open. The kinds are in transition_kinds.h.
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
  virtual void Init() {}  // as the window is designed
  // They call OnShown and OnHidden at the end, at once if it is instant.
  virtual void Show(bool isInstant) = 0;
  virtual void Hide(bool isInstant) = 0;
  void OnShown();
  void OnHidden();

 private:
  void Open(bool isInstant);
  void Close(bool isInstant);

  bool _closesOnStart = true;                // not for what nobody opens, such as controls
  engine::Ref<engine::GameObject> _content;  // switched off while the window is closed
  bool _hasShadow = true;
  engine::Color _shadowColor = ShadowRequest::DefaultColor;

  UiViewState* _state = nullptr;
};

}  // namespace ui
