// Keeps cameras over their level or map. The bounds are a rectangle set by the level (a RectModel), widened where the
// level is smaller than the view, and then shaped by the kind of camera.
#pragma once

#include "engine/graphics/virtual_camera.h"
#include "foundation/models/rect_model.h"

namespace ui {

// Belongs on the same object as the camera.
class CameraBoundsBase : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("minMargin", &CameraBoundsBase::_minMargin)); }

  void Construct(foundation::RectModel& bounds) { _model = &bounds; }
  void Start() override;

  // The rectangle of cells with its margins. The centre of the first cell is at (0, 0).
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

  // For levels with more than one virtual camera: `cameras` says which one is active.
  void BindCameraSource(const engine::Stream<engine::Ref<engine::VirtualCamera>>& cameras);

 private:
  void OnBoundsRect(const engine::Rect& rect) override;
  void Follow(engine::Ref<engine::VirtualCamera> camera);

  engine::Ref<engine::VirtualCamera> _followed;
  std::vector<engine::Vec2> _polygon;
};

// Belongs on the same object as a virtual camera: when its target changes or jumps, the view cuts there instead of
// flying.
class CameraSnapOnJump final : public engine::Component {
 public:
  void LateUpdate() override;

 private:
  engine::Ref<engine::Transform> _target;
  engine::Vec3 _position;
};

}  // namespace ui
