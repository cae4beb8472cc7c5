// Pauses the level. During the pause, the button and the finds fade out to make room for what the player has. The pause
// window (AreaOfferDialog) opens by itself.
#pragma once

#include "engine/data/fields.h"
#include "engine/ui/canvas.h"

namespace flow {
class ResultWindowModel;
}

namespace ui {

class PauseButton final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("finds", &PauseButton::_finds)); }

  void Construct(flow::ResultWindowModel& pause);

 private:
  engine::Ref<engine::CanvasGroup> _finds;
};

}  // namespace ui
