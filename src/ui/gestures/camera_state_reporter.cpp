/*
 * Copies the position and size of the object's virtual camera into the shared holder in each late
 * update.
 */
#include "ui/gestures/camera_state_reporter.h"

#include "engine/assets/component_type.h"
#include "engine/graphics/virtual_camera.h"

namespace ui {

REGISTER_COMPONENT(CameraStateReporter);

void CameraStateReporter::LateUpdate() {
  const auto& camera = Get<engine::VirtualCamera>();
  _state->Position.Set(camera.Position());
  _state->OrthographicSize.Set(camera.OrthographicSize());
}

}  // namespace ui
