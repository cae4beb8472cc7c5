// Layers group objects: which of them touch, and which a cast or a camera sees. An object has one layer, a number from
// 0 to 31 that the game names at startup; a mask is a set of layers.
//
//   Layers::SetNames({"default", "blocks", "spirits"});
//   Layers::SetTouching(Layers::Find("blocks"), Layers::Find("spirits"), false);
//   const LayerMask solid = Layers::Mask({"default", "blocks"});
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct LayerMask {
  std::uint32_t bits = ~0u;

  constexpr bool Has(int layer) const { return layer >= 0 && layer < 32 && (bits >> layer & 1u) != 0; }
  constexpr bool operator==(const LayerMask&) const = default;

  // Files hold the names of the layers, or "all".
  struct Names {
    static std::vector<std::string> Write(const LayerMask& mask);
    static void Read(const std::vector<std::string>& names, LayerMask& mask);
  };
  using SavedForm = Names;
};

class Layers {
 public:
  static constexpr int Count = 32;

  static void SetNames(std::vector<std::string> names);  // from layer 0 on
  static int Find(std::string_view name);                // throws KeyMissingError
  static LayerMask Mask(std::initializer_list<std::string_view> names);

  // Whether colliders of two layers touch; by default all do. Casts ignore this.
  static void SetTouching(int layer, int other, bool isTouching);
  static LayerMask TouchedBy(int layer);

  static std::uint64_t Version() { return _version; }  // grows whenever the above changes

 private:
  static inline std::uint64_t _version = 0;
};

}  // namespace engine
