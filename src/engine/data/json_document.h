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

// Where in a document a value stands, for messages: `Door.panels[2].speed`. Lives on the stack.
struct JsonPlace {
  const JsonPlace* outer = nullptr;
  std::string_view key;
  int index = -1;

  std::string Text() const;
};

// Something in a document is not as expected. The message begins with the place.
class JsonError : public FormatError {
 public:
  JsonError(const JsonPlace& place, const std::string& problem, std::exception_ptr inner = nullptr)
      : FormatError(place.Text() + ": " + problem, std::move(inner)) {}
};
[[noreturn]] void ThrowUnexpected(const JsonPlace& place, std::string_view expected, const Json& found);

// How texts name the objects that references point to.
class References {
 public:
  virtual ~References() = default;
  virtual std::string NameOf(const ReferenceType& type, const void* reference) const = 0;  // of one that is not absent
  virtual void Point(const ReferenceType& type, void* reference, const std::string& name) const = 0;  // or throws

  // Used where nobody gives others; assets set it.
  static inline const References* Default = nullptr;
};

void ReadValue(const Json& json, const ValueType& type, void* value, const JsonPlace& place,
               const References* references = References::Default);
Json WriteValue(const ValueType& type, const void* value, const References* references = References::Default);

}  // namespace engine
