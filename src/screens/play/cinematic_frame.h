// Shows two dark bars, above and below, while the player only watches the character come in or leave. In the meantime,
// the controls in `content` are faded out and cannot be touched.
#pragma once

#include "engine/streams/property.h"
#include "engine/tween/tween.h"
#include "engine/ui/canvas.h"

namespace foundation {
class ReactiveStateModel;
}

namespace ui {

class CinematicFrame final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using C = CinematicFrame;
    return engine::FieldList(Field("duration", &C::_duration), Field("content", &C::_content),
                             Field("topBar", &C::_topBar), Field("bottomBar", &C::_bottomBar));
  }

  void Construct(foundation::ReactiveStateModel& controls);  // shown while there is nothing to control
  void Bind(const engine::ReadOnlyProperty<bool>& isHidden);

 private:
  void Animate(bool isHidden, bool isInstant);
  void Apply(float amount);

  float _duration = 1;  // of the full motion, in seconds
  engine::Ref<engine::CanvasGroup> _content;
  engine::Ref<engine::RectTransform> _topBar, _bottomBar;

  float _amount = 0;  // 1: fully shown
  float _topBarMinY = 1, _bottomBarMaxY = 0;
  engine::Ref<engine::Tween> _tween;
  engine::Scope _binding{*this};
};

}  // namespace ui
