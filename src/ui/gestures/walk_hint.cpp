/*
 * Shows the picture only to a player without a selection who has not finished, and on the first
 * direction other than 0 fades it out and then deactivates it.
 */
#include "ui/gestures/walk_hint.h"

#include "engine/assets/component_type.h"
#include "engine/tween/fade.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(WalkHint);

void WalkHint::Construct(foundation::ReactiveStateModel& controls, app::PlayerFlags& player) {
  const bool isNew = !player.HasSelection().Value() && !player.Finished.Value();
  _picture->GetObject().SetActive(isNew);
  if (!isNew) return;
  controls.Direction.Where([](int direction) { return direction != 0; }).Take(1).Subscribe(*this, [this] {
    FadeTo(*_picture, 0, 0.3f).OnComplete([this] { _picture->GetObject().SetActive(false); });
  });
}

}  // namespace ui
