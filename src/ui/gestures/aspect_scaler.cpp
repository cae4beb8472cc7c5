/*
 * Scales an object by the screen's aspect, checked each frame but applied only when it has
 * changed.
 */
#include "ui/gestures/aspect_scaler.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/base/log.h"
#include "engine/graphics/screen.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(AspectScaler);

// Evaluate searches by halves and needs ascending aspects.
void AspectScaler::Awake() { std::ranges::stable_sort(_breakpoints, {}, &AspectBreakpoint::aspect); }

void AspectScaler::Apply() {
  const float aspect = Screen::Aspect();
  if (_breakpoints.empty() || aspect == _aspect) return;
  _aspect = aspect;
  const float scale = Evaluate(aspect);
  GetTransform().SetLocalScale({scale, scale});
}

float AspectScaler::Evaluate(float aspect) const {
  if (_breakpoints.empty()) {
    Log::Error("\"{}\" has no breakpoints to be scaled by", Name());
    return 1;
  }
  const auto above = std::ranges::lower_bound(_breakpoints, aspect, {}, &AspectBreakpoint::aspect);
  if (above == _breakpoints.begin()) return above->scale;
  const auto below = above - 1;
  if (above == _breakpoints.end()) return below->scale;
  // With scales 0.8 at aspect 1.5 and 1 at aspect 2, an aspect of 1.75 lies halfway and gives 0.9.
  // Beyond either end, the nearest scale holds.
  return Lerp(below->scale, above->scale, InverseLerp(below->aspect, above->aspect, aspect));
}

}  // namespace ui
