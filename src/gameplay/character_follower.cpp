/*
 * Only registers the component; its header holds all the behaviour.
 */
#include "gameplay/character_follower.h"

#include "engine/assets/component_type.h"

namespace gameplay {

REGISTER_COMPONENT(CharacterFollower);

}  // namespace gameplay
