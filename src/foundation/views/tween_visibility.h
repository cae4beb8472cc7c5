// Shows and hides things by scaling them, with the same swing everywhere. A new animation ends the last one.
//
//   TweenVisibility::ScaleShow(entry, [] {}, index);      // one after the other, 0.05 s apart
//   TweenVisibility::ScaleHide(*_label, [this] { _label->GetObject().SetActive(false); });
//
// What they call when they are done is called only if the object still lives and no other animation took over.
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

  // Activates the object and lets it grow from nothing.
  static engine::Tween& ScaleShow(engine::GameObject& object, Callback done = nullptr, int index = 0,
                                  float seconds = 0.3f, float step = 0.05f);
  // Lets it shrink to nothing; it stays active. One that cannot be seen anyway is left alone, and `done` is not called.
  static void ScaleHide(engine::Component& component, Callback done = nullptr, float seconds = 0.3f);
  // Swings to its full size from whatever it has.
  static engine::Tween& Pop(engine::Transform& transform, Callback done = nullptr, float seconds = 0.5f);
  // Stretches by `strength` tenths, upwards first, and falls back.
  static engine::Tween& Stretch(engine::Transform& transform, Callback peak, Callback done, float strength);
};

}  // namespace foundation
