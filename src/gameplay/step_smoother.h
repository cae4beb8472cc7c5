// Physics moves bodies in steps, and frames come between them: what shows a body would tremble. This keeps its object
// where the body above it is on its way from one step to the next.
#pragma once

#include "engine/objects/component.h"

namespace gameplay {

class StepSmoother final : public engine::Component {
 public:
  void FixedUpdate() override;
  void Update() override;

 private:
  engine::Vec2 _before;  // the last step
  double _stepTime = 0;
};

}  // namespace gameplay
