/*
 * Keeps the stream's latest value in _isOn, colors the graphic by it and passes the opposite to
 * the callback on a click.
 */
#include "screens/param_editors/toggle_image_button.h"

#include "engine/assets/component_type.h"

namespace ui {

REGISTER_COMPONENT(ToggleImageButton);

void ToggleImageButton::Bind(const engine::Stream<bool>& isOn, std::function<void(bool)> toggle) {
  // Otherwise the earlier callback would still answer clicks.
  _binding.Clear();
  Get<engine::Button>().Clicked().Subscribe(_binding, [this, toggle = std::move(toggle)] { toggle(!_isOn); });
  isOn.Subscribe(_binding, [this](bool now) {
    _isOn = now;
    _graphic->SetColor(now ? _onColor : _offColor);
    if (_mark) _mark->SetActive(now);
  });
}

}  // namespace ui
