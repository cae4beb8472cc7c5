// Lets a cart carry passengers: it drives to the right while a passenger stands on it, and turns back when it is
// blocked. A jump does not stop it. When left alone it returns to where it was placed, so that it is never lost for
// good.
//
//   "RideDrive": {"carrier": "#top", "speed": 2}, "RollingDriver": {"wheelBody": "#wheel", "wheel": "#wheel"}
#pragma once

#include "engine/data/fields.h"
#include "world/bodies/body_state_model.h"
#include "world/bodies/carrier_point.h"

namespace world {

class RideDrive final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("carrier", &RideDrive::_carrier),
                             engine::Field("speed", &RideDrive::_speed));
  }

  void Start() override;

 private:
  static constexpr float Patience = 1.2f;  // seconds; longer than a jump

  float ChooseVelocity();
  float Eagerness() const;

  engine::Ref<CarrierPoint> _carrier;
  float _speed = 1;
  std::shared_ptr<BodyStateModel> _state;
  float _way = 1;  // 1 to the right, -1 to the left
  float _aloneFor = Patience, _stuckFor = 0;
};

}  // namespace world
