// One parameter of an object in a level: the text that is saved and edited, and the value that the object follows. When
// one of them changes, so does the other.
//
//   FloatParamDefinition speed("speed", GetParamOrDefault("speed", "1.5"), spec);
//   speed.Value.Subscribe(*this, [this](float now) { _body->SetSpeed(now); });
//   speed.Text.Set("2");
//
// Text that does not parse gives 0, False or an empty value; if that changes the value, the text follows.
#pragma once

#include "engine/base/enum_names.h"
#include "engine/streams/property.h"
#include "foundation/params/param_set.h"
#include "foundation/params/param_text.h"

namespace foundation {

// Text only.
class ParamDefinition {
 public:
  explicit ParamDefinition(std::string key, ParamText text = {}, std::optional<ParamSet> spec = {},
                           bool isPersistent = true)
      : Key(std::move(key)), IsPersistent(isPersistent), Text(std::move(text)), Spec(std::move(spec)) {}
  ParamDefinition(const ParamDefinition&) = delete;
  ParamDefinition& operator=(const ParamDefinition&) = delete;
  virtual ~ParamDefinition() = default;

  const std::string Key;
  bool IsPersistent;  // saved with the object
  engine::Property<ParamText> Text;
  engine::Property<bool> Flag;  // locked: the editor shows it but cannot change it
  std::optional<ParamSet> Spec;

 protected:
  engine::Owner _binding;
};
using TextParamDefinition = ParamDefinition;

// T is one of the types below.
template <class T>
class ValueParamDefinition : public ParamDefinition {
 public:
  explicit ValueParamDefinition(std::string key, ParamText text = {}, std::optional<ParamSet> spec = {},
                                bool isPersistent = true);

  engine::Property<T> Value;
};
using BoolParamDefinition = ValueParamDefinition<bool>;
using IntParamDefinition = ValueParamDefinition<int>;
using FloatParamDefinition = ValueParamDefinition<float>;
using Vector2ParamDefinition = ValueParamDefinition<engine::Vec2>;
using RectParamDefinition = ValueParamDefinition<engine::Rect>;

// An integer that stands for a value of an enumeration.
class EnumParamDefinition : public IntParamDefinition {
 public:
  using Names = std::vector<std::pair<int, std::string>>;

  EnumParamDefinition(std::string key, ParamText text, Names enumType, std::optional<ParamSet> spec = {})
      : IntParamDefinition(std::move(key), std::move(text), std::move(spec)), EnumType(std::move(enumType)) {}

  const Names EnumType;
};
template <engine::NamedEnum E>
class EnumParamDefinitionOf : public EnumParamDefinition {
 public:
  explicit EnumParamDefinitionOf(std::string key, ParamText text = {}, std::optional<ParamSet> spec = {})
      : EnumParamDefinition(std::move(key), std::move(text), AllNames(), std::move(spec)) {}

 private:
  static Names AllNames() {
    Names names;
    for (const auto& [value, name] : NamesOf(E())) names.emplace_back(static_cast<int>(value), name);
    return names;
  }
};

class PointListParamDefinition : public ParamDefinition {
 public:
  explicit PointListParamDefinition(std::string key, ParamText text = {}, std::optional<ParamSet> spec = {},
                                    bool isPersistent = true);

  PointList Value{2};  // always the same list; new points are copied into it
};

}  // namespace foundation
