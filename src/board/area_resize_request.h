// The number of cells by which a level grows on each side; negative numbers shrink it. It can grow to 40 cells and
// shrink to 5: a number that would go beyond is dropped, and so is the second one if only both together would.
#pragma once

#include "engine/base/vec.h"

namespace board {

class AreaResizeRequest {
 public:
  AreaResizeRequest() = default;  // no change
  AreaResizeRequest(engine::Vec2Int size, engine::Vec2Int first, engine::Vec2Int second)
      : FirstDelta(Allowed(size, first)), SecondDelta(Allowed(size + FirstDelta, Allowed(size, second))) {}

  engine::Vec2Int FirstDelta;   // on the left and at the bottom
  engine::Vec2Int SecondDelta;  // on the right and at the top

 private:
  static constexpr int Allowed(int size, int delta) {
    const int next = size + delta;
    return (delta < 0 ? next >= 5 : next <= 40) ? delta : 0;  // the game has larger levels, which can shrink
  }
  static constexpr engine::Vec2Int Allowed(engine::Vec2Int size, engine::Vec2Int delta) {
    return {Allowed(size.x, delta.x), Allowed(size.y, delta.y)};
  }
};

}  // namespace board
