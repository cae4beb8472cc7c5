#include "engine/device/outside.h"

namespace engine {

REGISTER_SYSTEM(Outside, 1);

}  // namespace engine
