// For whoever looks around in a scene that is being built: arrow keys and the wheel move an object sideways, such as a
// camera or what one follows. The longer the wheel turns the faster it goes.
#pragma once

#include "engine/data/fields.h"
#include "engine/objects/component.h"

namespace app {

class DebugScrollCamera final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("target", &DebugScrollCamera::_target)); }

  static float SpeedAfter(float seconds, float before);  // as a factor; at exactly 1 s it stays as it was

  void SetTarget(engine::Ref<engine::Transform> target) { _target = target; }
  void Update() override;

 private:
  engine::Ref<engine::Transform> _target;
  float _seconds = 0;  // for which the wheel has turned
  float _still = 1;    // since its last notch
  float _speed = 1;
};

}  // namespace app
