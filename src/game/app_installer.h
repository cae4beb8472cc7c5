// The services that live as long as the program.
#pragma once

#include "engine/container/container.h"

namespace game {

void InstallApp(engine::Container& container);

}  // namespace game
