// The sounds of the world. Objects publish these ids (audio_service.h); the prefabs in content/sounds/ assign clips to
// them.
#pragma once

#include "engine/base/enum_names.h"

namespace app {

enum class SoundId : int {
  None = 0,

  // Things. Those marked with * last until they are switched off.
  Shot = 1,
  Hit = 4,
  Alert = 5,     // a creature has noticed a target
  Calm = 6,      // and lost sight of it
  Rolling = 50,  // *
  Landing = 51,
  Shaking = 52,
  Bump = 53,
  Explosion = 54,
  GateOpening = 150,  // *
  GateClosing = 151,  // *
  Press = 152,
  SwitchOn = 153,
  SwitchOff = 154,

  // The character
  Step = 100,
  Jump = 101,
  Land = 102,
  Dig = 103,
  Strike = 104,
  Throw = 105,
  Hop = 106,
  Defeat = 107,  // also for things
  Flight = 108,  // *
  Joy = 109,
  Greeting = 110,

  // Tiles of a map
  TileOpened = 200,
  TileBlocked = 201,
  TilePoked = 202,

  // Playlists that start with the scene
  Depth = 501,
  Air = 502,  // also the permanent sound of a thing *

  Taken = 503,  // the character has taken a thing
};
constexpr auto NamesOf(SoundId) {
  return std::to_array<engine::EnumName<SoundId>>({{SoundId::None, "none"},
                                                   {SoundId::Shot, "shot"},
                                                   {SoundId::Hit, "hit"},
                                                   {SoundId::Alert, "alert"},
                                                   {SoundId::Calm, "calm"},
                                                   {SoundId::Rolling, "rolling"},
                                                   {SoundId::Landing, "landing"},
                                                   {SoundId::Shaking, "shaking"},
                                                   {SoundId::Bump, "bump"},
                                                   {SoundId::Explosion, "explosion"},
                                                   {SoundId::Step, "step"},
                                                   {SoundId::Jump, "jump"},
                                                   {SoundId::Land, "land"},
                                                   {SoundId::Dig, "dig"},
                                                   {SoundId::Strike, "strike"},
                                                   {SoundId::Throw, "throw"},
                                                   {SoundId::Hop, "hop"},
                                                   {SoundId::Defeat, "defeat"},
                                                   {SoundId::Flight, "flight"},
                                                   {SoundId::Joy, "joy"},
                                                   {SoundId::Greeting, "greeting"},
                                                   {SoundId::GateOpening, "gateOpening"},
                                                   {SoundId::Press, "press"},
                                                   {SoundId::GateClosing, "gateClosing"},
                                                   {SoundId::SwitchOn, "switchOn"},
                                                   {SoundId::SwitchOff, "switchOff"},
                                                   {SoundId::TilePoked, "tilePoked"},
                                                   {SoundId::TileBlocked, "tileBlocked"},
                                                   {SoundId::Depth, "depth"},
                                                   {SoundId::TileOpened, "tileOpened"},
                                                   {SoundId::Air, "air"},
                                                   {SoundId::Taken, "taken"}});
}

}  // namespace app
