// Wires everything and loads the first scene.
#pragma once

#include <string>

namespace game {

void Start(const std::string& scene);  // empty: where the game begins

}  // namespace game
