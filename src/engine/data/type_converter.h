// The JSON form of simple types such as vectors and dates. Converters are kept in an ordered list; the first that
// accepts a type handles it.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/data/json_document.h"

namespace engine {

class TypeConverter {
 public:
  virtual ~TypeConverter() = default;

  virtual bool Accepts(const std::type_info& type) const = 0;
  virtual Json Write(const std::type_info& type, const void* value) const = 0;
  virtual void Read(const Json& json, const std::type_info& type, void* value, const JsonPlace& place) const = 0;
};

using TypeConverters = std::vector<std::shared_ptr<const TypeConverter>>;

// For vectors and rectangles, colors, dates.
TypeConverters DefaultTypeConverters();

// Replaces the list. Call this at startup, since other threads read files too.
void UseTypeConverters(TypeConverters converters);
const TypeConverter& TypeConverterFor(const std::type_info& type);  // throws NotSupportedError

// For types that are just numbers: {"x": 1, "y": 2}. Also reads [1, 2], as people write it, and null as zeros.
class NumbersConverter : public TypeConverter {
 public:
  struct Form {
    const std::type_info& type;
    std::vector<const char*> names;
    const ValueType& number = Description<float>::type;
  };
  explicit NumbersConverter(std::vector<Form> forms) : _forms(std::move(forms)) {}

  bool Accepts(const std::type_info& type) const override { return Find(type); }
  Json Write(const std::type_info& type, const void* value) const override;
  void Read(const Json& json, const std::type_info& type, void* value, const JsonPlace& place) const override;

 private:
  const Form* Find(const std::type_info& type) const;

  std::vector<Form> _forms;
};

// Colors as {"r": 1, "g": 0.5, "b": 0, "a": 1}; also reads "#ff8000" and "#ff8000ff".
class ColorConverter final : public NumbersConverter {
 public:
  ColorConverter() : NumbersConverter({{typeid(Color), {"r", "g", "b", "a"}}}) {}
  void Read(const Json& json, const std::type_info& type, void* value, const JsonPlace& place) const override;
};

// Dates as "2026-12-31T14:49:06.1234567Z", which keeps every tick and the kind.
class IsoDateConverter final : public TypeConverter {
 public:
  bool Accepts(const std::type_info& type) const override { return type == typeid(DateTime); }
  Json Write(const std::type_info& type, const void* value) const override;
  void Read(const Json& json, const std::type_info& type, void* value, const JsonPlace& place) const override;
};

}  // namespace engine
