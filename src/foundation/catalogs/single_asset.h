// Settings and catalogs of which the game has one: content/config/NAME.json, named after the type.
//
//   class AmountDefaults : public SingleAsset<AmountDefaults> { ... };
//   const int limit = AmountDefaults::Instance()->EnergyLimit;
//
// Tests make their own, which then takes the place of the file.
#pragma once

#include "engine/assets/assets.h"

namespace foundation {

template <class T>
class SingleAsset : public engine::Asset {
 public:
  // Absent when there is no such file; using it then throws.
  static engine::Ref<T> Instance() { return engine::Assets::Single<T>(); }
};

}  // namespace foundation
