// A puff of dust, as when something heavy lands. It takes care of itself.
#pragma once

#include "engine/base/vec.h"

namespace game {

void RaiseDust(engine::Vec2 place, float strength = 1);  // 1 is a crate from the ceiling

}  // namespace game
