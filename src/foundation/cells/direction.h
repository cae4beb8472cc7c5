// Where somebody steers, walks or digs to.
#pragma once

namespace foundation {

enum class Direction { None = 0, Left = 1, Right = 2, Down = 4, Up = 8 };  // sets of them are their sum

}  // namespace foundation
