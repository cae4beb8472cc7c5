// Fades sprites, texts, groups of controls: anything Fadable. The component itself is the tween's target.
#pragma once

#include "engine/objects/component.h"
#include "engine/objects/fadable.h"
#include "engine/tween/tween.h"

namespace engine {

template <class T>
  requires std::derived_from<T, Component> && std::derived_from<T, Fadable>
Tween& FadeTo(T& target, float alpha, float seconds) {
  Fadable& fadable = target;
  return TweenTo<float>(
      target, [&fadable] { return fadable.Alpha(); }, [&fadable](float a) { fadable.SetAlpha(a); }, alpha, seconds);
}

}  // namespace engine
