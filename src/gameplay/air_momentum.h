// Whether the character keeps its speed in the air after the player lets go of the stick: only if they let go soon
// after the jump and do not steer again.
#pragma once

#include "engine/base/maths.h"
#include "gameplay/character.h"

namespace gameplay {

class AirMomentum {
 public:
  // In seconds: how long the player may hold the present direction or take to choose a first one (`limit`), and how
  // long they may then hold that one (`turnWindow`).
  AirMomentum(Direction direction, float limit, float turnWindow)
      : _turnWindow(turnWindow), _direction(direction), _limit(limit) {}

  void Update(Direction direction, float seconds) {
    _elapsed += seconds;
    bool isSteady = direction == _direction && _elapsed < _limit;
    if (direction != Direction::None && _direction == Direction::None && _elapsed < _limit) {
      _elapsed = 0;
      _direction = direction;
      _limit = _turnWindow;
      isSteady = _limit > 0;
    }
    _isHolding = _isHolding && isSteady;
    if (!_isHolding && direction != Direction::None) _isValid = false;
  }

  bool IsValid() const { return _isValid; }
  float Remaining() const { return _isHolding ? engine::Max(0.f, _limit - _elapsed) : 0; }

 private:
  float _turnWindow;
  Direction _direction;
  float _limit;
  float _elapsed = 0;
  bool _isHolding = true;
  bool _isValid = true;
};

}  // namespace gameplay
