// A camera that shows a whole room on every screen, and leans a little towards what it follows: then layers near and
// far move apart, and the room gets its depth.
#pragma once

#include <vector>

#include "engine/data/fields.h"
#include "engine/objects/component.h"

namespace game {

class RoomView final : public engine::Component {
 public:
  struct Layer {
    engine::Ref<engine::Transform> object;
    float share = 0;  // of the camera's way: 1 is endlessly far, below 0 closer than the room

    static auto Fields() {
      return engine::FieldList(engine::Field("object", &Layer::object), engine::Field("share", &Layer::share));
    }
  };

  static auto Fields() {
    return engine::FieldList(engine::Field("least", &RoomView::_least), engine::Field("follow", &RoomView::_followed),
                             engine::Field("lean", &RoomView::_lean), engine::Field("layers", &RoomView::_layers));
  }

  void LateUpdate() override;

 private:
  engine::Vec2 _least{40 / 3.f, 7.5f};  // what is always in view, in units
  engine::Ref<engine::Transform> _followed;
  float _lean = 0.1f;  // share of its way that the camera goes along
  std::vector<Layer> _layers;
  float _speed = 0;
};

}  // namespace game
