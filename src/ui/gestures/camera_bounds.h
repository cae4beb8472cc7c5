// What keeps cameras over their level or map. The bounds are a rectangle that the level sets (a RectModel), made wide
// enough for the view where the level is smaller, and a form that the kind of camera makes of it.
#pragma once

#include "engine/graphics/virtual_camera.h"
#include "foundation/models/rect_model.h"

namespace ui {

// Stands beside the camera.
class CameraBoundsBase : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("minMargin", &CameraBoundsBase::_minMargin)); }

  void Construct(foundation::RectModel& bounds) { _model = &bounds; }
  void Start() override;

  // The rectangle of cells with its margins. The first cell's middle is at (0, 0).
  engine::Rect ConfinerRect(const engine::Rect& cells) const;

 protected:
  engine::Camera& GetCamera() const { return Get<engine::Camera>(); }

  virtual void OnBoundsRect(const engine::Rect& rect) = 0;
  virtual void OnNoBounds() {}  // there is no level, or no longer

 private:
  foundation::RectModel* _model = nullptr;
  engine::Vec2 _minMargin;  // on each side
};

// Keeps the view of a virtual camera inside a level.
class RectConfinerBounds final : public CameraBoundsBase {
 public:
  static auto Fields() {
    return engine::FieldList(CameraBoundsBase::Fields(), engine::Field("followed", &RectConfinerBounds::_followed));
  }

  // For levels with more than one virtual camera: the one that shows it now.
  void BindCameraSource(const engine::Stream<engine::Ref<engine::VirtualCamera>>& cameras);

 private:
  void OnBoundsRect(const engine::Rect& rect) override;
  void Follow(engine::Ref<engine::VirtualCamera> camera);

  engine::Ref<engine::VirtualCamera> _followed;
  std::vector<engine::Vec2> _polygon;
};

// Beside a virtual camera: when it gets another target, or its target jumps, the view cuts there instead of flying.
class CameraSnapOnJump final : public engine::Component {
 public:
  void LateUpdate() override;

 private:
  engine::Ref<engine::Transform> _target;
  engine::Vec3 _position;
};

}  // namespace ui
