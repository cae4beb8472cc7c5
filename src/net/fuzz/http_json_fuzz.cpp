#include "engine/base/encoding.h"
#include "net/fuzz/fuzz.h"
#include "net/http/http_json.h"

using namespace net;

void Fuzz(std::string_view input) {
  bool success;
  HttpJson::TryDecode(input, success);
  // Keys that differ only in invalid characters become equal when written.
  const Value value = HttpJson::TryDecode(engine::RepairUtf8(input), success);
  if (!success) return;
  const auto text = HttpJson::Encode(value);
  Check(text && HttpJson::Encode(HttpJson::TryDecode(*text, success)) == text && success);
}
