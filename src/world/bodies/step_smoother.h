// Physics moves bodies in steps, with frames in between, so the picture of a body would tremble. This component
// interpolates: it keeps its object where the parent body is between its last two steps, rotation included. It moves
// the object itself, so anything else that shakes or turns the picture must work on a child.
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

  // The state of the body before the last step.
  engine::Vec3 _place;
  float _angle = 0;
  double _stepTime = 0;
};

}  // namespace world
