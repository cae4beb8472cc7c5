/*
 * Gives kinds 0 and 1 a bit each, and hands a component's mask to the HitKindFilter at Awake.
 */
#include "world/hits/hit_kind_filter.h"

#include "engine/assets/component_type.h"
#include "engine/base/log.h"

namespace world {

REGISTER_COMPONENT(HitKindFilterSource);

std::uint8_t HitKindFilter::KindToBit(int kind) {
  if (kind == 0) return 1;
  if (kind == 1) return 2;
  engine::Log::Error("shot of kind {}: there are kinds 0 and 1", kind);
  // Zero has no bit in common with any mask.
  return 0;
}

void HitKindFilterSource::Awake() {
  foundation::ZerrelExtensions::FromComponent<HitKindFilter>(*this)->Mask = static_cast<std::uint8_t>(_mask);
}

}  // namespace world
