// What lands is pressed flat for a moment, what jumps off stretches. This does so to its object, whose feet stand at
// its place, and lets landings be heard.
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
  float _stretch = 0, _stretching = 0;  // parts of its height, and their change in a second
};

}  // namespace gameplay
