// The direction in which a character is steered, walks or digs.
#pragma once

namespace foundation {

enum class Direction { None = 0, Left = 1, Right = 2, Down = 4, Up = 8 };  // bit flags

}  // namespace foundation
