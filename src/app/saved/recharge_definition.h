// The properties of each kind of recharging item, such as a boost, at each of its levels.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/graphics/sprite.h"
#include "foundation/amounts/amounts.h"
#include "foundation/catalogs/keyed_catalog.h"

namespace app {

struct RechargeLevel {
  int MaxCharges = 1;
  bool IsSingle = false;                        // one charge, whatever MaxCharges says
  int Period = 0;                               // seconds until a charge comes back
  int Amount = 0;                               // the strength of its effect
  std::vector<foundation::AmountPair> Costs{};  // to reach this level

  int GetMaxCharges() const { return IsSingle ? 1 : MaxCharges; }

  static auto Fields() {
    return engine::FieldList(
        engine::Field("maxCharges", &RechargeLevel::MaxCharges), engine::Field("isSingle", &RechargeLevel::IsSingle),
        engine::Field("period", &RechargeLevel::Period), engine::Field("amount", &RechargeLevel::Amount),
        engine::Field("costs", &RechargeLevel::Costs));
  }
};

class RechargeDefinition : public foundation::KeyedAsset {
 public:
  std::uint8_t Kind = 0;
  std::vector<RechargeLevel> Levels;
  bool AllowsSeveral = false;  // several of its objects can exist at the same time
  engine::Ref<engine::Sprite> Icon;
  std::string NameKey, DescriptionKey;

  static engine::Ref<RechargeDefinition> FindById(std::uint8_t kind);
  int GetLastLevelIndex() const { return static_cast<int>(Levels.size()) - 1; }
  const RechargeLevel& GetLevel(int index) const;  // or the nearest existing one; throws if there are none

  static auto Fields() {
    using engine::Field;
    using R = RechargeDefinition;
    return engine::FieldList(foundation::KeyedAsset::Fields(), Field("kind", &R::Kind), Field("levels", &R::Levels),
                             Field("allowsSeveral", &R::AllowsSeveral), Field("icon", &R::Icon),
                             Field("nameKey", &R::NameKey), Field("descriptionKey", &R::DescriptionKey));
  }
};

class RechargeCatalog : public foundation::KeyedSingleton<RechargeCatalog, RechargeDefinition> {
 public:
  using KeyedSingleton::KeyedSingleton;
};

}  // namespace app
