/*
 * Holds two independent helpers without state: one shifts transforms by an offset, the other turns
 * 32 hex digits into the dashed, lower-case text of a GUID.
 */
#include "engine/objects/scene_util.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cctype>

#include "engine/base/errors.h"

namespace engine {

void SceneUtil::OffsetRoots(const std::vector<Transform*>& transforms, Vec3 offset) {
  for (auto* transform : transforms) {
    // A transform below another one in the list is carried along by it and would otherwise move
    // twice.
    const bool isCarried = std::ranges::any_of(
        transforms, [&](Transform* other) { return other != transform && transform->IsChildOf(*other); });
    if (!isCarried) transform->SetPosition(transform->Position() + offset);
  }
}

std::string SceneUtil::GuidFromHex(std::string_view digits) {
  const bool isHex = std::ranges::all_of(digits, [](unsigned char c) { return std::isxdigit(c) != 0; });
  if (digits.size() != 32 || !isHex) throw FormatError(fmt::format("\"{}\" is not a GUID of 32 digits", digits));
  // The first three groups are little-endian numbers.
  constexpr std::array Order{3, 2, 1, 0, 5, 4, 7, 6, 8, 9, 10, 11, 12, 13, 14, 15};
  std::string guid;
  for (std::size_t i = 0; i < Order.size(); ++i) {
    if (i == 4 || i == 6 || i == 8 || i == 10) guid += '-';
    // Order counts in bytes of two digits: for i = 0 it gives 3, so digits 6 and 7 come first.
    for (const char digit : digits.substr(static_cast<std::size_t>(Order[i]) * 2, 2)) {
      guid += static_cast<char>(std::tolower(static_cast<unsigned char>(digit)));
    }
  }
  return guid;
}

}  // namespace engine
