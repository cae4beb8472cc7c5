// Lets a cart take people along: it drives while somebody stands on it, and back once it gets no further. A jump does
// not stop it. Whoever gets off finds it again where he left it.
//
//   "RideDrive": {"carrier": "#top", "speed": 2}, "RollingDriver": {"wheelBody": "#wheel", "wheel": "#wheel"}
#pragma once

#include "engine/data/fields.h"
#include "world/body_state_model.h"
#include "world/carrier_point.h"

namespace world {

class RideDrive final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("carrier", &RideDrive::_carrier),
                             engine::Field("speed", &RideDrive::_speed));
  }

  void Start() override;

 private:
  static constexpr float Patience = 0.8f;  // seconds; longer than a jump

  void Drive();

  engine::Ref<CarrierPoint> _carrier;
  float _speed = 1;  // to the right
  std::shared_ptr<BodyStateModel> _state;
  float _emptyFor = Patience, _stuckFor = 0;
};

}  // namespace world
