/*
 * Registers StringMapHolder, which only holds data, as a component type.
 */
#include "ui/framework/string_map.h"

#include "engine/assets/component_type.h"

namespace ui {

REGISTER_COMPONENT(StringMapHolder);

}  // namespace ui
