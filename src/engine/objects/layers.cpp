/*
 * Keeps the names of the layers and a table of which layers touch. A layer's number is the index
 * of its name and also its bit in a mask, so Mask and the reading and writing of files all go
 * through the list of names.
 */
#include "engine/objects/layers.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

#include "engine/base/errors.h"

namespace engine {
namespace {

std::vector<std::string> names{"default"};
// A default mask has all bits set, so at first all layers touch.
std::array<LayerMask, Layers::Count> touching;

// `layer` must be from 0 to 31; a larger shift is undefined.
constexpr std::uint32_t Bit(int layer) { return 1u << layer; }

}  // namespace

void Layers::SetNames(std::vector<std::string> newNames) {
  if (newNames.size() > Count)
    throw ArgumentError(fmt::format("{} layers are too many: the limit is {}", newNames.size(), Count));
  names = std::move(newNames);
}

int Layers::Find(std::string_view name) {
  const auto found = std::ranges::find(names, name);
  if (found == names.end()) throw KeyMissingError(fmt::format("no layer \"{}\"", name));
  return static_cast<int>(found - names.begin());
}

LayerMask Layers::Mask(std::initializer_list<std::string_view> masked) {
  // Starts empty, unlike a default mask. Layers 0 and 1 give 1 | 2 = 3.
  LayerMask mask{0};
  for (const auto name : masked) mask.bits |= Bit(Find(name));
  return mask;
}

void Layers::SetTouching(int layer, int other, bool isTouching) {
  // Both are checked before either row changes, so a throw leaves the table as it was.
  for (const int l : {layer, other}) {
    if (l < 0 || l >= Count)
      throw OutOfRangeError(fmt::format("there is no layer {}: they go from 0 to {}", l, Count - 1));
  }
  // Called both ways to keep the table symmetric: parting layers 1 and 2 clears bit 2 in row 1 and
  // bit 1 in row 2.
  const auto set = [&](int a, int b) {
    auto& bits = touching[static_cast<std::size_t>(a)].bits;
    bits = isTouching ? bits | Bit(b) : bits & ~Bit(b);
  };
  set(layer, other);
  set(other, layer);
  ++_version;
}

LayerMask Layers::TouchedBy(int layer) {
  return layer >= 0 && layer < Count ? touching[static_cast<std::size_t>(layer)] : LayerMask();
}

std::vector<std::string> LayerMask::Names::Write(const LayerMask& mask) {
  if (mask == LayerMask()) return {"all"};
  std::vector<std::string> written;
  for (std::size_t i = 0; i < names.size(); ++i) {
    if (mask.Has(static_cast<int>(i))) written.push_back(names[i]);
  }
  return written;
}

void LayerMask::Names::Read(const std::vector<std::string>& read, LayerMask& mask) {
  if (read == std::vector<std::string>{"all"}) {
    mask = LayerMask();
    return;
  }
  mask.bits = 0;
  for (const auto& name : read) mask.bits |= Bit(Layers::Find(name));
}

}  // namespace engine
