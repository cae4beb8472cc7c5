// Shows somebody who plays for the first time how to walk, until that has worked: nothing else on the screen tells of
// the stick, which appears only under a finger.
#pragma once

#include "app/saved/player_flags.h"
#include "engine/data/fields.h"
#include "engine/objects/component.h"
#include "engine/ui/canvas.h"
#include "foundation/models/reactive_state_model.h"

namespace ui {

class WalkHint final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("picture", &WalkHint::_picture)); }

  void Construct(foundation::ReactiveStateModel& controls, app::PlayerFlags& player);

 private:
  engine::Ref<engine::CanvasGroup> _picture;
};

}  // namespace ui
