// Describes how an editor shows one parameter of an object: the kind of control, its limits and its choices.
//
//   ParamSet spec{EditorKind::FloatRange};
//   ParamWriter::SetFloat(spec, MaxKey, 10);
//   float most;
//   if (ParamReader::TryGetFloat(spec, MaxKey, most)) ...
//
// All options are stored as text, the same on every device.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/enum_names.h"
#include "foundation/params/param_text.h"

namespace foundation {

enum class EditorKind : int {
  Plain = 0,
  IntRange = 1,    // lower and upper bound, step
  FloatRange = 2,  // the same
  Choice = 3,      // one option for each choice: what is shown, and the text to store
  Toggle = 4,
  PointList = 5,  // lower and upper bound of the number of points, step, which ends are fixed
  Enum = 6,       // allowed values, or all
  Index = 7,      // upper bound, values
  Point = 8,      // step, whether its name shows
  Rect = 9,       // lower and upper bound of its size, step, whether its name shows, locked sides
};
constexpr auto NamesOf(EditorKind) {
  return std::to_array<engine::EnumName<EditorKind>>({{EditorKind::Plain, "plain"},
                                                      {EditorKind::IntRange, "intRange"},
                                                      {EditorKind::FloatRange, "floatRange"},
                                                      {EditorKind::Choice, "choice"},
                                                      {EditorKind::Toggle, "toggle"},
                                                      {EditorKind::PointList, "pointList"},
                                                      {EditorKind::Enum, "enum"},
                                                      {EditorKind::Index, "index"},
                                                      {EditorKind::Point, "point"},
                                                      {EditorKind::Rect, "rect"}});
}

// The keys of the options.
inline constexpr const char* MinKey = "min";
inline constexpr const char* MaxKey = "max";
inline constexpr const char* StepKey = "step";
inline constexpr const char* ShowLabelKey = "showLabel";      // shows its name beside it
inline constexpr const char* LockedSidesKey = "lockedSides";  // bits: 1 left, 2 right, 4 bottom, 8 top
inline constexpr const char* FirstFixedKey = "firstFixed";
inline constexpr const char* LastFixedKey = "lastFixed";
inline constexpr const char* ActionsKey = "actions";  // for paths, bits: 1 move points, 2 add, 4 remove
inline constexpr const char* ValuesKey = "values";    // a JSON list, see param_json.h

struct ParamSet {
  using Entry = std::pair<std::string, std::string>;

  EditorKind Kind = EditorKind::Plain;
  std::optional<std::vector<Entry>> Entries{};  // absent until the first is written

  bool Remove(std::string_view key);  // returns whether there was one
  // Edited in the world itself.
  static constexpr bool IsSpatialKind(EditorKind kind) {
    return kind == EditorKind::PointList || kind == EditorKind::Point || kind == EditorKind::Rect;
  }
};

// An existing key keeps its place and gets the new value.
struct ParamWriter {
  static void Set(ParamSet& set, ParamSet::Entry entry);
  static void SetText(ParamSet& set, std::string_view key, std::string text) {
    Set(set, {std::string(key), std::move(text)});
  }
  static void SetInt(ParamSet& set, std::string_view key, int value);
  static void SetFloat(ParamSet& set, std::string_view key, float value);
  static void SetBool(ParamSet& set, std::string_view key, bool value);
  static void SetDefaultTriple(ParamSet& set);  // sizes from 0.5 to 3 in steps of 0.25
};

struct ParamReader {
  // True if the set has any options at all; `value` is absent if none of them has this key.
  static bool TryGetString(const ParamSet& set, std::string_view key, ParamText& value);
  // False, with a value of 0, if there is no such option or it does not parse.
  static bool TryGetInt(const ParamSet& set, std::string_view key, int& value);
  static bool TryGetFloat(const ParamSet& set, std::string_view key, float& value);
  static bool TryGetValue(const ParamSet& set, std::string_view key, bool& value);
};

}  // namespace foundation
