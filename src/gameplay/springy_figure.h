// Squashes its object for a moment on landing, stretches it on a jump, and plays the sounds of landings. The object's
// origin must be at the feet.
#pragma once

#include "app/sound/audio_service.h"
#include "gameplay/character.h"

namespace gameplay {

class SpringyFigure final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("sounds", &SpringyFigure::_sounds)); }

  void Wire(const CharacterBody& body);

  void Update() override;

 private:
  void Land(float height);

  engine::Ref<app::AudioService> _sounds;
  float _stretch = 0, _stretching = 0;  // as shares of its height, and per second
};

}  // namespace gameplay
