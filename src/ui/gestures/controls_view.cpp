/*
 * Connects the touch controls to the model, and the model's visibility to the opening and closing
 * of this view. Direction and offset follow the stick. The command has two writers here, the press
 * or stick jump and the swipe area, and the later one wins.
 */
#include "ui/gestures/controls_view.h"

#include <utility>

#include "app/debug_switches.h"
#include "engine/assets/component_type.h"
#include "engine/streams/combine.h"

namespace ui {

using namespace engine;
using namespace foundation;

REGISTER_COMPONENT(ControlsView);

void ControlsView::Construct(TouchInputEvents& touches, ReactiveStateModel& model, CameraRig& rig) {
  _stick->Init(touches, rig, model.HorizontalSensitivity, model.VerticalSensitivity);
  State().State.Subscribe(*this, [this](WindowState state) {
    _stick->SetInPlace(state == WindowState::Opened);
    _belowPressArea->SetActive(state == WindowState::Opening);
  });
  model.Direction.Follow(*this, _stick->Direction().Changes());  // keeps a key that is already held
  model.Offset.Follow(*this, _stick->Offset().Changes());

  Merge(_pressArea->Pressed(), _stick->IsJumping()).Subscribe(*this, [&model](bool isPressed) {
    if (isPressed) {
      model.Command.Set(std::make_shared<UpCommand>());
    } else if (dynamic_cast<UpCommand*>(model.Command.Value().get())) {
      // A release clears only a jump, so a DownCommand swiped in while the press lasted stays.
      model.Command.Set(NoCommand::Shared());
    }
  });
  app::DebugSwitches::HidesPlayControls().Subscribe(
      *this, [this](bool isHidden) { _pressArea->GetObject().SetActive(!isHidden); });
  _swipeArea->Bind(touches, rig);
  model.Command.Follow(*this, _swipeArea->Command().Changes());

  model.Visible.Changes().Throttle(0.1f).DistinctUntilChanged().Subscribe(
      *this, [this, isFirst = true](bool isVisible) mutable {
        // Instant the first time: the shutter has just begun to open.
        (isVisible ? State().OpenCommand : State().CloseCommand).Execute(std::exchange(isFirst, false));
      });
  // Changes() reports only later changes, so a model that starts out hidden is handled here. This
  // leaves isFirst untouched, and the first opening after it is still instant.
  if (!model.Visible.Value()) State().CloseCommand.Execute(true);
}

}  // namespace ui
