/*
 * Registers the gate as a component; its logic is in the header.
 */
#include "ui/gestures/camera_size_gate.h"

#include "engine/assets/component_type.h"

namespace ui {

REGISTER_COMPONENT(CameraSizeGate);

}  // namespace ui
