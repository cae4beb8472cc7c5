#include "net/fuzz/fuzz.h"
#include "net/json/json_mapper.h"

using namespace net;

struct Record {
  int number = 0;
  std::optional<double> fraction;
  std::string text;
  engine::DateTime date;
  Bytes bytes;
  std::vector<Record> list;

  static auto Fields() {
    return FieldList(Field("n", &Record::number), Field("f", &Record::fraction), Field("t", &Record::text),
                     Field("d", &Record::date), Field("b", &Record::bytes), Field("l", &Record::list));
  }
};

// Parsed data can be written, and reads back unchanged.
template <class T>
void CheckRoundTrip(std::string_view input) {
  T value;
  try {
    value = JsonMapper::ToObject<T>(input);
  } catch (const engine::Error&) {
    return;
  }
  const std::string text = JsonMapper::ToJson(value);
  Check(JsonMapper::ToJson(JsonMapper::ToObject<T>(text)) == text);
}

void Fuzz(std::string_view input) {
  CheckRoundTrip<Record>(input);
  CheckRoundTrip<Value>(engine::RepairUtf8(input));  // keys that differ in invalid characters become equal when written
}
