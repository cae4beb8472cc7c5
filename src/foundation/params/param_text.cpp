/*
 * Turns parameters into text and back through the engine's text and JSON functions. Single values
 * use ToText and TryParse, and text that is absent or does not parse gives a zero value without a
 * log entry. Values with several parts go through JSON, where an engine error is logged and
 * becomes an empty optional.
 */
#include "foundation/params/param_text.h"

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/data/json.h"

namespace foundation {

using engine::Rect;
using engine::Vec2;

namespace {

using PositionAndSize = std::pair<Vec2, Vec2>;

template <class T>
T Parse(const ParamText& text) {
  T value{};
  if (text) engine::TryParse(*text, value);
  return value;
}

template <class T>
std::optional<T> Read(std::string_view text) {
  try {
    // Only engine errors count as unreadable text; an exception of another type goes on to the
    // caller.
    return engine::FromJson<T>(text);
  } catch (const engine::Error&) {
    engine::Log::Exception(std::current_exception(), "reading a parameter");
    return {};
  }
}

}  // namespace

std::string ParamFormat::ToInvariant(bool value) { return engine::ToText(value); }
std::string ParamFormat::ToInvariant(int value) { return engine::ToText(value); }
std::string ParamFormat::FloatToInvariant(float value) { return engine::ToText(value); }

bool ParamFormat::ParseBool(const ParamText& text) { return Parse<bool>(text); }
int ParamFormat::ParseInt(const ParamText& text) { return Parse<int>(text); }
float ParamFormat::ParseFloat(const ParamText& text) { return Parse<float>(text); }

std::string JsonSafe::Serialize(Vec2 point) { return engine::ToJson(point); }
// A corner at (1, 2) with size (3, 4) is written as the pair of these two points. Deserialize
// reads the same pair, so the two must change together.
std::string JsonSafe::Serialize(const Rect& rect) { return engine::ToJson(PositionAndSize(rect.Low(), rect.Size())); }
std::string JsonSafe::Serialize(const PointList& list) { return engine::ToJson(list); }

template <class T>
std::optional<T> JsonSafe::Deserialize(std::string_view text) {
  if constexpr (std::same_as<T, Rect>) {
    const auto read = Read<PositionAndSize>(text);
    if (!read) return {};
    const auto& [position, size] = *read;
    return Rect{position.x, position.y, size.x, size.y};
  } else {
    return Read<T>(text);
  }
}
// The template's body is in this file, so each T that callers use needs a line here; another one
// would not link.
template std::optional<Vec2> JsonSafe::Deserialize(std::string_view);
template std::optional<Rect> JsonSafe::Deserialize(std::string_view);
template std::optional<PointList> JsonSafe::Deserialize(std::string_view);

}  // namespace foundation
