// Crates, and the shaft that they come through.
#pragma once

#include <vector>

#include "engine/audio/audio_source.h"
#include "engine/graphics/sprite_renderer.h"
#include "engine/ui/controls.h"

namespace game {

// Lands with a thud and dust; heavy landings shake the lamps.
class Crate final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("thuds", &Crate::_thuds)); }

  float FallSpeed() const { return _fallSpeed; }  // before what it has just touched
  void Vanish();

  void FixedUpdate() override;
  void OnContactEnter(const engine::Contact& contact) override;

 private:
  std::vector<engine::Ref<engine::AudioClip>> _thuds;
  float _fallSpeed = 0;
};

// Drops a crate at each press of its button. When there are too many, the oldest goes.
class CrateShaft final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("button", &CrateShaft::_button), Field("crate", &CrateShaft::_pattern),
                             Field("pictures", &CrateShaft::_pictures), Field("most", &CrateShaft::_most));
  }

  void Start() override;

 private:
  void Drop();

  engine::Ref<engine::Button> _button;
  engine::Ref<Crate> _pattern;
  std::vector<engine::Ref<engine::Sprite>> _pictures;
  int _most = 12;
  std::vector<engine::Ref<Crate>> _crates;  // oldest first
};

}  // namespace game
