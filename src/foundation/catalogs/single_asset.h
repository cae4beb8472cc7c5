// Settings and catalogs with a single instance: content/config/NAME.json, named after the type.
//
//   class AmountDefaults : public SingleAsset<AmountDefaults> { ... };
//   const int limit = AmountDefaults::Instance()->EnergyLimit;
//
// Tests create their own instance, which then replaces the file.
#pragma once

#include "engine/assets/assets.h"

namespace foundation {

template <class T>
class SingleAsset : public engine::Asset {
 public:
  // Absent if there is no such file; using it then throws.
  static engine::Ref<T> Instance() { return engine::Assets::Single<T>(); }
};

}  // namespace foundation
