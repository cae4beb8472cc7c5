// Carries out what objects of a level ask of the character (world/deeds/behaviour_records.h).
#pragma once

#include "gameplay/character_context.h"
#include "gameplay/motion_settings.h"
#include "world/deeds/behaviour_records.h"

namespace gameplay {

// For a scene's dispatcher; both arguments must outlive it.
std::unique_ptr<world::FactoryHolder> MakeCharacterBehaviours(CharacterContext& character,
                                                              const MotionSettings& settings);

}  // namespace gameplay
