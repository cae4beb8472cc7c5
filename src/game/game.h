// Wires everything and loads the first scene.
#pragma once

#include <string>

namespace game {

void Start(const std::string& scene);  // empty: where the game begins
// In one of the game's levels, for whoever builds it. Throws a KeyMissingError when none has this name.
void StartLevel(const std::string& name);

}  // namespace game
