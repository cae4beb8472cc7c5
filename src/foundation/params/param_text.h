// The text form of object parameters, for files and editors; the same on every device.
//
//   ParamFormat::FloatToInvariant(0.25f);          // "0.25"
//   JsonSafe::Serialize(engine::Vec2{1, 2});       // {"x":1.0,"y":2.0}
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "foundation/cells/point_list.h"

namespace foundation {

using ParamText = std::optional<std::string>;  // an absent text is not an empty one

struct ParamFormat {
  static std::string ToInvariant(bool value);
  static std::string ToInvariant(int value);
  static std::string FloatToInvariant(float value);
  // False or 0 if the text is absent or does not parse.
  static bool ParseBool(const ParamText& text);
  static int ParseInt(const ParamText& text);
  static float ParseFloat(const ParamText& text);
};

// Values with several parts. Text that does not parse is logged and gives nothing.
struct JsonSafe {
  static std::string Serialize(engine::Vec2 point);
  static std::string Serialize(const engine::Rect& rect);  // its position and its size
  static std::string Serialize(const PointList& list);
  template <class T>
  static std::optional<T> Deserialize(std::string_view text);  // T is one of these
};

}  // namespace foundation
