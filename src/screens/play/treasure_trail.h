// Sparks that fly from a treasure to the panel that counts it, and arrive when its number changes. Belongs on the
// panel's parent.
//
//   "TreasureTrail": {"spark": "#spark"}
#pragma once

#include "board/object_state_registry.h"
#include "engine/ui/graphic.h"
#include "ui/gestures/camera_rig.h"

namespace ui {

class TreasureTrail final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("spark", &TreasureTrail::_pattern)); }

  void Construct(board::LevelObjectStates& level, CameraRig& cameras);

 private:
  void Launch(engine::Vec2 from);
  void Fly(engine::Vec2 from, engine::Vec2 bend, float delay);

  engine::Ref<engine::Image> _pattern;
  CameraRig* _cameras = nullptr;
};

}  // namespace ui
