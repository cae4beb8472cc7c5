// Edits a spatial parameter directly in the world: a place, an area, a path. Each such parameter of every placed thing
// has a gizmo. It can only be grabbed while it is shown, and is pale otherwise.
//
//   class PointOffsetGizmo final : public ParamGizmo {
//     bool Setup(foundation::ParamDefinition& param) override;  // binds its handles; false: it cannot
//     void Refresh() override;                                  // IsShown or CanEdit has changed
//   };
#pragma once

#include "screens/param_editors/param_editor.h"
#include "ui/gestures/camera_rig.h"
#include "world/placing/world_entity.h"

namespace ui {

class ParamGizmo : public engine::Component {
 public:
  // Destroyed with the object.
  void Init(foundation::ParamDefinition& param, world::WorldEntity& object, CameraRig& cameras,
            const engine::Stream<bool>& isShown);

 protected:
  static constexpr engine::Color ActiveColor{0.48f, 0.73f, 0.83f}, IdleColor{0.4f, 0.4f, 0.4f};

  virtual bool Setup(foundation::ParamDefinition& param) = 0;
  virtual void Refresh() {}

  bool IsShown() const { return _isShown; }
  bool CanEdit() const { return _isShown && !_isLocked; }
  const engine::Color& GetColor() const { return _isShown ? ActiveColor : IdleColor; }
  CameraRig& Cameras() const { return *_cameras; }
  const engine::ReadOnlyProperty<engine::Vec3>& ObjectPosition() const { return _object->WorldPosition(); }

  // Rounds to the nearest multiples, halves to the even ones; a step of 0 changes nothing.
  static engine::Vec2 Snap(engine::Vec2 point, float step);

 private:
  engine::Ref<world::WorldEntity> _object;
  CameraRig* _cameras = nullptr;
  bool _isShown = false, _isLocked = false;
};

}  // namespace ui
