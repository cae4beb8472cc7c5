// Dust under the character's feet, when it jumps off and when it is back on the ground.
#pragma once

#include "gameplay/character.h"
#include "gameplay/particles.h"

namespace gameplay {

class CharacterEffectsView final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("takeoff", &CharacterEffectsView::_takeoffDust),
                             engine::Field("ground", &CharacterEffectsView::_groundDust));
  }

  void Wire(const CharacterBody& body);

 private:
  void OnGroundChanged(bool isOnGround);

  engine::Ref<Particles> _takeoffDust, _groundDust;
  bool _isOnGround = false;
  double _lastChange = 0;
};

}  // namespace gameplay
