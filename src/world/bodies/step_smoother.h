// Physics moves bodies in steps, and frames come between them: what shows a body would tremble. This keeps its object
// where the body above it is on its way from one step to the next, and turned as far. It moves its object itself, so
// what else shakes or turns the picture works on one below.
#pragma once

#include "engine/objects/component.h"

namespace world {

class StepSmoother final : public engine::Component {
 public:
  void OnEnable() override { NoteStep(); }
  void FixedUpdate() override { NoteStep(); }
  void Update() override;

 private:
  void NoteStep();

  // Of the body, before the last step.
  engine::Vec3 _place;
  float _angle = 0;
  double _stepTime = 0;
};

}  // namespace world
