// Dust under the character's feet, when it jumps off and when it is back on the ground; stars when it is beaten.
#pragma once

#include "gameplay/character.h"
#include "gameplay/particles.h"

namespace gameplay {

class CharacterEffectsView final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("takeoff", &CharacterEffectsView::_takeoffDust),
                             engine::Field("ground", &CharacterEffectsView::_groundDust),
                             engine::Field("stars", &CharacterEffectsView::_stars));
  }

  void Wire(const CharacterBody& body);

 private:
  void OnGroundChanged(bool isOnGround);

  engine::Ref<Particles> _takeoffDust, _groundDust, _stars;
  bool _isOnGround = false;
  double _lastChange = 0;
};

}  // namespace gameplay
