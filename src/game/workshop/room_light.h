// Lights of a room, and the dark that they open. A light reaches as far as its radius times the scale of its object, so
// that growing and shrinking is a tween like any other.
#pragma once

#include "engine/data/fields.h"
#include "engine/objects/component.h"

namespace game {

class RoomLight final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("radius", &RoomLight::_radius),
                             engine::Field("flicker", &RoomLight::_flicker));
  }
  float Reach() const;

 private:
  float _radius = 3;
  float _flicker = 0.03f;  // how far a flame comes and goes, as a share
};

// Stands beside a Darkness and tells it all lights of the scene.
class RoomDark final : public engine::Component {
 public:
  void LateUpdate() override;
};

}  // namespace game
