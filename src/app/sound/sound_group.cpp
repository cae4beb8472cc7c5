/*
 * Pairs the game's mixer with a group name, which is that of Effects if the mixer or the group is
 * absent.
 */
#include "app/sound/sound_group.h"

#include "engine/assets/assets.h"

namespace app {

engine::AudioGroup GetGroup(SoundGroup group) {
  auto* const mixer = engine::Assets::Single<engine::AudioMixer>();
  const std::string name = engine::ToText(group);
  return {mixer, mixer && mixer->HasGroup(name) ? name : engine::ToText(SoundGroup::Effects)};
}

}  // namespace app
