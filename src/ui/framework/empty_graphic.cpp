/*
 * Registers EmptyGraphic as a component type; its behavior is in the header.
 */
#include "ui/framework/empty_graphic.h"

#include "engine/assets/component_type.h"

namespace ui {

REGISTER_COMPONENT(EmptyGraphic);

}  // namespace ui
