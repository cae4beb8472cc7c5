// Moves a camera: it follows a target smoothly and stays inside an area. If several are enabled, the last one enabled
// drives the camera. When enabled, it cuts to its target at once. The scale of its object enlarges the view.
#pragma once

#include <vector>

#include "engine/graphics/camera.h"

namespace engine {

class VirtualCamera final : public Component {
 public:
  static auto Fields() {
    return FieldList(Field("camera", &VirtualCamera::_camera), Field("follow", &VirtualCamera::_target),
                     Field("size", &VirtualCamera::_orthographicSize), Field("offset", &VirtualCamera::_offset),
                     Field("smoothing", &VirtualCamera::_smoothing));
  }

  // Absent: Camera::Main.
  void SetCamera(Ref<Camera> camera) { _camera = camera; }

  Ref<Transform> Follow() const { return _target; }
  void SetFollow(Ref<Transform> target) { _target = target; }
  void SetOffset(Vec2 offset) { _offset = offset; }  // from the target to the middle of the view
  float OrthographicSize() const;
  void SetOrthographicSize(float size) { _orthographicSize = size; }

  // Keeps the view inside this polygon in the world, or in its middle where it is smaller. Empty: no limits.
  void SetBounds(std::vector<Vec2> polygon) { _bounds = std::move(polygon); }

  // The centre of the view after this frame's late update, even while another one drives the camera.
  Vec3 Position() const { return _position; }
  void Cut() { _cuts = true; }

  void OnEnable() override;
  void OnDisable() override;
  void LateUpdate() override;

 private:
  Vec2 Confined(Vec2 middle, float aspect) const;

  Ref<Camera> _camera;
  Ref<Transform> _target;
  float _orthographicSize = 5;
  Vec2 _offset;
  float _smoothing = 0.15f;
  std::vector<Vec2> _bounds;
  Vec3 _position;
  Vec2 _velocity;
  bool _cuts = true;
};

}  // namespace engine
