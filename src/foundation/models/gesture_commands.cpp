/*
 * Makes one NoCommand on first use; all callers share it, so comparing pointers recognises it.
 */
#include "foundation/models/gesture_commands.h"

namespace foundation {

const GestureCommand& NoCommand::Shared() {
  static const GestureCommand shared = std::make_shared<NoCommand>();
  return shared;
}

}  // namespace foundation
