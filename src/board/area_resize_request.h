// How far a level is to grow, or with negative numbers shrink, on its sides. It grows up to 40 cells and shrinks down
// to 5: a number that goes beyond is dropped, and the second one also when both together do.
#pragma once

#include "engine/base/vec.h"

namespace board {

class AreaResizeRequest {
 public:
  AreaResizeRequest() = default;  // leaves it as it is
  AreaResizeRequest(engine::Vec2Int size, engine::Vec2Int first, engine::Vec2Int second)
      : FirstDelta(Allowed(size, first)), SecondDelta(Allowed(size + FirstDelta, Allowed(size, second))) {}

  engine::Vec2Int FirstDelta;   // on the left and below
  engine::Vec2Int SecondDelta;  // on the right and above

 private:
  static constexpr int Allowed(int size, int delta) {
    const int next = size + delta;
    return (delta < 0 ? next >= 5 : next <= 40) ? delta : 0;  // the game has larger ones, which can shrink
  }
  static constexpr engine::Vec2Int Allowed(engine::Vec2Int size, engine::Vec2Int delta) {
    return {Allowed(size.x, delta.x), Allowed(size.y, delta.y)};
  }
};

}  // namespace board
