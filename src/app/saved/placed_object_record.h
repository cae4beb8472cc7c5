// An object that was placed in a level or on a map, as stored in files.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/vec.h"
#include "engine/data/fields.h"

namespace app {

struct PlacedObjectRecord {
  int Version = 0;  // of this format; new records have 1
  std::string Id{};
  std::string DefinitionId{};
  int VariantIndex = 0;
  engine::Vec2 Position{};  // in cells
  bool FlipX = false;
  bool FlipY = false;
  int Angle = 0;          // in degrees
  float Scale = 0;        // 0: not set
  int RotationSteps = 0;  // quarter turns
  // Values set for this object; an absent text stands for the default.
  std::map<std::string, std::optional<std::string>> Params{};

  static auto Fields() {
    using engine::Field;
    using R = PlacedObjectRecord;
    return engine::FieldList(Field("v", &R::Version), Field("i", &R::Id), Field("ii", &R::DefinitionId),
                             Field("si", &R::VariantIndex), Field("c", &R::Position), Field("fx", &R::FlipX),
                             Field("fy", &R::FlipY), Field("rot", &R::Angle), Field("s", &R::Scale),
                             Field("r", &R::RotationSteps), Field("p", &R::Params));
  }
  bool operator==(const PlacedObjectRecord&) const = default;
};

// Limits for levels and maps. Without them, a file from an untrusted source could exhaust memory or hang the game.
struct AreaLimits {
  static constexpr std::size_t Id = 100;  // characters of the file name made from it
  static constexpr int Side = 100;        // in cells
  static constexpr int Things = 1000;
  static constexpr int Pairs = 2000;  // of things in the same cell, which push each other
  static constexpr float Scale = 4;
  static constexpr std::size_t Letters = 250'000;  // in all texts: each point of a path becomes an object
};

// These throw a FormatError if a limit is exceeded.
void CheckId(std::string_view id);
void CheckPlaces(const std::vector<PlacedObjectRecord>& objects);

}  // namespace app
