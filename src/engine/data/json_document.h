// JSON as a tree, for those who need more than whole records: the readers of scene files, and type converters.
#pragma once

#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

#include "engine/base/errors.h"
#include "engine/data/value_type.h"

namespace engine {

using Json = nlohmann::ordered_json;

Json ParseJson(std::string_view text);  // also with comments; throws FormatError: "line 3, column 7: ..."

// Where in a document a value stands, for messages: `Door.panels[2].speed`. Lives on the stack. The outermost key names
// the whole and may end with a colon: `things/door.json: panel.speed`.
struct JsonPlace {
  const JsonPlace* outer = nullptr;
  std::string_view key;
  int index = -1;

  std::string Text() const;
  std::string Message(std::string_view problem) const;  // "Door.speed: expected ..."
};

// Something in a document is not as expected.
class JsonError : public FormatError {
 public:
  JsonError(const JsonPlace& place, std::string_view problem, std::exception_ptr inner = nullptr)
      : FormatError(place.Message(problem), std::move(inner)) {}
};
[[noreturn]] void ThrowUnexpected(const JsonPlace& place, std::string_view expected, const Json& found);

// How texts name the objects that references point to. This one knows none and throws.
class References {
 public:
  virtual ~References() = default;
  virtual std::string NameOf(const ReferenceType& type, const void* reference) const;  // of one that was set
  virtual void Point(const ReferenceType& type, void* reference, const std::string& name) const;
  // After an error of `Point`: whether the rest of the document is of use without the object. The reference then stays
  // absent, and whoever says so has told of the error.
  virtual bool CanMiss(const std::string& /*name*/, const JsonError& /*error*/) const { return false; }

  static const References* Default;  // for those who name no others; assets set it
};

void ReadValue(const Json& json, const ValueType& type, void* value, const JsonPlace& place,
               const References* references = References::Default);
// For what people write by hand: also warns of keys that are no fields. `others` are allowed beside them.
void ReadHandwritten(const Json& json, const RecordType& type, void* record, const JsonPlace& place,
                     std::initializer_list<std::string_view> others,
                     const References* references = References::Default);
Json WriteValue(const ValueType& type, const void* value, const References* references = References::Default);

}  // namespace engine
