// Makes a platform, belt or roller carry what touches its trigger: the driver of such a body moves it relative to the
// carrier, and pushes the carrier the other way.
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
  Rotating,  // what stands on a roller moves twice as fast as its axis, and turns it by walking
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

  engine::Subject<engine::Collider*> Boarded;  // the collider of a new passenger
  bool IsCarrying() const { return !_carried.IsEmpty(); }

  void Awake() override;
  void OnDestroy() override;
  void OnTriggerEnter(engine::Collider& other) override;
  void OnTriggerExit(engine::Collider& other) override;

 private:
  engine::Vec2 CurrentVelocity() const;
  void ApplyPush(float push) const;

  engine::Ref<engine::Rigidbody> _velocitySource;  // by default the body on this object
  engine::Ref<engine::Rigidbody> _driveBody;       // receives the pushes; may be absent
  CarrierMode _mode = CarrierMode::Linear;

  std::shared_ptr<foundation::TrackedPoint> _point;
  engine::Property<engine::Vec2> _velocity;
  engine::Held<bool> _isAtRest{*this, _velocity.Select([](engine::Vec2 velocity) {
                                 return std::abs(velocity.x) + std::abs(velocity.y) < 0.05f;
                               })};
  TouchList<foundation::TrackedPointSelection> _carried;
};

}  // namespace world
