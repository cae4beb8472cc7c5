// A body stands as long as any corner of it does, and its picture, which is narrower, would stand on air beside an
// edge. Once it stands still, this brings its object, whose place is at the feet, back to where they find ground.
#pragma once

#include "engine/data/fields.h"
#include "engine/objects/component.h"
#include "engine/objects/layers.h"

namespace gameplay {

class Footing final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("ground", &Footing::_ground)); }

  void Update() override;

 private:
  float FindWay() const;  // to the side, from the middle of the body

  engine::LayerMask _ground;
  float _lastX = 0;
};

}  // namespace gameplay
