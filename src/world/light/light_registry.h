// Registers lamps, and reports which of them shine into the view.
#pragma once

#include <vector>

#include "engine/base/vec.h"
#include "engine/streams/stream.h"

namespace world {

class LightSource;

class LightRegistry {
 public:
  virtual ~LightRegistry() = default;

  // Lasts until the owner ends.
  virtual void Register(engine::Owner& owner, LightSource& source) = 0;
  virtual const engine::Stream<std::vector<LightSource*>>& VisibleSources() const = 0;
  virtual void SetDark(const engine::Color& dark) = 0;  // what remains of the colors where no lamp shines
};

}  // namespace world
