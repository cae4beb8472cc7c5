/*
 * Pins down how Value converts, which type it hands its content out as, and how ValueMap behaves
 * once it is large enough to use its hash table. The conversion tests pair values with expected
 * results or exception types, so they also record which error belongs to which kind of bad input.
 */
#include "net/json/value.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include <cmath>

namespace net {

using engine::CastError;
using engine::FormatError;
using engine::OutOfRangeError;

// Unlike JSON output, display text drops the ".0" of whole doubles. Exponents show from 1E+15
// upwards and at 1E-05, while 0.0001 stays plain.
TEST(Value, ConvertsToText) {
  const std::pair<Value, std::string> cases[] = {
      {{}, ""},
      {true, "True"},
      {-5, "-5"},
      {UINT64_MAX, "18446744073709551615"},
      {1.0, "1"},
      {0.1 + 0.2, "0.3"},
      {1e20, "1E+20"},
      {1e15, "1E+15"},
      {1e-5, "1E-05"},
      {0.0001, "0.0001"},
      {"a\"b", "a\"b"},
      {ValueList{1, "x", nullptr}, "[1,\"x\",null]"},
      {Bytes{1, 2}, "[1,2]"},
      {ValueMap{{"a", 1}}, "{\"a\":1}"},
      {OutOfRangeError("too far"), "too far"},
  };
  for (const auto& [value, text] : cases) EXPECT_EQ(value.ToText(), text);
}

TEST(Value, ConvertsNumbersThatFit) {
  EXPECT_EQ(Value(2.5).ToInt32(), 2);
  EXPECT_EQ(Value(3.5).ToInt32(), 4);
  EXPECT_EQ(Value(" +12 ").ToInt32(), 12);
  EXPECT_EQ(Value().ToInt64(), 0);
  EXPECT_EQ(Value("1.5").ToDouble(), 1.5);
  // A double cannot hold 2^64 - 1, so it rounds up to 2^64.
  EXPECT_EQ(Value(UINT64_MAX).ToDouble(), 0x1p64);
  EXPECT_TRUE(Value("True").ToBool());
  EXPECT_TRUE(Value(UINT64_MAX).ToBool());

  EXPECT_THROW(Value(3e9).ToInt32(), OutOfRangeError);
  EXPECT_THROW(Value(UINT64_MAX).ToInt64(), OutOfRangeError);
  EXPECT_THROW(Value(NAN).ToInt64(), OutOfRangeError);
  // Digits that exceed the integer range already fail in parsing, hence FormatError and not
  // OutOfRangeError.
  EXPECT_THROW(Value("99999999999999999999").ToInt64(), FormatError);
  EXPECT_THROW(Value("1.5").ToInt32(), FormatError);
  EXPECT_THROW(Value("").ToDouble(), FormatError);
  EXPECT_THROW(Value(ValueList{1}).ToInt32(), CastError);
  EXPECT_THROW(Value(ValueList{}).ToBool(), CastError);
}

TEST(Value, ReturnsItsContentOnlyAsItsOwnType) {
  Value value = ValueMap{{"list", ValueList{1}}};
  // The mutable As returns a reference into the stored value, so this changes the list in place.
  value.As<ValueMap>()["list"].As<ValueList>().push_back("two");
  EXPECT_EQ(value, Value(ValueMap{{"list", ValueList{1, "two"}}}));
  EXPECT_EQ(value.If<std::string>(), nullptr);
  EXPECT_THROW(value.As<std::string>(), CastError);

  const Value error = OutOfRangeError("too far");
  // Errors are matched by dynamic_cast: the own class and its base fit, an unrelated error class
  // gives null.
  EXPECT_NE(error.If<OutOfRangeError>(), nullptr);
  EXPECT_NE(error.If<engine::Error>(), nullptr);
  EXPECT_EQ(error.If<FormatError>(), nullptr);
}

TEST(ValueMap, KeepsTheOrderOfItsKeysAndFindsThemAmongMany) {
  ValueMap map;
  // 7919 and 5000 share no factor, so each number below 5000 comes up exactly once, out of order;
  // i = 1 gives 7919 - 5000 = 2919. On the way the table is built anew at 17, 65, 257, 1025 and
  // 4097 entries.
  for (int i = 0; i < 5000; ++i) map[fmt::format("key {}", i * 7919 % 5000)] = i;
  EXPECT_EQ(map.Size(), 5000);
  EXPECT_EQ(map.begin()[1].key, "key 2919");
  for (const auto& [key, value] : map) ASSERT_EQ(map.At(key), value);
  EXPECT_FALSE(map.Add("key 1", 0));
  EXPECT_FALSE(map.Has("key"));
  EXPECT_THROW(map.At("key"), engine::KeyMissingError);
}

}  // namespace net
