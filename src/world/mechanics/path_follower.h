// An object that a PathMover moves along a path: a plain one, or a body that pushes and carries what it meets.
#pragma once

#include <vector>

#include "engine/data/fields.h"
#include "engine/physics/rigidbody.h"

namespace world {

class PathFollower : public engine::Component {
 public:
  virtual bool IsPhysical() const = 0;  // moved in physics steps instead of frames
  // It should arrive after this many seconds.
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
  std::vector<engine::Ref<engine::Rigidbody>> _attachedBodies;  // tied to the one on this object
};

}  // namespace world
