// A body stands as long as any of its corners does, so at an edge its narrower picture could stand on air. Once the
// body is still, this moves its own object, whose origin is at the feet, back over solid ground.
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
