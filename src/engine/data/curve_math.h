// The area under a curve: the distance covered, if the curve gives the speed.
#pragma once

#include "engine/base/errors.h"
#include "engine/data/curve.h"

namespace engine {

class CurveMath {
 public:
  // Sums steps of `step`, each with the curve's value at its start.
  static float Integrate(const Curve& curve, float step) {
    if (!(step > 0)) throw OutOfRangeError("the steps to integrate a curve must be above 0");
    float sum = 0;
    for (int i = 0; static_cast<float>(i) * step < curve.EndTime(); ++i) {
      sum += curve.At(static_cast<float>(i) * step) * step;
    }
    return sum;
  }
};

}  // namespace engine
