/*
 * Tests reading, writing and copying of described types, along with the wording of errors and the
 * limits on input. The record Everything gathers many shapes of fields, and EverythingText is its
 * exact JSON. The two must change together, since one test compares the written text character by
 * character. Smaller records such as Timer serve where a single aspect matters.
 */
#include "engine/data/json.h"

#include <gmock/gmock.h>

#include <limits>
#include <map>
#include <nlohmann/json.hpp>
#include <optional>
#include <set>
#include <unordered_set>

#include "engine/base/errors.h"
#include "engine/data/copy.h"
#include "engine/data/observable_type.h"
#include "engine/data/property_type.h"

namespace engine {
namespace {

enum class Size { Small = 1, Large = 5 };

// The keys differ from the member names, so a mix-up of the two would show. `isNew` never appears
// in the JSON, but CopyFields does copy it.
struct Timer {
  std::string id;
  int seconds = 60;
  bool isNew = false;
  static auto Fields() {
    return FieldList(Field("i", &Timer::id), Field("mt", &Timer::seconds), Field("new", &Timer::isNew, NotSaved));
  }
};

// An item that files refer to by its key.
struct Item {
  const char* key;
};
constexpr Item Spade{"spade"};
// Turns a pointer into a key and back. Nothing is owned: the pointer leads to a constant that
// lives as long as the program. The text of the KeyMissingError ends up in the message behind the
// place, as in ".tool: no item \"axe\"".
struct ItemByKey {
  static std::string Write(const Item* item) { return item->key; }
  static void Read(const std::string& key, const Item*& item) {
    if (key != Spade.key) throw KeyMissingError("no item \"" + key + "\"");
    item = &Spade;
  }
};

struct Base {
  std::int64_t total = 0;
  static auto Fields() { return FieldList(Field("total", &Base::total)); }
};
// A vector of these can be built at its full size but cannot grow, which the field `meters` puts
// to the test.
struct Meter {  // cannot be moved
  Property<int> level;
  static auto Fields() { return FieldList(Field("level", &Meter::level)); }
};
struct Everything : Base {
  std::uint8_t small = 0;
  float share = 0;
  double exact = 0;
  Size size = Size::Small;
  DateTime opened;
  Vec3 place;
  // Starts with one cell, so a reader that appended instead of replacing would leave two.
  std::vector<Vec2Int> cells{{0, 0}};
  std::vector<bool> marks;
  std::set<std::string> names;
  std::unordered_set<int> seen;
  // The entry for 1 must be gone after reading a document that has only the key 3.
  std::map<int, Timer> timers{{1, Timer()}};
  std::map<std::string, std::pair<Vec2, Vec2>> rects;
  std::optional<std::string> note;
  std::unique_ptr<Timer> next;
  Color color;
  Property<std::vector<int>> levels;
  std::vector<Meter> meters;
  ObservableList<int> steps;
  ObservableMap<std::string, int> counts;
  const Item* tool = &Spade;
  static auto Fields() {
    using E = Everything;
    // This order is the order in the file; the fields of the base come first, so "total" leads the
    // text.
    return FieldList(Base::Fields(), Field("small", &E::small), Field("share", &E::share), Field("exact", &E::exact),
                     Field("size", &E::size), Field("opened", &E::opened), Field("place", &E::place),
                     Field("cells", &E::cells), Field("marks", &E::marks), Field("names", &E::names),
                     Field("seen", &E::seen), Field("timers", &E::timers), Field("rects", &E::rects),
                     Field("note", &E::note), Field("next", &E::next), Field("color", &E::color),
                     Field("levels", &E::levels), Field("meters", &E::meters), Field("steps", &E::steps),
                     Field("counts", &E::counts), Field("tool", &E::tool, SavedAs<ItemByKey>));
  }
};

// The values sit at edges. The total is one beyond 2^53 in size, so it would change if it passed
// through a double. 255 is the largest 8-bit number. `share` is a float and must still be written
// as 0.1, not with the digits of a widened double. "z" before "a" shows that observable maps keep
// their order, and `seen` has one element because an unordered set promises none.
constexpr const char* EverythingText =
    R"({"total":-9007199254740993,"small":255,"share":0.1,"exact":0.1,"size":5,"opened":"2026-12-31T14:49:06.1234567Z",)"
    R"("place":{"x":1.0,"y":-2.5,"z":0.0},"cells":[{"x":3,"y":4}],"marks":[true,false],"names":["a","b"],"seen":[7],)"
    R"("timers":{"-2":{"i":"t","mt":5}},"rects":{"r":{"Key":{"x":1.0,"y":2.0},"Value":{"x":3.0,"y":4.0}}},"note":null,)"
    R"("next":{"i":"n","mt":60},"color":{"r":1.0,"g":0.5,"b":0.0,"a":1.0},"levels":[1,2],"meters":[{"level":3}],"steps":[4,3],"counts":{"z":1,"a":2},"tool":"spade"})";

TEST(Json, WritesFieldsInDeclaredOrder) {
  Everything all;
  FromJson(EverythingText, all);
  EXPECT_EQ(all.size, Size::Large);
  EXPECT_EQ(ToJson(all), EverythingText);
}

TEST(Json, MissingKeysKeepTheirValueAndListsAreReplaced) {
  Everything all;
  all.note = "kept";
  // Unknown keys occur at the top and inside a timer. The cell uses the list form, and `share`
  // gets a whole number although it is a float. Timer 3 names no known key, so it keeps the 60
  // seconds it was constructed with.
  FromJson(R"({"later": [{}], "cells": [[8, 9]], "timers": {"3": {"later": 1}}, "share": 2})", all);
  EXPECT_EQ(all.note, "kept");
  EXPECT_EQ(all.share, 2);
  EXPECT_THAT(all.cells, testing::ElementsAre(Vec2Int{8, 9}));
  ASSERT_EQ(all.timers.size(), 1u);
  EXPECT_EQ(all.timers.at(3).seconds, 60);
}

TEST(Json, ErrorsSayWhereAndWhatWasExpected) {
  const std::string name = "engine::(anonymous namespace)::Everything";
  // Each problem continues the type name. The last case has no field, so the colon follows the
  // name directly. Map keys are part of the place, and they are converted too: "one" fails as an
  // int. For a missing member the place is its owner, here the second cell.
  const std::pair<const char*, const char*> cases[] = {
      {R"({"total": "x"})", ".total: expected a whole number, found \"x\""},
      {R"({"small": 256})", ".small: expected a number from 0 to 255, found 256"},
      {R"({"small": 1.5})", ".small: expected a whole number, found 1.5"},
      {R"({"share": -1e39})", ".share: expected a number up to 3.4e38, found -1e+39"},
      {R"({"timers": {"1": {"mt": []}}})", ".timers.1.mt: expected a whole number, found a list"},
      {R"({"timers": {"one": {}}})", ".timers.one: expected a whole number, found \"one\""},
      {R"({"cells": [{"x": 1, "y": 1}, {"x": 1}]})", ".cells[1]: \"y\" is missing"},
      {R"({"opened": "soon"})", ".opened: expected a date, found \"soon\""},
      {R"({"color": "#00gg00"})", ".color: expected a color like \"#ff8000\", found \"#00gg00\""},
      {R"({"tool": 3})", ".tool: expected a text, found 3"},
      {R"({"tool": "axe"})", ".tool: no item \"axe\""},
      {"null", ": expected a value, found null"},
  };
  for (const auto& [text, problem] : cases) {
    Everything all;
    try {
      FromJson(text, all);
      ADD_FAILURE() << text;
    } catch (const FormatError& error) {
      EXPECT_EQ(error.what(), name + problem);
    }
  }
}

TEST(Json, SyntaxErrorsSayTheLine) {
  try {
    FromJson<Timer>("{\n \"i\": \"a\",\n \"mt\" 5}");
    FAIL();
  } catch (const FormatError& error) {
    EXPECT_THAT(error.what(), testing::HasSubstr("Timer: line 3, column 7: syntax error"));
  }
  // The last text holds a complete object, and fails only because nothing may follow it.
  for (const char* text : {"", "{", "[1,", "{\"i\":\"a\"} x"}) EXPECT_THROW(FromJson<Timer>(text), FormatError) << text;
}

TEST(Json, FloatsAreShortAndReadBackTheSame) {
  EXPECT_EQ(ToJson(std::vector<float>{0.1f, 16777216, 1e-7f, -0.f}), "[0.1,16777216.0,1e-07,-0.0]");
  // Steps through bit patterns in a fixed sequence, so a failure can be repeated; unsigned
  // overflow simply wraps. The patterns can include NaN, which is unequal to itself, hence Same
  // instead of ==.
  std::uint32_t bits = 1;
  for (int i = 0; i < 20000; ++i) {
    bits = bits * 1664525 + 1013904223;
    const auto number = __builtin_bit_cast(float, bits);
    const auto back = FromJson<float>(ToJson(number));
    ASSERT_TRUE(Same(back, number)) << bits;
  }
  // JSON has no number for infinity, so this checks that its substitute reads back with the sign.
  EXPECT_EQ(FromJson<double>(ToJson(-std::numeric_limits<double>::infinity())), -HUGE_VAL);
}

TEST(Json, InvalidUtf8DoesNotLoseTheSave) {
  // The byte 0xFF never occurs in UTF-8. Only it may be replaced; the quote right behind it must
  // still be escaped.
  const Timer back = FromJson<Timer>(ToJson(Timer{"a\xff\"b", 7}));
  EXPECT_EQ(back.id, "a\uFFFD\"b");
  EXPECT_EQ(back.seconds, 7);
}

TEST(Json, RejectsHostileDocumentsQuickly) {
  // Stops at the 101st bracket.
  EXPECT_THROW(FromJson<Timer>(std::string(1'000'000, '[')), FormatError);
  // Refused for its size before any parsing.
  EXPECT_THROW(FromJson<Timer>(std::string(40 << 20, ' ')), FormatError);
  std::string many = "{";
  // Comparing each key with all earlier ones would take about 20 billion comparisons here. The
  // repeated "mt" also shows that the last one wins.
  for (int i = 0; i < 200'000; ++i) many += "\"" + std::to_string(i) + "\":0,";
  EXPECT_EQ(FromJson<Timer>(many + R"("mt":1,"mt":2})").seconds, 2);
}

TEST(Json, ColorsMayBeWrittenByHand) {
  // Six digits leave the color opaque; in the next line the last two of eight are the alpha.
  EXPECT_EQ(FromJson<Color>("\"#ff0000\""), Color(1, 0, 0, 1));
  EXPECT_EQ(FromJson<Color>("\"#00ff0000\""), Color(0, 1, 0, 0));
  EXPECT_EQ(FromJson<Color>("[0, 0, 1, 1]"), Color(0, 0, 1, 1));
}

TEST(Copy, CopiesAllFieldsButNoSubscribers) {
  Everything original, copy;
  FromJson(EverythingText, original);
  // Not part of the JSON, so comparing the texts below cannot cover it and it gets its own check.
  original.timers[4].isNew = true;
  Owner owner;
  int heard = 0;
  original.levels.Changes().Subscribe(owner, [&](const auto&) { ++heard; });
  CopyFields(original, copy);
  EXPECT_EQ(ToJson(copy), ToJson(original));
  EXPECT_TRUE(copy.timers[4].isNew);
  // The copy must own a timer of its own, not share the pointer.
  EXPECT_NE(copy.next, original.next);
  copy.levels.Set({});
  EXPECT_EQ(heard, 0);
}

}  // namespace
}  // namespace engine
