// How an editor shows one parameter of an object: by what kind of control, and with which limits and choices.
//
//   ParamSet spec{ParamKind::FloatRange};
//   ParamWriter::SetFloat(spec, ParamKeys::UpperBound, 10);
//   float most;
//   if (ParamReader::TryGetFloat(spec, ParamKeys::UpperBound, most)) ...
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

enum class ParamKind : int {
  Plain = 0,
  IntRange = 1,    // lower and upper bound, step
  FloatRange = 2,  // the same
  Choice = 3,      // one option for each choice: what is shown, and the text to store
  Toggle = 4,
  PointList = 5,  // lower and upper bound of the number of points, step, which ends are fixed
  Enum = 6,       // allowed values, or all
  Index = 7,      // upper bound, values
  Point = 8,      // step, flag
  Rect = 9,       // lower and upper bound of its size, step, flag, locked sides
};
constexpr auto NamesOf(ParamKind) {
  return std::to_array<engine::EnumName<ParamKind>>({{ParamKind::Plain, "plain"},
                                                     {ParamKind::IntRange, "intRange"},
                                                     {ParamKind::FloatRange, "floatRange"},
                                                     {ParamKind::Choice, "choice"},
                                                     {ParamKind::Toggle, "toggle"},
                                                     {ParamKind::PointList, "pointList"},
                                                     {ParamKind::Enum, "enum"},
                                                     {ParamKind::Index, "index"},
                                                     {ParamKind::Point, "point"},
                                                     {ParamKind::Rect, "rect"}});
}

struct ParamKeys {
  static constexpr const char* LowerBound = "min";
  static constexpr const char* UpperBound = "max";
  static constexpr const char* Step = "step";
  static constexpr const char* Flag = "flag";                // its name is shown beside it
  static constexpr const char* LockedSides = "lockedSides";  // 1 left, 2 right, 4 bottom, 8 top, added up
  static constexpr const char* FirstFixed = "firstFixed";
  static constexpr const char* LastFixed = "lastFixed";
  static constexpr const char* Actions = "actions";  // with a path: 1 move its points, 2 add, 4 remove some, added up
  static constexpr const char* Values = "values";    // a JSON list, see param_json.h
};

struct ParamSet {
  using Entry = std::pair<std::string, std::string>;

  ParamKind Kind = ParamKind::Plain;
  std::optional<std::vector<Entry>> Entries{};  // absent until the first is written

  bool Remove(std::string_view key);  // tells whether there was one
  // Parameters that are edited in the world itself.
  static constexpr bool IsSpatialKind(ParamKind kind) {
    return kind == ParamKind::PointList || kind == ParamKind::Point || kind == ParamKind::Rect;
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
