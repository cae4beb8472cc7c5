// A round light in the dark parts of the world, as registered with a LightRegistry.
#pragma once

#include "engine/streams/combine.h"
#include "engine/streams/property.h"

namespace world {

class LightSource {
 public:
  engine::Property<engine::Vec2> Position;
  engine::Property<float> Radius;
  const engine::Stream<engine::Unit> Changes = engine::CombineLatest(Position, Radius).AsUnit();

  engine::Rect Bounds() const {
    return engine::Rect::Around(Position.Value(), {2 * Radius.Value(), 2 * Radius.Value()});
  }
};

}  // namespace world
