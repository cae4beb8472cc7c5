// How a tween's progress is spread over its duration.
#pragma once

namespace engine {

enum class Ease {
  Linear,
  InSine,
  OutSine,
  InOutSine,
  InQuad,
  OutQuad,
  InOutQuad,
  InCubic,
  OutCubic,
  InOutCubic,
  InQuart,
  OutQuart,
  OutExpo,
  InBack,   // pulls back first
  OutBack,  // overshoots
  InOutBack,
  OutElastic,
};

// The progress after the fraction `t` of the time; both run from 0 to 1.
float Eased(Ease ease, float t);

}  // namespace engine
