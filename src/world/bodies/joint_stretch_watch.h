// Reports when the two ends of the joint on this object are pulled apart. If it has a rope, the rope then breaks for
// good.
//
//   rope.Get<JointStretchWatch>().IsStretched.Changes().Subscribe(*this, [this](bool isStretched) { ... });
#pragma once

#include "engine/data/fields.h"
#include "engine/physics/joint.h"
#include "engine/streams/property.h"

namespace world {

class JointStretchWatch final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("distance", &JointStretchWatch::_stretchDistance),
                             engine::Field("rope", &JointStretchWatch::_rope));
  }

  engine::Property<bool> IsStretched;

  void Awake() override;
  void FixedUpdate() override;

 private:
  float Stretch() const;

  float _stretchDistance = 0.2f;
  engine::Ref<engine::GameObject> _rope;  // has the body at the other end
  engine::Ref<engine::Joint> _joint;
};

}  // namespace world
