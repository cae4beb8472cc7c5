// A kind of object that can stand in a level or on a map: its prefab, and how it may be rotated and scaled there.
// Derived classes add the fields that only one kind needs.
//
//   {"type": "WorldObjectDefinition", "key": "barrel", "prefab": "things/barrel", "allowFlipX": true}
#pragma once

#include "app/content/list_entry_config.h"
#include "engine/objects/game_object.h"
#include "foundation/amounts/amounts.h"
#include "foundation/catalogs/content_registry.h"

namespace app {

class WorldObjectDefinition : public ListEntryConfig {
 public:
  static auto Fields() {
    using engine::Field;
    using W = WorldObjectDefinition;
    return engine::FieldList(ListEntryConfig::Fields(), Field("prefab", &W::Prefab),
                             Field("allowFlipX", &W::AllowFlipX), Field("allowFlipY", &W::AllowFlipY),
                             Field("allowScale", &W::AllowScale), Field("allowFreeRotation", &W::AllowFreeRotation),
                             Field("allowRotationSteps", &W::AllowRotationSteps), Field("flags", &W::Flags),
                             Field("category", &W::Category), Field("reward", &W::Reward),
                             Field("spawnsAlways", &W::SpawnsAlways), Field("divisions", &W::Divisions));
  }

  engine::Ref<engine::GameObject> Prefab;
  bool AllowFlipX = false;
  bool AllowFlipY = false;
  bool AllowScale = false;
  bool AllowFreeRotation = false;
  bool AllowRotationSteps = false;  // quarter turns
  engine::Vec2Int Divisions;        // positions per cell, across and up; 0 counts as 1
  enum { Entrance = 1, Exit = 2 };  // a level needs one of each
  int Flags = 0;                    // any of these; also for ContentRegistry::GetByMask

  // For things that players collect.
  int Category = 0;  // 1: pays its reward; on a map: seals its cell
  foundation::AmountPair Reward;
  bool SpawnsAlways = false;  // even if it was collected before
};

using ObjectRegistry = foundation::ContentRegistry<WorldObjectDefinition>;

}  // namespace app
