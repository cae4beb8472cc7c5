/*
 * Edits a numeric parameter through a slider and two step buttons. Bind reads the range from the
 * parameter's options, rejects what it cannot edit and connects both directions. Input goes
 * through NumberRange into Store, which writes to the parameter; the parameter's Text then drives
 * ShowValue. On a stepped range the slider counts steps from 0, otherwise it carries the number
 * itself.
 */
#include "screens/param_editors/slider_param_editor.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/assets/component_type.h"

namespace ui {

using foundation::MaxKey;
using foundation::MinKey;
using foundation::ParamDefinition;
using foundation::ParamFormat;
using foundation::StepKey;

REGISTER_COMPONENT(SliderParamEditor);

// --- NumberRange

int NumberRange::StepCount() const { return step > 0 ? engine::FloorToInt((max - min) / step + 0.001f) : 0; }

int NumberRange::Decimals() const {
  const auto count = [](float value) {
    // Counts the digits after the point in the shortest text of the number: "0.25" has 4
    // characters with the point at 1, so 4 - 1 - 1 = 2.
    const std::string text = fmt::format("{}", value);
    const auto point = text.find('.');
    return point == std::string::npos ? 0 : static_cast<int>(text.size() - point) - 1;
  };
  // Every stepped value is min plus whole steps, so those two settle the digits. Without a step,
  // at least 2 are shown.
  return step > 0 ? std::max(count(min), count(step)) : std::max({count(min), count(max), 2});
}

float NumberRange::ToSlider(float value) const {
  if (step == 0) return engine::Clamp(value, min, max);
  // Goes to the nearest step: from 0 in steps of 0.3, the value 0.7 gives 2.33 and so place 2. If
  // max is 1, there are 3 steps and the highest place stands for 0.9.
  const int place = engine::RoundToInt((value - min) / step);
  return static_cast<float>(engine::Clamp(place, 0, StepCount()));
}

float NumberRange::FromSlider(float place) const {
  return engine::Clamp(step > 0 ? min + step * place : place, min, max);
}

// --- SliderParamEditor

void SliderParamEditor::Bind(ParamDefinition& param) {
  const bool isWhole = dynamic_cast<foundation::IntParamDefinition*>(&param);
  // A parameter of exactly the base type is accepted as text holding a number; other derived types
  // are refused.
  if (!isWhole && !dynamic_cast<foundation::FloatParamDefinition*>(&param) &&
      typeid(param) != typeid(ParamDefinition)) {
    return LogTypeMismatch(param, "number or text");
  }
  // Without min and max options both are 0, which IsValid refuses. A missing step means 1 for
  // whole numbers and a continuous range for others.
  _range = {OptionOr(param, MinKey, 0.f), OptionOr(param, MaxKey, 0.f), OptionOr(param, StepKey, isWhole ? 1.f : 0.f)};
  if (!_range.IsValid()) return LogInvalidParams(param);
  _decimals = isWhole ? 0 : _range.Decimals();
  _minLabel->SetText(fmt::format("{}", _range.min));
  _maxLabel->SetText(fmt::format("{}", _range.max));
  const bool isStepped = _range.step > 0;
  // The middle is a reachable value only with an even number of steps: 0 to 4 by 1 shows 2, while
  // 0 to 5 leaves the label empty.
  const bool hasMiddle = !isStepped || (_range.StepCount() > 0 && _range.StepCount() % 2 == 0);
  _middleLabel->SetText(hasMiddle ? fmt::format("{}", (_range.min + _range.max) / 2) : "");
  _slider->SetRange(isStepped ? 0 : _range.min, isStepped ? static_cast<float>(_range.StepCount()) : _range.max,
                    isStepped);

  // Showing a number never changes it, not even one that is out of range.
  param.Text.Subscribe(*this, [this](const foundation::ParamText& text) { ShowValue(ParamFormat::ParseFloat(text)); });
  _slider->Changed().Subscribe(*this, [this, &param](float place) { Store(param, _range.FromSlider(place)); });
  const auto bindButton = [&](engine::Button& button, float change) {
    button.Clicked().Subscribe(*this, [this, &param, change] {
      // Starts from the stored value, not the slider's, then snaps and clamps: in 0 to 10 by 1,
      // pressing decrease at 15 wants 14 and stores 10.
      const float wanted = ParamFormat::ParseFloat(param.Text.Value()) + change;
      Store(param, _range.FromSlider(_range.ToSlider(wanted)));
    });
  };
  const float step = isStepped ? _range.step : 1;
  bindButton(*_decreaseButton, -step);
  bindButton(*_increaseButton, step);
}

void SliderParamEditor::ShowValue(float value) {
  _valueLabel->SetText(Format(value));
  const float place = _range.ToSlider(value);
  // Silent, because a change reported here would be stored and overwrite the value that is only
  // being shown.
  _slider->SetValueSilently(place);
  // Compares slider places, so a value that rounds to an end counts as being there.
  _decreaseButton->SetInteractable(place > _range.ToSlider(_range.min));
  _increaseButton->SetInteractable(place < _range.ToSlider(_range.max));
}

// The number shown is rounded, the value itself is not.
void SliderParamEditor::Store(ParamDefinition& param, float value) const {
  if (auto* const number = dynamic_cast<foundation::FloatParamDefinition*>(&param)) {
    number->Value.Set(value);
  } else {
    param.Text.Set(Format(value));
  }
}

std::string SliderParamEditor::Format(float value) const { return fmt::format("{:.{}f}", value, _decimals); }

}  // namespace ui
