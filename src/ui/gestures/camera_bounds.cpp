/*
 * Turns the level's rectangle of cells into bounds for a camera, and cuts the view when a camera's
 * target jumps.
 */
#include "ui/gestures/camera_bounds.h"

#include "engine/assets/component_type.h"
#include "foundation/cells/grid_coords.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(RectConfinerBounds);
REGISTER_COMPONENT(CameraSnapOnJump);

void CameraBoundsBase::Start() {
  _model->Value.Subscribe(*this, [this](const Rect& cells) {
    // An empty rectangle means that there is no level.
    if (cells.width * cells.height > 0) {
      OnBoundsRect(ConfinerRect(cells));
    } else {
      OnNoBounds();
    }
  });
}

Rect CameraBoundsBase::ConfinerRect(const Rect& cells) const {
  const Camera& camera = GetCamera();
  const float halfHeight = camera.OrthographicSize();
  // Widens the bounds to at least the size of the view. For 4 x 4 cells, half height 5, aspect 2
  // and no minimum, the margins are 10 - 2 = 8 and 5 - 2 = 3, which makes 20 x 10, exactly the
  // view.
  const Vec2 margin{Max(_minMargin.x, camera.Aspect() * halfHeight - cells.width / 2),
                    Max(_minMargin.y, halfHeight - cells.height / 2)};
  const Vec2 low = cells.Low() - margin - Vec2{0.5f, 0.5f};
  return Rect::FromCorners(low, low + cells.Size() + margin * 2);
}

void RectConfinerBounds::BindCameraSource(const Stream<Ref<VirtualCamera>>& cameras) {
  cameras.Subscribe(*this, [this](const Ref<VirtualCamera>& camera) { Follow(camera); });
}

void RectConfinerBounds::OnBoundsRect(const Rect& rect) {
  const auto corners = foundation::GridCoords::GetRectCorners(rect);
  _polygon.assign(corners.begin(), corners.end());
  // The camera was given the old polygon, so it has to be handed the new one.
  Follow(_followed);
}

void RectConfinerBounds::Follow(Ref<VirtualCamera> camera) {
  _followed = camera;
  if (camera) camera->SetBounds(_polygon);
}

void CameraSnapOnJump::LateUpdate() {
  constexpr float Jump = 2;  // in one frame
  auto& camera = Get<VirtualCamera>();
  const auto target = camera.Follow();
  // Without a target the last position stands, so the distance is 0.
  const Vec3 position = target ? target->Position() : _position;
  const bool hasJumped = !(target == _target) || Distance(position, _position) >= Jump;
  _target = target;
  _position = position;
  if (hasJumped) camera.Cut();
}

}  // namespace ui
