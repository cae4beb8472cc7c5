// Bodies that hurt what they touch with a trigger: everything that can be hit, or only what they fall onto.
#pragma once

#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"
#include "engine/streams/subject.h"
#include "world/bodies/touch_list.h"
#include "world/bodies/velocity_history.h"
#include "world/hits/hit_receiver.h"

namespace world {

// Hits each target once per touch, however many colliders are involved. Does nothing while disabled.
class ContactHitDealer final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using D = ContactHitDealer;
    return engine::FieldList(
        Field("body", &D::_body), Field("onlyFalling", &D::_isOnlyFalling), Field("onlyBelow", &D::_isOnlyBelow),
        Field("kind", &D::_hitKind, engine::SavedAs<engine::ByName>), Field("value", &D::_hitValue));
  }

  engine::Subject<engine::Unit> HitCallback;  // only for hits that count: not on targets that are sheltered or immune

  void Awake() override;
  void OnTriggerEnter(engine::Collider& other) override;
  void OnTriggerExit(engine::Collider& other) override { _touching.Remove(other.Id()); }

 private:
  bool PassesFall() const;
  bool PassesAngle(const engine::Transform& other) const;

  engine::Ref<engine::Rigidbody> _body;  // by default the one on this object
  bool _isOnlyFalling = false;
  bool _isOnlyBelow = false;  // only what is below it
  HitKind _hitKind = HitKind::None;
  int _hitValue = 1;
  TouchList<HitReceiverModel> _touching;
};

// Hits what the body lands on, with the height of the fall.
class StompHitDealer final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("body", &StompHitDealer::_body), Field("value", &StompHitDealer::_hitValue));
  }

  void Awake() override;
  void OnTriggerEnter(engine::Collider& other) override;

 private:
  engine::Ref<engine::Rigidbody> _body;  // by default the one on this object
  int _hitValue = 1;
  VelocityHistory _falls{4};  // by the time of the contact, the body may have been stopped already
};

}  // namespace world
