// Where lamps are known, and whoever wants to see by them learns which ones shine into the picture.
#pragma once

#include <vector>

#include "engine/base/vec.h"
#include "engine/streams/stream.h"

namespace world {

class LightSource;

class LightRegistry {
 public:
  virtual ~LightRegistry() = default;

  // Until the owner ends.
  virtual void Register(engine::Owner& owner, LightSource& source) = 0;
  virtual const engine::Stream<std::vector<LightSource*>>& VisibleSources() const = 0;
  virtual void SetDark(const engine::Color& dark) = 0;  // what it leaves of the colors where no lamp shines
};

}  // namespace world
