/*
 * Checks the options of a parameter and the link between its text and its value. The ParamSet
 * tests write options as text and read them back as numbers, flags and lists. The ParamDefinition
 * tests change one side and look at the other, including text that does not parse. Where a failure
 * should be reported, a log capture counts the messages.
 */
#include <gmock/gmock.h>

#include "engine/base/log.h"
#include "foundation/amounts/amounts.h"
#include "foundation/params/param_definition.h"
#include "foundation/params/param_json.h"

namespace foundation {
namespace {

using engine::Rect;
using engine::Vec2;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Optional;
using testing::Pair;
using testing::SizeIs;

TEST(ParamSet, KeepsThePlaceOfAKey) {
  ParamSet set;
  ParamWriter::SetFloat(set, StepKey, 9);
  ParamWriter::SetText(set, "title", "Speed");
  // "step" exists, so it changes from 9 to 0.25 in first place; "min" and "max" are new and go
  // behind "title".
  ParamWriter::SetDefaultTriple(set);
  EXPECT_THAT(set.Entries, Optional(ElementsAre(Pair("step", "0.25"), Pair("title", "Speed"), Pair("min", "0.5"),
                                                Pair("max", "3"))));
  EXPECT_TRUE(set.Remove("title"));
  EXPECT_FALSE(set.Remove("title"));
}

TEST(ParamSet, ReadsNumbersInAnyStyle) {
  ParamSet set;
  // T follows from the reader that is passed in, so one helper serves the three types.
  const auto read = [&set]<class T>(bool (*tryGet)(const ParamSet&, std::string_view, T&), std::string text) {
    ParamWriter::SetText(set, "key", std::move(text));
    // Starts at 1, so that a 0 or false after a failed read shows that the reader reset it.
    T value = T(1);
    const bool isRead = tryGet(set, "key", value);
    return std::pair(isRead, value);
  };
  EXPECT_THAT(read(&ParamReader::TryGetInt, "5.0"), Pair(true, 5));
  EXPECT_THAT(read(&ParamReader::TryGetInt, "5.5"), Pair(false, 0));
  EXPECT_THAT(read(&ParamReader::TryGetFloat, "1e3"), Pair(true, 1000));
  EXPECT_THAT(read(&ParamReader::TryGetValue, "true"), Pair(true, true));
  // Only the parse fails here: "1" is a number but not a flag, so the result is false because of
  // the failure, not because of the value.
  EXPECT_THAT(read(&ParamReader::TryGetValue, "1"), Pair(false, false));
}

TEST(ParamSet, HasNoTextForAMissingKey) {
  ParamSet set;
  ParamText text = "old";
  int number = 1;
  EXPECT_FALSE(ParamReader::TryGetString(set, "key", text));
  EXPECT_EQ(text, std::nullopt);
  EXPECT_FALSE(set.Remove("key"));

  ParamWriter::SetInt(set, "other", 1);
  EXPECT_TRUE(ParamReader::TryGetString(set, "key", text));  // it has options, but not this one
  EXPECT_EQ(text, std::nullopt);
  EXPECT_FALSE(ParamReader::TryGetInt(set, "key", number));
  EXPECT_EQ(number, 0);
}

TEST(ParamSet, HoldsListsAsJson) {
  ParamSet set;
  SetJson(set, ValuesKey, std::vector<int>{1, 4});
  std::vector<int> values;
  EXPECT_TRUE(TryGetJson(set, ValuesKey, values));
  EXPECT_THAT(values, ElementsAre(1, 4));

  engine::LogCapture log;
  // Valid JSON, but its second element is not an integer, so the conversion fails and is logged
  // once.
  ParamWriter::SetText(set, ValuesKey, "[1, \"x\"]");
  EXPECT_FALSE(TryGetJson(set, ValuesKey, values));
  EXPECT_THAT(log.Texts(), SizeIs(1));
}

TEST(ParamDefinition, KeepsTextAndValueInSync) {
  IntParamDefinition count("count", "12.0");
  EXPECT_EQ(count.Value.Value(), 12);
  EXPECT_EQ(count.Text.Value(), "12");
  count.Value.Set(-3);
  EXPECT_EQ(count.Text.Value(), "-3");
  count.Text.Set("7");
  EXPECT_EQ(count.Value.Value(), 7);
  // The value changes from 7 to 0, and that change rewrites the text as "0".
  count.Text.Set("x");
  EXPECT_EQ(count.Value.Value(), 0);
  EXPECT_EQ(count.Text.Value(), "0");
  count.Text.Set("y");  // the value does not change, so the text is not corrected
  EXPECT_EQ(count.Text.Value(), "y");
}

TEST(ParamDefinition, NormalizesItsInitialText) {
  // The text is parsed to true and written back in the normal form of ParamFormat, with a capital
  // letter.
  EXPECT_EQ(BoolParamDefinition("on", "true").Text.Value(), "True");
  EXPECT_EQ(FloatParamDefinition("speed").Text.Value(), "0");
  // The plain definition has no subscriptions, so an absent text stays absent.
  EXPECT_EQ(TextParamDefinition("name").Text.Value(), std::nullopt);
  EXPECT_EQ(RectParamDefinition("area", JsonSafe::Serialize(Rect{-0.5f, -0.5f, 1, 1})).Value.Value(),
            (Rect{-0.5f, -0.5f, 1, 1}));

  engine::LogCapture log;
  const Vector2ParamDefinition point("point", "no JSON");
  EXPECT_EQ(point.Value.Value(), Vec2());
  // The value was zero already, yet the text is corrected: during construction the value's
  // subscription writes the text once in any case.
  EXPECT_EQ(point.Text.Value(), R"({"x":0.0,"y":0.0})");
  EXPECT_THAT(log.Texts(), SizeIs(1));
}

TEST(ParamDefinition, KnowsTheNamesOfItsEnumeration) {
  // The text holds the number of the enumeration value; the names serve only for display and
  // choice here, as "2" and "gems" show.
  const EnumParamDefinitionOf<AmountKind> kind("kind", "2");
  EXPECT_EQ(kind.Value.Value(), static_cast<int>(AmountKind::Gems));
  EXPECT_THAT(kind.EnumType, testing::Contains(Pair(2, "gems")));
}

TEST(ParamDefinition, KeepsTheSamePathObject) {
  PointListParamDefinition path("path");
  // No text was given, so this is the text of the initial list of two points.
  const std::string first = *path.Text.Value();
  EXPECT_EQ(path.Value, PointList(2));

  path.Text.Set(R"({"points": [[0, 0], [0, 2]], "length": 9})");
  // The length is that of the path from (0, 0) to (0, 2), not the 9 in the text.
  EXPECT_FLOAT_EQ(path.Value.Length(), 2);
  // Changing the list directly also updates the text, which returns to its first form.
  path.Value.SetFrom(PointList(2));
  EXPECT_EQ(path.Text.Value(), first);

  engine::LogCapture log;
  // Incomplete JSON is logged and the points stay, unlike the number above, which falls back to 0.
  path.Text.Set("{");
  EXPECT_EQ(path.Value, PointList(2));
  EXPECT_THAT(log.Texts(), SizeIs(1));
}

}  // namespace
}  // namespace foundation
