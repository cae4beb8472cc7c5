/*
 * Registers Outside with the engine's systems, under Services.
 */
#include "engine/device/outside.h"

namespace engine {

REGISTER_SYSTEM(Outside, Services);

}  // namespace engine
