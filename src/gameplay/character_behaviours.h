// Makes real what objects of a level want of the character (world/deeds/behaviour_records.h).
#pragma once

#include "gameplay/character_context.h"
#include "gameplay/motion_settings.h"
#include "world/deeds/behaviour_records.h"

namespace gameplay {

// For the dispatcher of a scene; both must outlive it.
std::unique_ptr<world::FactoryHolder> MakeCharacterBehaviours(CharacterContext& character,
                                                              const MotionSettings& settings);

}  // namespace gameplay
