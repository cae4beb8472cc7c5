/*
 * Turns a fraction of time into a fraction of progress, with one formula per curve and no state.
 * Out curves such as OutQuad mirror their In curve by way of `rest`.
 */
#include "engine/tween/ease.h"

#include <cmath>

#include "engine/base/maths.h"

namespace engine {
namespace {

constexpr float Overshoot = 1.70158f;

// Negative below t = overshoot / (overshoot + 1), about 0.63 for Overshoot, where it sinks to
// about -0.1.
float InBack(float t, float overshoot) { return t * t * ((overshoot + 1) * t - overshoot); }

}  // namespace

float Eased(Ease ease, float t) {
  const float rest = 1 - t;
  // The curve at half size, then its mirror image: InOutQuad gives 0.125 at 0.25 and 0.875 at
  // 0.75.
  const auto inOut = [t](auto in) { return t < 0.5f ? in(2 * t) / 2 : 1 - in(2 - 2 * t) / 2; };
  switch (ease) {
    case Ease::Linear:
      return t;
    case Ease::InSine:
      return 1 - std::cos(t * Pi / 2);
    case Ease::OutSine:
      return std::sin(t * Pi / 2);
    case Ease::InOutSine:
      return (1 - std::cos(t * Pi)) / 2;
    case Ease::InQuad:
      return t * t;
    case Ease::OutQuad:
      return 1 - rest * rest;
    case Ease::InOutQuad:
      return inOut([](float x) { return x * x; });
    case Ease::InCubic:
      return t * t * t;
    case Ease::OutCubic:
      return 1 - rest * rest * rest;
    case Ease::InOutCubic:
      return inOut([](float x) { return x * x * x; });
    case Ease::InQuart:
      return t * t * t * t;
    case Ease::OutQuart:
      return 1 - rest * rest * rest * rest;
    case Ease::OutExpo:
      // At 1 the formula alone would stay 2^-10 short of the end.
      return t >= 1 ? 1 : 1 - std::exp2(-10 * t);
    case Ease::InBack:
      return InBack(t, Overshoot);
    case Ease::OutBack:
      return 1 - InBack(rest, Overshoot);
    case Ease::InOutBack:
      return inOut([](float x) { return InBack(x, Overshoot * 1.525f); });
    case Ease::OutElastic:
      if (t <= 0 || t >= 1) return t <= 0 ? 0 : 1;
      return 1 + std::exp2(-10 * t) * std::sin((t - 0.075f) * 2 * Pi / 0.3f);
  }
  return t;
}

}  // namespace engine
