// Dust under the character's feet when it jumps and when it lands; stars when it is beaten.
#pragma once

#include "foundation/cells/direction.h"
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

  // The cell to the left or right of a point, or below it. Throws ArgumentError for any other direction.
  static engine::Vec2Int CellBeside(engine::Vec2 point, foundation::Direction direction);

 private:
  void OnGroundChanged(bool isOnGround);

  engine::Ref<Particles> _takeoffDust, _groundDust, _stars;
  bool _isOnGround = false;
  double _lastChange = 0;
};

}  // namespace gameplay
