// JSON as a tree, for code that needs more than whole records, such as the readers of scene files.
#pragma once

#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

#include "engine/base/errors.h"
#include "engine/data/value_type.h"

namespace engine {

using Json = nlohmann::ordered_json;

Json ParseJson(std::string_view text);  // may contain comments; throws FormatError: "line 3, column 7: ..."

// The place of a value in a document, for messages: `Door.panels[2].speed`. Lives on the stack. The outermost key names
// the document and may end with a colon: `things/door.json: panel.speed`.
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

// Finds the objects that files refer to by name. This base class finds none and throws.
class References {
 public:
  virtual ~References() = default;
  virtual void Point(const ReferenceType& type, void* reference, const std::string& name) const;
  // After an error in `Point`: whether the rest of the document is usable without the object. If so, the reference
  // stays absent, and this function has to report the error.
  virtual bool CanMiss(const std::string& /*name*/, const JsonError& /*error*/) const { return false; }

  static const References* Default;  // used if no others are given; set by the assets
};

void ReadValue(const Json& json, const ValueType& type, void* value, const JsonPlace& place,
               const References* references = References::Default);
// For files written by hand: also warns about keys that are neither fields nor `others`.
void ReadHandwritten(const Json& json, const RecordType& type, void* record, const JsonPlace& place,
                     std::initializer_list<std::string_view> others,
                     const References* references = References::Default);
Json WriteValue(const ValueType& type, const void* value);

}  // namespace engine
