// Keeps a mark, such as a shadow, on the ground below an object that hangs or flies. The mark is the first sprite among
// the object's children; it fades when the ground is too far away, and while it moves to other ground.
#pragma once

#include "engine/data/fields.h"
#include "engine/graphics/sprite_renderer.h"
#include "engine/objects/layers.h"
#include "engine/tween/tween.h"

namespace world {

class GroundFollower final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("offset", &GroundFollower::_standOffset),
                             engine::Field("ground", &GroundFollower::_groundLayers));
  }

  void Awake() override;
  void Start() override;

 private:
  enum class State { Hidden, Shown, Hiding };

  void Tick();
  float FindGround(engine::Vec2 from) const;
  void Show();
  void Hide();

  float _standOffset = 0.05f;  // above the ground
  engine::LayerMask _groundLayers;

  engine::Ref<engine::SpriteRenderer> _visual;
  engine::Ref<engine::Tween> _fade;
  State _state = State::Hidden;
  float _groundY = 0;  // as last found
  float _standY = 0;   // where the mark stands
};

}  // namespace world
