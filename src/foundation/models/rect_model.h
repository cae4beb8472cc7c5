// A rectangle that one part of the game sets and others follow, such as the area that the camera may show.
#pragma once

#include "engine/streams/property.h"

namespace foundation {

struct RectModel {
  engine::Property<engine::Rect> Value;
};

}  // namespace foundation
