/*
 * Looks up an effect in the single WorldEffects asset, makes a copy of its prefab at the given
 * place, starts its particles and destroys it when its time is up. An effect without an entry is
 * logged and nothing is made.
 */
#include "gameplay/mechanics/world_effect_player.h"

#include <algorithm>

#include "engine/assets/asset_type.h"
#include "engine/assets/assets.h"
#include "engine/assets/instantiate.h"
#include "engine/base/log.h"
#include "engine/streams/timer.h"
#include "gameplay/particles.h"

namespace gameplay {

REGISTER_ASSET(WorldEffects);

void WorldEffectPlayer::Play(WorldEffect effect, const engine::Transform& at, engine::Vec2 offset, float scale) const {
  const auto& entries = engine::Assets::Single<WorldEffects>()->Entries;
  const auto entry = std::ranges::find(entries, effect, &WorldEffects::Entry::Effect);
  if (entry == entries.end()) return engine::Log::Error("no effect \"{}\"", engine::ToText(effect));

  auto& object = engine::Instantiate(*entry->Prefab);
  object.GetTransform().SetPosition(at.Position() + offset);
  // Multiplies the prefab's own scale: one saved at 2 and played at 0.5 comes out at 1.
  object.GetTransform().SetLocalScale(object.GetTransform().LocalScale() * scale);
  for (auto* const particles : object.FindAllInChildren<Particles>()) particles->Play();
  engine::Timer(entry->Seconds).Subscribe(object, [&object] { object.Destroy(); });
}

}  // namespace gameplay
