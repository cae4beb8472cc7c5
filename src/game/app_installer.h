// The services that live as long as the program.
#pragma once

#include "engine/container/container.h"

namespace game {

struct AppInstaller {
  static void Install(engine::Container& container);
};

}  // namespace game
