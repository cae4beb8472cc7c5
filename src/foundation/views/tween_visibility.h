// Shows and hides objects by scaling them, with the same easing everywhere. A new animation replaces the last one.
//
//   TweenVisibility::ScaleShow(entry, [] {}, index);      // one after the other, 0.05 s apart
//   TweenVisibility::ScaleHide(*_label, [this] { _label->GetObject().SetActive(false); });
//
// The callbacks run only if the object still exists and no other animation has replaced this one.
#pragma once

#include <functional>

#include "engine/tween/tween.h"

namespace engine {
class Component;
class GameObject;
class Transform;
}  // namespace engine

namespace foundation {

struct TweenVisibility {
  using Callback = std::function<void()>;

  // Activates the object and scales it up from 0.
  static engine::Tween& ScaleShow(engine::GameObject& object, Callback done = nullptr, int index = 0,
                                  float seconds = 0.3f, float step = 0.05f);
  // Scales it down to 0; it stays active. If it is already invisible, nothing happens, and `done` is not called.
  static void ScaleHide(engine::Component& component, Callback done = nullptr, float seconds = 0.3f);
  // Scales from the current size to full size, with an overshoot.
  static engine::Tween& Pop(engine::Transform& transform, Callback done = nullptr, float seconds = 0.5f);
  // Stretches by `strength` tenths, upwards first, and springs back.
  static engine::Tween& Stretch(engine::Transform& transform, Callback peak, Callback done, float strength);
};

}  // namespace foundation
