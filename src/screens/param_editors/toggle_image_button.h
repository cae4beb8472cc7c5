// A button that shows whether something is on, and requests the opposite when pressed. It changes once that has
// happened.
//
//   _mirror->Bind(isMirrored, [this](bool wanted) { Mirror(wanted); });
#pragma once

#include <functional>

#include "engine/ui/controls.h"

namespace ui {

class ToggleImageButton final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using T = ToggleImageButton;
    return engine::FieldList(Field("graphic", &T::_graphic), Field("on", &T::_onColor), Field("off", &T::_offColor),
                             Field("mark", &T::_mark));
  }

  // Ends any earlier binding.
  void Bind(const engine::Stream<bool>& isOn, std::function<void(bool)> toggle);
  void SetColors(const engine::Color& on, const engine::Color& off) { _onColor = on, _offColor = off; }

 private:
  engine::Ref<engine::Graphic> _graphic;
  engine::Color _onColor, _offColor;
  engine::Ref<engine::GameObject> _mark;  // shown while it is on

  bool _isOn = false;
  engine::Scope _binding{*this};
};

}  // namespace ui
