// Which objects a part of the game keeps in pools, and how much of a frame filling these may take.
//
//   {"type": "PoolSettings", "priority": "third", "entries": [{"prefab": "effects/spark", "idleTarget": 20}]}
//
// Each class of objects has one entry. The pools stand in the scene where they were first asked for, and go with it.
#pragma once

#include "app/pools/generic_pool.h"
#include "engine/assets/asset.h"
#include "engine/base/enum_names.h"

namespace app {

class PoolRunner;

// The share of a frame. More fills the pools sooner, and may be seen.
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

  // Adds an entry for another prefab. Throws an ArgumentError when it is no PooledObject, or its class has one already.
  PoolEntry& CreatePool(engine::GameObject& prefab);

  // Made when it is first asked for, and again when its scene has gone. Throws an ArgumentError for two entries of one
  // class.
  PoolRunner& GetRunner();

 private:
  friend class PoolRunner;

  engine::Ref<PoolRunner> _runner;
};

}  // namespace app
