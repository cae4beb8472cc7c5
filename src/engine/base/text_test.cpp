/*
 * Checks the conversions between numbers and text, patterns, names of enumerations, splitting and
 * Unicode. Most expectations are exact texts, so they also fix the format that saved or displayed
 * numbers have. Reading is checked with one table that runs through both the double and the int
 * parser.
 */
#include "engine/base/text.h"

#include <gmock/gmock.h>

#include <clocale>
#include <cmath>

#include "engine/base/errors.h"
#include "engine/base/unicode.h"

namespace engine {
namespace {

using testing::ElementsAre;

TEST(Text, WritesNumbersInTheGeneralForm) {
  EXPECT_EQ(ToText(0.1f), "0.1");
  EXPECT_EQ(ToText(1.0), "1");
  EXPECT_EQ(ToText(-0.0f), "0");
  EXPECT_EQ(ToText(1e20), "1E+20");
  EXPECT_EQ(ToText(0.00001f), "1E-05");
  // Eight digits do not fit into seven, so the value is rounded and takes an exponent.
  EXPECT_EQ(ToText(16777216.f), "1.677722E+07");
  // The sum is stored as 0.30000000000000004; 15 digits hide the error.
  EXPECT_EQ(ToText(0.1 + 0.2), "0.3");
  EXPECT_EQ(ToText(true), "True");
}

TEST(Text, ReadsNumbersInEachCommonStyle) {
  // isFloat and isInt tell whether the text parses as double and as int. The value is what the
  // double must hold afterwards, which is 0 for a refused text.
  const struct {
    const char* text;
    bool isFloat, isInt;
    double value;
  } cases[] = {
      {"12", true, true, 12},
      {" -7 ", true, true, -7},
      {"7-", true, true, -7},
      {"(3)", true, true, -3},
      {"5.0", true, true, 5},
      {"5.5", true, false, 5.5},
      {"1e3", true, true, 1000},
      {"1,234.50", true, false, 1234.5},
      {".25", true, false, 0.25},
      {"\u00a4 8", true, true, 8},
      {"3000000000", true, false, 3e9},
      {"1e-400", true, false, 0},
      {"-2147483648", true, true, INT32_MIN},
      {"000", true, true, 0},
      {"", false, false, 0},
      {"- 5", false, false, 0},
      {"(3", false, false, 0},
      {"1e", false, false, 0},
      {"1 2", false, false, 0},
      {"--1", false, false, 0},
      {"1e400", false, false, 0},
      {"ten", false, false, 0},
      {"1.2.3", false, false, 0},
      {",5", false, false, 0},
  };
  for (const auto& c : cases) {
    // Starts at neither 0 nor an expected value, so a parser that leaves it untouched on failure
    // is noticed.
    double number = 99;
    EXPECT_EQ(TryParse(c.text, number), c.isFloat) << c.text;
    EXPECT_EQ(number, c.value) << c.text;
    int integer = 99;
    EXPECT_EQ(TryParse(c.text, integer), c.isInt) << c.text;
    EXPECT_EQ(integer, c.isInt ? static_cast<int>(c.value) : 0) << c.text;
  }
  float infinite = 0;
  EXPECT_TRUE(TryParse(ToText(-INFINITY), infinite));
  EXPECT_EQ(infinite, -INFINITY);

  bool isTrue = false;
  EXPECT_TRUE(TryParse(" tRUE ", isTrue));
  EXPECT_TRUE(isTrue);
  EXPECT_TRUE(TryParse("false", isTrue));
  EXPECT_FALSE(TryParse("1", isTrue));
}

TEST(Text, FormatsPatternsFromTheContent) {
  // Three braces in a row are a literal one and the start or end of an argument.
  EXPECT_EQ(Format("{1}/{0} {{{2:.1f}}} {3}", 3, std::string("a"), 2.0, true), "a/3 {2.0} True");
  // A null text counts as empty.
  EXPECT_EQ(Format("{0}{1}", 1e20f, static_cast<const char*>(nullptr)), "1E+20");
  // The last one has a valid index but a spec that fmt refuses; its error must arrive as a
  // FormatError.
  for (const auto* bad : {"{0", "0}", "{}", "{x}", "{1}", "{0:wide}"}) {
    EXPECT_THROW(Format(bad, 5), FormatError) << bad;
  }
  const auto bold = [](std::string_view spec, const FormatArgument& argument) {
    return spec == "bold" ? std::optional("*" + argument.Text() + "*") : std::nullopt;
  };
  // The function returns nothing for "03", so fmt pads the number.
  EXPECT_EQ(FormatWith("{0:bold} {0:03}", {7}, bold), "*7* 007");
}

// Play has no name in NamesOf and is therefore written as its number, 4.
enum class Scene { Loading, Map = 3, Play = 4 };
constexpr auto NamesOf(Scene) {
  return std::to_array<EnumName<Scene>>({{Scene::Loading, "Loading"}, {Scene::Map, "Map"}});
}

TEST(Text, KnowsTheNamesOfEnumerations) {
  EXPECT_EQ(Format("{0} {1}", Scene::Map, Scene::Play), "Map 4");
  Scene scene;
  EXPECT_TRUE(TryParse("Map", scene));
  EXPECT_EQ(scene, Scene::Map);
  EXPECT_FALSE(TryParse("map", scene));
  // A failed parse does not keep the old value Map but sets the enumerator with value 0.
  EXPECT_EQ(scene, Scene::Loading);
  EXPECT_TRUE(TryParse("mAP", scene, AnyCase));
  EXPECT_EQ(scene, Scene::Map);

  EXPECT_EQ(ByName::Write(Scene::Map), "Map");
  // Read ignores the letter case, unlike TryParse without AnyCase.
  ByName::Read("loading", scene);
  EXPECT_EQ(scene, Scene::Loading);
  EXPECT_THROW(ByName::Read("Mapp", scene), FormatError);
}

TEST(Text, SplitsAndTrims) {
  EXPECT_THAT(Split("a,,b", ','), ElementsAre("a", "", "b"));
  EXPECT_THAT(Split("", ','), ElementsAre(""));
  EXPECT_EQ(Trim(" \t a b\n"), "a b");
}

TEST(Unicode, CountsUtf16UnitsAndKeepsLoneSurrogates) {
  EXPECT_EQ(Utf16Length("é"), 1);
  EXPECT_EQ(Utf16Length("😀"), 2);
  const auto halves = ToUtf16("a😀b");
  // The text has four units, and the cut after two separates the halves of the emoji.
  const auto first = halves.substr(0, 2), second = halves.substr(2);
  EXPECT_EQ(ToUtf16(ToUtf8(first)), first);
  // Joining the UTF-8 of both pieces must restore the pair, although each half was encoded on its
  // own.
  EXPECT_EQ(ToUtf16(ToUtf8(first) + ToUtf8(second)), halves);
  // Each invalid byte gives its own U+FFFD, also the two of the character that is cut short.
  EXPECT_EQ(ToUtf16("a\xff\xe2\x82"), u"a\uFFFD\uFFFD\uFFFD");
}

TEST(Unicode, KnowsLettersOfAllLanguagesUnderAnyLocale) {
  EXPECT_EQ(ToLower("ÄЖ İ9"), "äж i9");
  EXPECT_EQ(ToUpper("äж"), "ÄЖ");
  EXPECT_TRUE(IsUpper(U'Ж'));
  EXPECT_TRUE(EqualsIgnoringCase("Ärger", "äRGER"));
}

}  // namespace
}  // namespace engine
