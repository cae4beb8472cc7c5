// How an editor shows one parameter of an object: by what kind of control, and with which limits and choices.
//
//   ParamSet spec{EditorKind::FloatRange};
//   ParamWriter::SetFloat(spec, MaxKey, 10);
//   float most;
//   if (ParamReader::TryGetFloat(spec, MaxKey, most)) ...
//
// All options are texts, the same on every device.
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

// The options.
inline constexpr const char* MinKey = "min";
inline constexpr const char* MaxKey = "max";
inline constexpr const char* StepKey = "step";
inline constexpr const char* ShowLabelKey = "showLabel";      // its name is shown beside it
inline constexpr const char* LockedSidesKey = "lockedSides";  // 1 left, 2 right, 4 bottom, 8 top, added up
inline constexpr const char* FirstFixedKey = "firstFixed";
inline constexpr const char* LastFixedKey = "lastFixed";
inline constexpr const char* ActionsKey = "actions";  // with a path: 1 move its points, 2 add, 4 remove some, added up
inline constexpr const char* ValuesKey = "values";    // a JSON list, see param_json.h

struct ParamSet {
  using Entry = std::pair<std::string, std::string>;

  EditorKind Kind = EditorKind::Plain;
  std::optional<std::vector<Entry>> Entries{};  // absent until the first is written

  bool Remove(std::string_view key);  // tells whether there was one
  // Parameters that are edited in the world itself.
  static constexpr bool IsSpatialKind(EditorKind kind) {
    return kind == EditorKind::PointList || kind == EditorKind::Point || kind == EditorKind::Rect;
  }
};

// A key that is there keeps its place and gets the new value.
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
  // True as soon as the set has options at all; `value` stays absent when none has this key.
  static bool TryGetString(const ParamSet& set, std::string_view key, ParamText& value);
  // False, and 0, without an option that reads as such a value.
  static bool TryGetInt(const ParamSet& set, std::string_view key, int& value);
  static bool TryGetFloat(const ParamSet& set, std::string_view key, float& value);
  static bool TryGetValue(const ParamSet& set, std::string_view key, bool& value);
};

}  // namespace foundation
