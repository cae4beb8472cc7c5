/*
 * Checks the exact text that JsonWriter produces and the calls it refuses. Four of the tests pass
 * lambdas to Written, which runs each on a fresh writer, so no open bracket leaks from one case
 * into the next. The last test keeps a single writer, because it checks the state that TakeText
 * leaves behind.
 */
#include "net/json/json_writer.h"

#include <gmock/gmock.h>

#include <cmath>
#include <functional>

namespace net {
namespace {

std::string Written(const std::function<void(JsonWriter&)>& write) {
  JsonWriter writer;
  write(writer);
  return writer.GetText();
}

TEST(JsonWriter, WritesBracketsAndCommas) {
  EXPECT_EQ(Written([](JsonWriter& w) {
              w.WriteObjectStart();
              w.WritePropertyName("a");
              w.WriteInt(1);
              w.WritePropertyName("b");
              w.WriteArrayStart();
              w.WriteArrayStart();
              w.WriteArrayEnd();
              w.WriteNull();
              w.WriteBool(true);
              w.WriteArrayEnd();
              w.WritePropertyName("c");
              w.WriteString("x");
              w.WritePropertyName("d");
              // WriteJson takes ready JSON over unchanged: 1.10 keeps its trailing zero, which a
              // trip through a double would lose.
              w.WriteJson(R"({"e":[1.10]})");
              w.WriteObjectEnd();
            }),
            R"({"a":1,"b":[[],null,true],"c":"x","d":{"e":[1.10]}})");
}

TEST(JsonWriter, WritesPureAscii) {
  EXPECT_EQ(Written([](JsonWriter& w) {
              w.WriteArrayStart();
              // The bytes ED A0 BD encode the lone surrogate D83D, which keeps its own escape. FF,
              // and C3 with nothing after it, are malformed UTF-8 and become FFFD.
              w.WriteString("\t\"\\/é\x01\x7f😀\xed\xa0\xbd|\xff|\xc3");
              w.WriteArrayEnd();
            }),
            R"(["\t\"\\/\u00E9\u0001\u007F\uD83D\uDE00\uD83D|\uFFFD|\uFFFD"])");
}

TEST(JsonWriter, WritesNumbersThatKeepTheirType) {
  EXPECT_EQ(Written([](JsonWriter& w) {
              w.WriteArrayStart();
              // Whole doubles keep ".0" so that a reader can tell them from integers. The sum is
              // really 0.30000000000000004 and is shortened to 0.3.
              for (const double number : {2.0, 0.5, 1e20, 0.1 + 0.2, -1e-7}) w.WriteDouble(number);
              for (const float number : {2.0f, 0.1f, 16777216.0f}) w.WriteFloat(number);
              w.WriteLong(INT64_MIN);
              w.WriteULong(UINT64_MAX);
              w.WriteArrayEnd();
            }),
            "[2.0,0.5,1E+20,0.3,-1E-07,2.0,0.1,16777216.0,-9223372036854775808,18446744073709551615]");
}

TEST(JsonWriter, RejectsCallsThatWouldBreakTheJson) {
  const std::function<void(JsonWriter&)> calls[] = {
      [](JsonWriter& w) { w.WriteInt(5); },
      [](JsonWriter& w) { w.WritePropertyName("a"); },
      [](JsonWriter& w) { w.WriteArrayEnd(); },
      [](JsonWriter& w) { w.WriteObjectStart(), w.WriteInt(5); },
      [](JsonWriter& w) { w.WriteObjectStart(), w.WriteArrayStart(); },
      [](JsonWriter& w) { w.WriteObjectStart(), w.WriteArrayEnd(); },
      [](JsonWriter& w) { w.WriteObjectStart(), w.WritePropertyName("a"), w.WritePropertyName("b"); },
      [](JsonWriter& w) { w.WriteObjectStart(), w.WritePropertyName("a"), w.WriteObjectEnd(); },
      [](JsonWriter& w) { w.WriteArrayStart(), w.WriteArrayEnd(), w.WriteArrayStart(); },
      [](JsonWriter& w) { w.WriteArrayStart(), w.WriteDouble(NAN); },
      [](JsonWriter& w) { w.WriteArrayStart(), w.WriteFloat(INFINITY); },
      [](JsonWriter& w) {
        // Nesting is limited: the writer must throw by the 101st open array at the latest.
        for (int i = 0; i < 101; ++i) w.WriteArrayStart();
      },
  };
  for (const auto& call : calls) EXPECT_THROW(Written(call), JsonError);
}

TEST(JsonWriter, StartsAgainAfterItsTextIsTaken) {
  JsonWriter writer;
  writer.WriteArrayStart();
  // TakeText hands out even unfinished text and forgets the open array; otherwise the next result
  // would not be a plain "{}".
  EXPECT_EQ(writer.TakeText(), "[");
  writer.WriteObjectStart();
  writer.WriteObjectEnd();
  EXPECT_EQ(writer.GetText(), "{}");
}

}  // namespace
}  // namespace net
