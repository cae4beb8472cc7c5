// Small pictures that fly up and fade: dust under the character's feet, bubbles behind it in flight.
//
//   "Particles": {"pictures": ["pictures/effects/dust_1"], "burst": 6, "area": [0.3, 0.05], "way": [0.4, 0.2]}
#pragma once

#include <vector>

#include "engine/graphics/sprite_renderer.h"

namespace gameplay {

class Particles final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using P = Particles;
    return engine::FieldList(Field("pictures", &P::_pictures), Field("color", &P::_color), Field("order", &P::_order),
                             Field("burst", &P::_burst), Field("rate", &P::_rate), Field("seconds", &P::_seconds),
                             Field("area", &P::_area), Field("way", &P::_way), Field("from", &P::_startScale),
                             Field("to", &P::_endScale));
  }

  void Play();                         // a burst, then more at its rate
  void Stop() { _isPlaying = false; }  // those already in the air fade by themselves

  void Update() override;

 private:
  void Emit();

  std::vector<engine::Ref<engine::Sprite>> _pictures;
  engine::Color _color;
  int _order = 0;
  int _burst = 0;
  float _rate = 0;  // a second
  float _seconds = 0.6f;
  engine::Vec2 _area{0.3f, 0.05f};  // half the size of the area where they start
  engine::Vec2 _way{0.3f, 0.2f};    // how far they go: outwards and up
  float _startScale = 0.2f, _endScale = 0.6f;

  bool _isPlaying = false;
  float _due = 0;  // particles
};

}  // namespace gameplay
