// How far a level is to grow, or with negative numbers shrink, on its sides. It stays between 5 and 40 cells: a number
// that leaves this range is dropped, and the second one also when both together do.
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
  static constexpr int Allowed(int size, int delta) { return size + delta >= 5 && size + delta <= 40 ? delta : 0; }
  static constexpr engine::Vec2Int Allowed(engine::Vec2Int size, engine::Vec2Int delta) {
    return {Allowed(size.x, delta.x), Allowed(size.y, delta.y)};
  }
};

}  // namespace board
