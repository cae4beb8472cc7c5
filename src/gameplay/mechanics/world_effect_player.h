// Plays effects that belong to no object: they stay where they started, and vanish by themselves.
//
//   effects.Play(WorldEffect::Reveal, _anchor->GetTransform());
//
// content/config/WorldEffects.json has their prefabs.
#pragma once

#include <vector>

#include "engine/assets/asset.h"
#include "engine/base/enum_names.h"
#include "engine/objects/game_object.h"

namespace gameplay {

enum class WorldEffect : int { Reveal = 4 };
constexpr auto NamesOf(WorldEffect) {
  return std::to_array<engine::EnumName<WorldEffect>>({{WorldEffect::Reveal, "reveal"}});
}

class WorldEffects final : public engine::Asset {
 public:
  struct Entry {
    WorldEffect Effect = WorldEffect::Reveal;
    engine::Ref<engine::GameObject> Prefab;
    float Seconds = 1;

    static auto Fields() {
      using engine::Field;
      return engine::FieldList(Field("effect", &Entry::Effect, engine::SavedAs<engine::ByName>),
                               Field("prefab", &Entry::Prefab), Field("seconds", &Entry::Seconds));
    }
  };

  static auto Fields() { return engine::FieldList(engine::Field("effects", &WorldEffects::Entries)); }

  std::vector<Entry> Entries;
};

class WorldEffectPlayer {
 public:
  void Play(WorldEffect effect, const engine::Transform& at, engine::Vec2 offset = {}, float scale = 1) const;
};

}  // namespace gameplay
