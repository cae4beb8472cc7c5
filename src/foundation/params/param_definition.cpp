/*
 * Ties the text of a parameter to its typed value with two subscriptions, one in each direction. A
 * change of the text is parsed into the value, and a change of the value is written back as text
 * in its normal form. The exchange comes to rest because a property does not report a value equal
 * to the one it has.
 */
#include "foundation/params/param_definition.h"

namespace foundation {

namespace {

std::string ToText(bool value) { return ParamFormat::ToInvariant(value); }
std::string ToText(int value) { return ParamFormat::ToInvariant(value); }
std::string ToText(float value) { return ParamFormat::FloatToInvariant(value); }
std::string ToText(const engine::Vec2& value) { return JsonSafe::Serialize(value); }
std::string ToText(const engine::Rect& value) { return JsonSafe::Serialize(value); }

// Absent text is passed on too: a float parameter created without text ends up with the text "0".
void Take(const ParamText& text, engine::Property<bool>& value) { value.Set(ParamFormat::ParseBool(text)); }
void Take(const ParamText& text, engine::Property<int>& value) { value.Set(ParamFormat::ParseInt(text)); }
void Take(const ParamText& text, engine::Property<float>& value) { value.Set(ParamFormat::ParseFloat(text)); }
template <class T>
void Take(const ParamText& text, engine::Property<T>& value) {
  // Absent text leaves the value alone, while text that does not parse resets it to T().
  if (text) value.Set(JsonSafe::Deserialize<T>(*text).value_or(T()));
}

}  // namespace

template <class T>
ValueParamDefinition<T>::ValueParamDefinition(std::string key, ParamText text, std::optional<ParamSet> spec,
                                              bool isPersistent)
    : ParamDefinition(std::move(key), std::move(text), std::move(spec), isPersistent) {
  // In this order: first the text sets the value, then the value gives the text its normal form.
  Text.Subscribe(_binding, [this](const ParamText& now) { Take(now, Value); });
  // For an int, "12.0" sets 12, which writes "12"; that parses to 12 again, and the exchange
  // stops.
  Value.Subscribe(_binding, [this](const T& now) { Text.Set(ToText(now)); });
}
// The constructor is defined in this file, so a type that is not listed here fails to link
// elsewhere.
template class ValueParamDefinition<bool>;
template class ValueParamDefinition<int>;
template class ValueParamDefinition<float>;
template class ValueParamDefinition<engine::Vec2>;
template class ValueParamDefinition<engine::Rect>;

PointListParamDefinition::PointListParamDefinition(std::string key, ParamText text, std::optional<ParamSet> spec,
                                                   bool isPersistent)
    : ParamDefinition(std::move(key), std::move(text), std::move(spec), isPersistent) {
  Text.Subscribe(_binding, [this](const ParamText& now) {
    if (!now) return;
    // Text that does not parse changes neither the points nor, since nothing is published, the
    // text.
    if (const auto points = JsonSafe::Deserialize<PointList>(*now)) Value.SetFrom(*points);
  });
  Value.Subscribe(_binding, [this](const PointList* now) { Text.Set(JsonSafe::Serialize(*now)); });
}

}  // namespace foundation
