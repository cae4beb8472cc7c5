// A row for a number: a slider with a button at each end.
#pragma once

#include "engine/ui/controls.h"
#include "screens/param_editors/param_editor.h"

namespace ui {

// The numbers that a parameter can have. Sums of steps are compared with some tolerance; otherwise 0.3 to 0.5 in steps
// of 0.1 would never reach its end.
struct NumberRange {
  float min = 0, max = 0, step = 0;  // without a step, every number between the two

  bool IsValid() const { return max > min && step >= 0 && (step == 0 || StepCount() > 0); }
  int StepCount() const;
  int Decimals() const;  // needed to tell its numbers apart
  // Converts to the slider's value, which counts steps, and back.
  float ToSlider(float value) const;
  float FromSlider(float place) const;
};

class SliderParamEditor final : public ParamEditor {
 public:
  static auto Fields() {
    using engine::Field;
    using S = SliderParamEditor;
    return engine::FieldList(ParamEditor::Fields(), Field("slider", &S::_slider), Field("value", &S::_valueLabel),
                             Field("min", &S::_minLabel), Field("max", &S::_maxLabel),
                             Field("middle", &S::_middleLabel), Field("decrease", &S::_decreaseButton),
                             Field("increase", &S::_increaseButton));
  }

 private:
  void Bind(foundation::ParamDefinition& param) override;
  void ShowValue(float value);
  void Store(foundation::ParamDefinition& param, float value) const;
  std::string Format(float value) const;

  engine::Ref<engine::Slider> _slider;
  engine::Ref<engine::Label> _valueLabel, _minLabel, _maxLabel, _middleLabel;
  engine::Ref<engine::Button> _decreaseButton, _increaseButton;

  NumberRange _range;
  int _decimals = 0;
};

}  // namespace ui
