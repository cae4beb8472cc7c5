// Shows one of two objects. The one for "on" pops up and then breathes gently.
#pragma once

#include "engine/data/fields.h"
#include "engine/objects/component.h"

namespace ui {

class TwoStateToggleView final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("on", &TwoStateToggleView::_onObject),
                             engine::Field("off", &TwoStateToggleView::_offObject));
  }

  bool IsOn() const { return _isOn; }
  void SetState(bool isOn);  // on again: pops up again

 private:
  engine::Ref<engine::GameObject> _onObject, _offObject;
  bool _isOn = false;
};

}  // namespace ui
