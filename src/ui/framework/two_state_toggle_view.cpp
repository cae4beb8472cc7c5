/*
 * Switches between two objects and lets the one for "on" pop up in real time, so even during a
 * pause.
 */
#include "ui/framework/two_state_toggle_view.h"

#include "engine/assets/component_type.h"
#include "engine/tween/transform_tweens.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(TwoStateToggleView);

void TwoStateToggleView::SetState(bool isOn) {
  _isOn = isOn;
  _onObject->SetActive(isOn);
  _offObject->SetActive(!isOn);

  auto& shown = _onObject->GetTransform();
  // Otherwise the endless yoyo from an earlier call would fight the new tween.
  KillTweens(shown);
  if (!isOn) return;
  shown.SetLocalScale({0, 0});
  ScaleTo(shown, 1, 0.5f).SetEase(Ease::OutBack).SetRealTime().OnComplete([&shown] {
    ScaleTo(shown, 1.05f, 1).SetLoops(-1, LoopStyle::Yoyo);
  });
}

}  // namespace ui
