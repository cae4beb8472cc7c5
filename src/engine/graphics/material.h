// Named values that control how something is drawn. Materials are shared; every renderer also has values of its own.
//
//   renderer.Values().SetFloat("phase", 0.3f);
//   float phase = renderer.Values().GetFloat("phase");
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "engine/graphics/texture.h"

namespace engine {

struct Vec4 {
  float x = 0, y = 0, z = 0, w = 0;
  constexpr bool operator==(const Vec4&) const = default;
};

class MaterialValues {
 public:
  // Values that are not set, or have another type, read as zero or empty.
  bool Has(std::string_view name) const { return Find(name) != nullptr; }
  float GetFloat(std::string_view name) const;
  Vec4 GetVector(std::string_view name) const;
  Color GetColor(std::string_view name) const;  // the same values as a vector
  std::span<const Vec4> GetVectors(std::string_view name) const;

  void SetFloat(std::string_view name, float value);
  void SetVector(std::string_view name, Vec4 value);
  void SetColor(std::string_view name, const Color& value) { SetVector(name, {value.r, value.g, value.b, value.a}); }
  void SetVectors(std::string_view name, std::span<const Vec4> values);

  bool operator==(const MaterialValues&) const = default;

 private:
  using Value = std::variant<float, Vec4, std::vector<Vec4>>;
  const Value* Find(std::string_view name) const;
  Value& At(std::string_view name);

  std::vector<std::pair<std::string, Value>> _values;  // only a few: faster than a map
};

class Material final : public Object, public MaterialValues {
 public:
  explicit Material(std::string name) : _name(std::move(name)) {}

  const std::string& Name() const { return _name; }

 private:
  std::string _name;
};

}  // namespace engine
