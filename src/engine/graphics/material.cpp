/*
 * Keeps a few named values in a flat list that is searched from the front. The getters read
 * through Find and fall back to zero or empty, while the setters write through At, which adds a
 * missing name and lets a value change its type.
 */
#include "engine/graphics/material.h"

#include <algorithm>

namespace engine {

const MaterialValues::Value* MaterialValues::Find(std::string_view name) const {
  const auto found = std::find_if(_values.begin(), _values.end(), [&](const auto& v) { return v.first == name; });
  return found == _values.end() ? nullptr : &found->second;
}

// A new name starts as the float 0 until the caller assigns to it. Adding another name may move
// the list, so the reference must be used at once.
MaterialValues::Value& MaterialValues::At(std::string_view name) {
  if (auto* value = Find(name)) return const_cast<Value&>(*value);
  return _values.emplace_back(name, 0.f).second;
}

float MaterialValues::GetFloat(std::string_view name) const {
  // std::get_if gives null for a null pointer as well as for another type, so one test covers
  // both.
  const auto* value = std::get_if<float>(Find(name));
  return value ? *value : 0;
}

Vec4 MaterialValues::GetVector(std::string_view name) const {
  const auto* value = std::get_if<Vec4>(Find(name));
  return value ? *value : Vec4();
}

Color MaterialValues::GetColor(std::string_view name) const {
  const Vec4 v = GetVector(name);
  return {v.x, v.y, v.z, v.w};
}

std::span<const Vec4> MaterialValues::GetVectors(std::string_view name) const {
  const auto* value = std::get_if<std::vector<Vec4>>(Find(name));
  return value ? std::span<const Vec4>(*value) : std::span<const Vec4>();
}

void MaterialValues::SetFloat(std::string_view name, float value) { At(name) = value; }
void MaterialValues::SetVector(std::string_view name, Vec4 value) { At(name) = value; }

void MaterialValues::SetVectors(std::string_view name, std::span<const Vec4> values) {
  auto& value = At(name);
  if (auto* old = std::get_if<std::vector<Vec4>>(&value)) {
    old->assign(values.begin(), values.end());  // reuses the memory: lights are set many times a second
  } else {
    value = std::vector<Vec4>(values.begin(), values.end());
  }
}

}  // namespace engine
