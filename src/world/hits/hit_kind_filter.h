// The kinds of shots that an object stops. Others fly through it; without a filter it stops all of them.
#pragma once

#include <cstdint>

#include "engine/data/fields.h"
#include "foundation/models/zerrel_composite.h"

namespace world {

class HitKindFilter final : public foundation::ZerrelCompositeOf<HitKindFilter> {
 public:
  std::uint8_t Mask = 0;  // bits from KindToBit

  bool Accepts(int kind) const { return (Mask & KindToBit(kind)) != 0; }
  static std::uint8_t KindToBit(int kind);  // 0, with an error in the log, for an unknown kind
};

// Gives its object the filter that is set in the prefab.
class HitKindFilterSource final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("mask", &HitKindFilterSource::_mask)); }

  void Awake() override;

 private:
  int _mask = 0;  // 1 stops shots of kind 0, 2 those of kind 1, 3 both
};

}  // namespace world
