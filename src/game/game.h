// Wires everything and loads the first scene.
#pragma once

#include <string>

namespace game {

void Start(const std::string& scene);  // empty: where the game begins
// Starts in one of the game's levels, for level authors. Throws a KeyMissingError if none has this name.
void StartLevel(const std::string& name);

}  // namespace game
