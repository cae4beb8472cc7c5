/*
 * Builds the scale animations that views share. ScaleShow, ScaleHide and Pop first kill the tweens
 * of the transform, so that two of them never pull at the scale together, and then start one tween
 * that carries the caller's callback.
 */
#include "foundation/views/tween_visibility.h"

#include "engine/objects/component.h"
#include "engine/tween/transform_tweens.h"

namespace foundation {

using namespace engine;

Tween& TweenVisibility::ScaleShow(GameObject& object, Callback done, int index, float seconds, float step) {
  auto& transform = object.GetTransform();
  KillTweens(transform);
  // Set before the activation, so the object does not appear at its old size while it waits for
  // its delay.
  transform.SetLocalScale({0, 0});
  object.SetActive(true);
  // The delay grows with the index: index 2 with a step of 0.05 waits 0.1 s.
  return ScaleTo(transform, 1, seconds)
      .SetDelay(static_cast<float>(index) * step)
      .SetEase(Ease::OutBack)
      .OnComplete(std::move(done));
}

void TweenVisibility::ScaleHide(Component& component, Callback done, float seconds) {
  auto& transform = component.GetTransform();
  if (!component.GetObject().IsActive() || transform.LocalScale().x < 0.01f) return;
  KillTweens(transform);
  ScaleTo(transform, 0, seconds).SetEase(Ease::InBack).OnComplete(std::move(done));
}

Tween& TweenVisibility::Pop(Transform& transform, Callback done, float seconds) {
  KillTweens(transform);
  return ScaleTo(transform, 1, seconds).SetEase(Ease::OutBack).OnComplete(std::move(done));
}

Tween& TweenVisibility::Stretch(Transform& transform, Callback peak, Callback done, float strength) {
  constexpr float Up = 0.15f, Down = 0.3f, Lag = 0.1f;
  // A strength of 3 gives a peak scale of 1.3.
  const float scale = strength * 0.1f + 1;
  auto& both = NewSequence(transform);
  // Insert counts from the start of the sequence, so the width overlaps the height: the height
  // peaks at 0.15 s and is back at 0.45 s, the width peaks at 0.25 s and is back at 0.55 s.
  both.Append(ScaleYTo(transform, scale, Up).SetEase(Ease::OutSine).OnComplete(std::move(peak)))
      .Append(ScaleYTo(transform, 1, Down).SetEase(Ease::OutBack))
      .Insert(Lag, ScaleXTo(transform, scale, Up).SetEase(Ease::OutSine))
      .Insert(Lag + Up, ScaleXTo(transform, 1, Down).SetEase(Ease::OutBack));
  return both.OnComplete(std::move(done));
}

}  // namespace foundation
