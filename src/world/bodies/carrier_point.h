// Makes a platform, belt or roller carry what touches its trigger: the driver of such a body moves relative to it and
// pushes it back.
#pragma once

#include <memory>

#include "engine/base/enum_names.h"
#include "engine/data/fields.h"
#include "engine/physics/rigidbody.h"
#include "engine/streams/property.h"
#include "engine/streams/subject.h"
#include "foundation/bodies/tracked_point.h"
#include "world/bodies/touch_list.h"

namespace world {

enum class CarrierMode {
  Linear,
  Rotating,  // what stands on a roller moves twice as fast as its middle, and turns it by its steps
};
constexpr auto NamesOf(CarrierMode) {
  return std::to_array<engine::EnumName<CarrierMode>>(
      {{CarrierMode::Linear, "linear"}, {CarrierMode::Rotating, "rotating"}});
}

class CarrierPoint final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using C = CarrierPoint;
    return engine::FieldList(Field("velocitySource", &C::_velocitySource), Field("driveBody", &C::_driveBody),
                             Field("mode", &C::_mode, engine::SavedAs<engine::ByName>));
  }

  engine::Subject<engine::Collider*> Boarded;  // somebody more is carried, who touches it with this
  bool IsCarrying() const { return !_carried.IsEmpty(); }

  void Awake() override;
  void OnDestroy() override;
  void OnTriggerEnter(engine::Collider& other) override;
  void OnTriggerExit(engine::Collider& other) override;

 private:
  engine::Vec2 CurrentVelocity() const;
  void ApplyPush(float push) const;

  engine::Ref<engine::Rigidbody> _velocitySource;  // the body beside it, unless a file names another
  engine::Ref<engine::Rigidbody> _driveBody;       // takes the pushes; may be absent
  CarrierMode _mode = CarrierMode::Linear;

  std::shared_ptr<foundation::TrackedPoint> _point;
  engine::Property<engine::Vec2> _velocity;
  engine::Held<bool> _isAtRest{*this, _velocity.Select([](engine::Vec2 velocity) {
                                 return std::abs(velocity.x) + std::abs(velocity.y) < 0.05f;
                               })};
  TouchList<foundation::TrackedPointSelection> _carried;
};

}  // namespace world
