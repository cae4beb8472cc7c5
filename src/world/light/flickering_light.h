// The flame of a lamp or torch: a light that flickers, together with its glow.
#pragma once

#include <vector>

#include "engine/data/fields.h"
#include "engine/objects/component.h"
#include "world/light/light_source.h"

namespace world {

class LightRegistry;

class FlickeringLight final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using F = FlickeringLight;
    return engine::FieldList(Field("anchor", &F::_anchor), Field("radius", &F::_radius),
                             Field("radiusFlicker", &F::_radiusFlicker), Field("glow", &F::_scaleTarget),
                             Field("glowFlicker", &F::_scaleFlicker));
  }

  void Construct(LightRegistry& registry);

  float Strength = 1;  // 0: extinguished

 private:
  void Tick();
  void FindRoom(const std::vector<LightSource*>& sources);
  static float NextFlicker();  // 0 is calm, 1 the strongest flicker

  engine::Ref<engine::Transform> _anchor;  // where it shines; itself by default
  float _radius = 2;                       // when calm
  float _radiusFlicker = 0.03f;            // the share of it that the strongest flicker takes away
  engine::Ref<engine::Transform> _scaleTarget;
  float _scaleFlicker = 0.3f;

  LightSource _source;
  float _target = 0;
  float _level = 0;  // follows the target smoothly
  float _room = 1;   // how much of its glow fits between its neighbours
  float _glow = 1;   // follows that smoothly
};

}  // namespace world
