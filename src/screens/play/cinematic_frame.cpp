/*
 * Drives the bars and the controls from one value, _amount: 0 means no bars and usable controls, 1
 * means full bars and invisible controls. Changes of the bound property reach Animate, which sets
 * the value at once or tweens it through Apply.
 */
#include "screens/play/cinematic_frame.h"

#include "engine/assets/component_type.h"
#include "foundation/models/reactive_state_model.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(CinematicFrame);

void CinematicFrame::Construct(foundation::ReactiveStateModel& controls) {
  // Must be read before the first Apply, which overwrites these anchors.
  _topBarMinY = _topBar->AnchorMin().y;
  _bottomBarMaxY = _bottomBar->AnchorMax().y;
  // Bind clears _binding, so the one-time subscription below has to come after it.
  Bind(controls.Visible);
  // Instant the first time: the shutter is about to open, and players would see the controls fade.
  controls.Visible.Changes().Take(1).Subscribe(_binding, [this](bool isHidden) { Animate(isHidden, true); });
}

void CinematicFrame::Bind(const ReadOnlyProperty<bool>& isHidden) {
  _binding.Clear();
  Animate(isHidden.Value(), true);
  isHidden.Changes().Subscribe(_binding, [this](bool isNowHidden) { Animate(isNowHidden, false); });
}

void CinematicFrame::Animate(bool isHidden, bool isInstant) {
  Kill(_tween);
  const float end = isHidden ? 0 : 1;
  if (isInstant) return Apply(end);
  // The time is proportional to the distance left.
  _tween = TweenTo<float>(
               *this, [this] { return _amount; }, [this](float amount) { Apply(amount); }, end,
               _duration * std::abs(end - _amount))
               .SetEase(isHidden ? Ease::InCubic : Ease::OutCubic)
               .SetRealTime();
}

void CinematicFrame::Apply(float amount) {
  _amount = amount;
  _topBar->GetObject().SetActive(amount > 0);
  _bottomBar->GetObject().SetActive(amount > 0);
  // With the top bar's lower anchor at 0.9, an amount of 0.5 puts it at 0.95, half the bar's
  // height.
  _topBar->SetAnchors({0, 1 - (1 - _topBarMinY) * amount}, _topBar->AnchorMax());
  _bottomBar->SetAnchors(_bottomBar->AnchorMin(), {1, _bottomBarMaxY * amount});
  // Controls respond only once the bars are completely gone, not while they are still fading in.
  _content->SetBlocksHits(amount <= 0);
  _content->SetInteractable(amount <= 0);
  _content->SetAlpha(1 - amount);
}

}  // namespace ui
