// The colors of the game. Use Mix for any shade in between.
#pragma once

#include "engine/base/vec.h"

namespace pictures {

using engine::Color;

// Dark and cool: ground, night, everything that stands still.
inline constexpr Color Ink = Color::FromHex(0x0b0d17);
inline constexpr Color Night = Color::FromHex(0x14182b);
inline constexpr Color Deep = Color::FromHex(0x1f2a44);
inline constexpr Color Slate = Color::FromHex(0x33425e);
inline constexpr Color Stone = Color::FromHex(0x56657f);
inline constexpr Color Mist = Color::FromHex(0x8fa1b8);
inline constexpr Color Cream = Color::FromHex(0xfff4dc);
// Ground that can be dug.
inline constexpr Color Earth = Color::FromHex(0x4a3630);
inline constexpr Color Clay = Color::FromHex(0x6f4f3f);
inline constexpr Color Sand = Color::FromHex(0xa37c58);
// Warm: light, and things a player can use.
inline constexpr Color Lamp = Color::FromHex(0xffd27a);
inline constexpr Color Amber = Color::FromHex(0xf4a340);
inline constexpr Color Ember = Color::FromHex(0xe0603f);
inline constexpr Color Rose = Color::FromHex(0xd94f70);
// Strong, for the few things that matter.
inline constexpr Color Moss = Color::FromHex(0x5fae6b);
inline constexpr Color Leaf = Color::FromHex(0xa5d46a);
inline constexpr Color Teal = Color::FromHex(0x2fa5a0);
inline constexpr Color Sky = Color::FromHex(0x6ec6e8);
inline constexpr Color Violet = Color::FromHex(0x7b63c9);

constexpr Color Mix(const Color& from, const Color& to, float share) { return Lerp(from, to, share); }

// Distant things fade to it.
inline constexpr Color Haze = Mix(Mix(Slate, Mist, 0.38f), Violet, 0.08f);

// Wood is amber in the dark.
inline constexpr Color Wood = Mix(Mix(Amber, Ember, 0.3f), Deep, 0.42f);

}  // namespace pictures
