// How a tween's way is spread over its time.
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
  InBack,   // draws back first
  OutBack,  // overshoots
  InOutBack,
  OutElastic,
};

// The part of the way covered after the part `t` of the time; both run from 0 to 1.
float Eased(Ease ease, float t);

}  // namespace engine
