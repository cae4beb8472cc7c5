// Keeps a control above a point of the world, however the camera moves and zooms. The control must be on a canvas of
// the overlay camera.
//
//   marker.Bind(door.WorldPosition(), rig);
#pragma once

#include <optional>

#include "ui/gestures/camera_rig.h"

namespace ui {

class WorldAnchoredElement : public engine::Component {
 public:
  // Ends any earlier binding. `angles` rotate it relative to its present rotation.
  void Bind(const engine::Stream<engine::Vec3>& positions, CameraRig& rig,
            const std::optional<engine::Stream<float>>& angles = {});

 private:
  void PlaceAt(const CameraRig& rig, engine::Vec2 point);

  engine::Scope _subscriptions{*this};
};

}  // namespace ui
