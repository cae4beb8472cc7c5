/*
 * Checks that C++ values survive the trip to JSON text and back, and that unsuitable text fails
 * with a telling error. The records declare a static Fields() that pairs names in the text with
 * data members or functions, and the mapper works from that list. Single values go through Read,
 * while whole records call ToObject and ToJson directly. Some tests take a third route, through a
 * Value tree with ToValue and FromValue.
 */
#include "net/json/json_mapper.h"

#include <gmock/gmock.h>

#include <cfloat>
#include <map>

namespace net {
namespace {

using engine::DateTime;
using engine::FormatError;
using engine::OutOfRangeError;
using testing::ElementsAre;
using testing::StartsWith;

// Travels as its number: Happy is written as 3, and the text "Happy" is refused.
enum class Mood : std::int64_t { Sad = -1, Happy = 3 };

struct Pet {
  std::string name;
  std::optional<float> weight;

  static auto Fields() { return FieldList(Field("name", &Pet::name), Field("weight", &Pet::weight)); }
  bool operator==(const Pet&) const = default;
};

struct Person {
  std::string name = "nobody";
  std::int64_t age = 0;
  bool isHome = false;
  Mood mood = Mood::Sad;
  double height = 0;
  DateTime born;
  std::vector<Pet> pets;
  std::map<std::string, int> scores;
  Value extra;

  static auto Fields() {
    return FieldList(Field("name", &Person::name), Field("age", &Person::age), Field("isHome", &Person::isHome),
                     Field("mood", &Person::mood), Field("height", &Person::height), Field("born", &Person::born),
                     Field("pets", &Person::pets), Field("scores", &Person::scores), Field("extra", &Person::extra));
  }
  bool operator==(const Person&) const = default;
};

// The value is wrapped in an array, because JSON text cannot be a bare number or string.
template <class T>
T Read(const std::string& value) {
  return JsonMapper::ToObject<std::vector<T>>("[" + value + "]").at(0);
}

// The age exceeds 32 bits, Tom's empty weight becomes null, and 2.0 keeps its fraction so that it
// reads back as a double.
TEST(JsonMapper, WritesRecordsAndReadsThemBack) {
  const Person person{"Ada",
                      5'000'000'000,
                      true,
                      Mood::Happy,
                      1.5,
                      DateTime(1815, 12, 10, 7, 5, 9),
                      {{"Rex", 2.1f}, {"Tom", {}}},
                      {{"chess", 7}},
                      ValueMap{{"a", ValueList{1, 2.0, nullptr}}}};
  const std::string text = JsonMapper::ToJson(person);
  EXPECT_EQ(text, R"({"name":"Ada","age":5000000000,"isHome":true,"mood":3,"height":1.5,"born":"12/10/1815 07:05:09",)"
                  R"("pets":[{"name":"Rex","weight":2.1},{"name":"Tom","weight":null}],"scores":{"chess":7},)"
                  R"("extra":{"a":[1,2.0,null]}})");
  EXPECT_EQ(JsonMapper::ToObject<Person>(text), person);
}

// "AGE" and "age" both match the age field and the later one wins, giving 2. The word after the
// closing brace is not JSON, yet nothing fails, because reading stops once the object is complete.
TEST(JsonMapper, FindsMembersInAnyOrderAndCaseAndSkipsOthers) {
  const auto person = JsonMapper::ToObject<Person>(
      R"({"AGE": 1, "zz": {"a": [true, {}]}, "mood": -1, "y": 0, "age": 2, "pets": [{"x": [], "Name": "Rex"}]} rest)");
  EXPECT_EQ(person.name, "nobody");
  EXPECT_EQ(person.age, 2);
  EXPECT_THAT(person.pets, ElementsAre(Pet{"Rex", {}}));
}

class Lamp {
 public:
  static auto Fields() {
    // A getter with a setter works both ways. With a getter alone, isLit is written but skipped
    // when read, even as an array; with a setter alone, refill is read but not written.
    return FieldList(Field("oil", &Lamp::Oil, &Lamp::SetOil), Field("isLit", &Lamp::IsLit),
                     Field("refill", &Lamp::Refill), Field("place", &Lamp::Place, &Lamp::SetPlace));
  }

  int Oil() const { return _oil; }
  void SetOil(int oil) {
    if (oil < 0) throw OutOfRangeError("a lamp cannot owe oil");
    _oil = oil;
  }
  bool IsLit() const { return _oil > 0; }
  // Adds where SetOil replaces, so the order matters: oil 7 and then null gives 107, while the
  // reverse gives 7. The optional lets null reach the function.
  void Refill(const std::optional<int>& amount) { _oil += amount.value_or(100); }
  std::string_view Place() const { return _place; }
  void SetPlace(std::string_view place) { _place = place; }

 private:
  int _oil = 0;
  std::string _place;
};

TEST(JsonMapper, ReadsAndWritesFieldsThroughFunctions) {
  const auto lamp = JsonMapper::ToObject<Lamp>(
      R"({"isLit": [false], "oil": 7, "refill": null, "place": "on the third shelf from the left"})");
  EXPECT_EQ(JsonMapper::ToJson(lamp), R"({"oil":107,"isLit":true,"place":"on the third shelf from the left"})");
  EXPECT_THROW(JsonMapper::ToObject<Lamp>(R"({"oil": -1})"), OutOfRangeError);
}

// Move-only because of the unique_ptr, so it must be moved into ToValue.
struct Cave {
  std::string name;
  std::unique_ptr<Cave> below;
  std::shared_ptr<Cave> exit;

  static auto Fields() {
    return FieldList(Field("name", &Cave::name), Field("below", &Cave::below), Field("exit", &Cave::exit));
  }
};

TEST(JsonMapper, RecordsCanHoldTheirOwnKind) {
  const std::string text =
      R"({"name":"hall","below":{"name":"pit","below":null,"exit":null},"exit":{"name":"gate","below":null,"exit":null}})";
  auto hall = JsonMapper::ToObject<Cave>(text);
  EXPECT_EQ(hall.below->name, "pit");
  EXPECT_EQ(JsonMapper::ToJson(hall), text);
  EXPECT_EQ(JsonMapper::FromValue<Cave>(JsonMapper::ToValue(std::move(hall))).exit->name, "gate");

  const auto loop = std::make_shared<Cave>();
  loop->exit = loop;
  EXPECT_THROW(JsonMapper::ToJson(*loop), JsonError);
  // Breaks the cycle; otherwise the cave would keep itself alive and leak.
  loop->exit = nullptr;
}

TEST(JsonMapper, ConvertsNumbersAndTexts) {
  // Halves go up: -7.5 becomes -7, where std::round would give -8.
  EXPECT_EQ(Read<std::int32_t>("7.5"), 8);
  EXPECT_EQ(Read<std::int32_t>("-7.5"), -7);
  EXPECT_EQ(Read<std::uint64_t>("18446744073709551615"), UINT64_MAX);
  EXPECT_EQ(Read<double>("3000000000"), 3e9);
  // Rounded to 15 digits, DBL_MAX would become 1.79769313486232e308, which no double can hold.
  const std::vector<double> largest = {DBL_MAX};
  EXPECT_EQ(Read<std::vector<double>>(JsonMapper::ToJson(largest)), largest);
  EXPECT_EQ(Read<Bytes>("[1, 2]"), (Bytes{1, 2}));
  EXPECT_EQ(Read<Bytes>("\"AQI=\""), (Bytes{1, 2}));
  EXPECT_EQ(Read<DateTime>("\"2026-01-02T03:04:05Z\""), DateTime(2026, 1, 2, 3, 4, 5));
  // The month comes first, PM adds 12 hours, and 12 am is hour 0.
  EXPECT_EQ(Read<DateTime>("\"01/02/2027 3:04 PM\""), DateTime(2027, 1, 2, 15, 4, 0));
  EXPECT_EQ(Read<DateTime>("\"1/2/2027 12:04:05 am\""), DateTime(2027, 1, 2, 0, 4, 5));
  EXPECT_EQ(Read<DateTime>("\"01/02/2027\""), DateTime(2027, 1, 2));
  EXPECT_EQ(Read<std::string>("null"), "");
}

TEST(JsonMapper, SingleCharactersAreStrings) {
  EXPECT_EQ(JsonMapper::ToJson(std::vector<char16_t>{u'a', u'\u00e9', u'"'}), R"(["a","\u00E9","\""])");
  EXPECT_EQ(Read<char16_t>("\"\u00e9\""), u'\u00e9');
  EXPECT_EQ(Read<char>("\"a\""), 'a');
  // The emoji is one character but two UTF-16 units, so it does not fit in a char16_t.
  for (const char* noLetter : {"\"\"", "\"ab\"", "\"\xf0\x9f\x98\x80\""}) {
    EXPECT_ANY_THROW(Read<char16_t>(noLetter)) << noLetter;
  }
}

TEST(JsonMapper, RejectsValuesThatDoNotFit) {
  EXPECT_THROW(Read<std::uint8_t>("300"), OutOfRangeError);
  EXPECT_THROW(Read<std::uint32_t>("-1"), OutOfRangeError);
  EXPECT_THROW(Read<std::int32_t>("3e9"), OutOfRangeError);
  // This is 2^63, one above the largest int64. The fraction makes it a double, and INT64_MAX
  // converted to double is 2^63 too, so a check with <= against that would let it pass.
  EXPECT_THROW(Read<std::int64_t>("9223372036854775808.0"), OutOfRangeError);
  for (const char* noDate : {"\"soon\"", "\"01/02/2027 13:04 PM\"", "\"01/02/2027 3:04 PX\"", "\"01/02/2027 3\""}) {
    EXPECT_THROW(Read<DateTime>(noDate), FormatError) << noDate;
  }
  EXPECT_THROW(Read<int>("null"), JsonError);
  EXPECT_THROW(Read<int>("\"5\""), JsonError);
  EXPECT_THROW(Read<Mood>("\"Happy\""), JsonError);
  EXPECT_THROW(Read<bool>("1"), JsonError);
  EXPECT_THROW(Read<std::string>("1"), JsonError);
  EXPECT_THROW(Read<int>("[1]"), JsonError);
  EXPECT_THROW(Read<Pet>("[1]"), JsonError);
  // A record takes the last of two equal names, but a Value refuses them.
  EXPECT_THROW(Read<Value>(R"({"a": 1, "a": 2})"), JsonError);
  EXPECT_THROW(JsonMapper::ToObject<Pet>(""), JsonError);
  EXPECT_THROW(JsonMapper::ToJson(5), JsonError);
}

TEST(JsonMapper, ReportsWhereItFails) {
  // Returns the message, which starts with the path. "none" matches no expected prefix, so a text
  // that is accepted fails the test too.
  const auto failure = [](const char* text) -> std::string {
    try {
      JsonMapper::ToObject<Person>(text);
      return "none";
    } catch (const engine::Error& error) {
      return error.what();
    }
  };
  EXPECT_THAT(failure(R"({"pets": [{"name": "Rex", "weight": 1}, {"weight": "much"}]})"),
              StartsWith("pets[1].weight: "));
  EXPECT_THAT(failure(R"({"scores": {"chess": 1, "go": 3e9}})"), StartsWith("scores.go: "));
  // The path names the last item read, the 3 at index 1 of the second inner array. The '}' has
  // index 21, and the byte reported is the position after it.
  EXPECT_THAT(failure(R"({"extra": [[1], [2, 3}})"), StartsWith("extra[1][1]: unexpected '}' in JSON at byte 22"));
  EXPECT_THROW(JsonMapper::FromValue<Pet>(ValueMap{{"name", 1}}), JsonError);
}

struct Celsius {
  double degrees = 0;
};

TEST(JsonMapper, AcceptsConversionsFromItsCallers) {
  // Comes first, because after the registration the same Read succeeds.
  EXPECT_THROW(Read<Celsius>("20.5"), JsonError);
  JsonMapper::RegisterImporter<double, Celsius>([](const double& degrees) { return Celsius{degrees}; });
  EXPECT_EQ(Read<Celsius>("20.5").degrees, 20.5);
}

TEST(JsonMapper, KeepsRecordsInValues) {
  const Pet rex{"Rex", 2.5f};
  const Value value = JsonMapper::ToValue(std::vector{rex});
  EXPECT_EQ(JsonMapper::ToJson(value), R"([{"name":"Rex","weight":2.5}])");
  // The list item holds the Pet itself, not a map of its members, so If finds it by type.
  EXPECT_EQ(*value.As<ValueList>()[0].If<Pet>(), rex);
  EXPECT_EQ(JsonMapper::FromValue<std::vector<Pet>>(value), std::vector{rex});
  EXPECT_EQ(JsonMapper::FromValue<Pet>(ValueMap{{"name", "Rex"}, {"weight", 2.5}}), rex);
  EXPECT_EQ(JsonMapper::FromValue<std::int16_t>(7.0), 7);
  EXPECT_THAT(JsonMapper::FromValue<std::vector<std::int64_t>>(ValueList{9007199254740991.0}),
              ElementsAre(9007199254740991));
  EXPECT_EQ(JsonMapper::FromValue<Mood>(JsonMapper::ToValue(Mood::Happy)), Mood::Happy);
}

}  // namespace
}  // namespace net
