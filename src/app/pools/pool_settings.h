// The objects that a part of the game keeps in pools, and the share of each frame that may be spent on filling them.
//
//   {"type": "PoolSettings", "priority": "third", "entries": [{"prefab": "effects/spark", "idleTarget": 20}]}
//
// Each class of objects has one entry. The pools belong to the scene in which they were first requested, and are
// destroyed with it.
#pragma once

#include "app/pools/generic_pool.h"
#include "engine/assets/asset.h"
#include "engine/base/enum_names.h"

namespace app {

class PoolRunner;

// The share of a frame. A larger one fills the pools sooner, but may be noticeable.
enum class PoolPriority { Eighth, Sixth, Fifth, Quarter, Third, Half };
constexpr auto NamesOf(PoolPriority) {
  return std::to_array<engine::EnumName<PoolPriority>>({{PoolPriority::Eighth, "eighth"},
                                                        {PoolPriority::Sixth, "sixth"},
                                                        {PoolPriority::Fifth, "fifth"},
                                                        {PoolPriority::Quarter, "quarter"},
                                                        {PoolPriority::Third, "third"},
                                                        {PoolPriority::Half, "half"}});
}

class PoolSettings : public engine::Asset {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("priority", &PoolSettings::Priority, engine::SavedAs<engine::ByName>),
                             engine::Field("entries", &PoolSettings::Entries));
  }

  PoolPriority Priority = PoolPriority::Fifth;
  std::vector<PoolEntry> Entries;

  // Adds an entry for another prefab. Throws an ArgumentError if it is not a PooledObject, or its class has an entry.
  PoolEntry& CreatePool(engine::GameObject& prefab);

  // Created on first use, and again after its scene has ended. Throws an ArgumentError for two entries of one class.
  PoolRunner& GetRunner();

 private:
  friend class PoolRunner;

  engine::Ref<PoolRunner> _runner;
};

}  // namespace app
