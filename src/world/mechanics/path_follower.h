// What a PathMover leads along a path: a plain object, or a body that pushes and carries what it meets.
#pragma once

#include <vector>

#include "engine/data/fields.h"
#include "engine/physics/rigidbody.h"

namespace world {

class PathFollower : public engine::Component {
 public:
  virtual bool IsPhysical() const = 0;  // moved in physics steps instead of frames
  // It is to be there when so many seconds are over.
  virtual void MoveTo(engine::Vec3 position, float seconds) = 0;
  virtual void Teleport(engine::Vec3 position) = 0;
};

class TransformFollower final : public PathFollower {
 public:
  bool IsPhysical() const override { return false; }
  void MoveTo(engine::Vec3 position, float /*seconds*/) override { Teleport(position); }
  void Teleport(engine::Vec3 position) override { GetTransform().SetPosition(position); }
};

class BodyFollower final : public PathFollower {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("attached", &BodyFollower::_attachedBodies)); }

  bool IsPhysical() const override { return true; }
  void MoveTo(engine::Vec3 position, float seconds) override;
  void Teleport(engine::Vec3 position) override;

 private:
  std::vector<engine::Ref<engine::Rigidbody>> _attachedBodies;  // tied to the one beside it: they come along
};

}  // namespace world
