// The game's dice. The same seed gives the same sequence on every machine. Not for secrets: see engine/crypto/crypto.h.
#pragma once

#include <cstdint>

namespace engine {

class Random {
 public:
  static void Seed(std::uint64_t seed);  // without it, every run differs

  static int Range(int from, int below);     // never `below`, unless both are equal
  static float Range(float from, float to);  // both ends included
  static float Value() { return Range(0.f, 1.f); }
};

}  // namespace engine
