/*
 * Drives the animator of the shutter from the host's LoopingEffects, and answers requests from
 * Effects once both halves are closed. Close publishes the Closing parameter, which comes back
 * through SetParameter to the animator. The animation reports through OnMotionCall, and that sets
 * the two flags Close waits for.
 */
#include "ui/framework/shutter_view.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/streams/combine.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(ShutterView);

void ShutterView::Construct(KeyedHandlerHost& model) {
  _model = &model;
  model.LoopingEffects.Subscribe(*this, [this](int id, bool isOn) { SetParameter(id, isOn); });
  model.Effects.Subscribe(*this, [this](const Request& request) { Close(request); });
}

void ShutterView::Start() {
  // Motion calls change the captions only when a half moves, so the open texts are set here first.
  _firstCaption->SetKey(_firstOpenKey);
  _secondCaption->SetKey(_secondOpenKey);
}

void ShutterView::SetParameter(int id, bool isOn) {
  const auto found = std::ranges::find(_parameters, id, &AnimatorParameterEntry::Id);
  // A number without an entry in _parameters is ignored.
  if (found != _parameters.end()) _animator->SetBool(found->Name, isOn);
}

// A request is answered again at every later closing.
void ShutterView::Close(const Request& request) {
  _model->LoopingEffects.Publish({Closing, true});
  // One closed half is not enough: (true, false) combines to false, which the filter drops.
  CombineLatest(_firstClosed, _secondClosed)
      .Select([](bool first, bool second) { return first && second; })
      .Throttle(0.1f)
      .Where([](bool isClosed) { return isClosed; })
      .Subscribe(*this, [this, request] {
        // Lets the shutter open again before the request is answered, so subscribers run when the
        // animator has already been told.
        _model->LoopingEffects.Publish({Closing, false});
        request.Publish();
      });
}

void ShutterView::OnMotionCall(const std::string& call) {
  // The start of the call picks the half, and its end the state: "FirstHalfClosed" sets only
  // _firstClosed to true. Any other ending counts as open.
  const auto move = [&](const char* half, Property<bool>& isClosed, const Caption& caption,
                        const std::string& openKey) {
    if (!call.starts_with(half)) return;
    isClosed.Set(call.ends_with("Closed"));
    if (!isClosed.Value()) caption->SetKey(openKey);
    if (isClosed.Value() && !_closedKey.empty()) caption->SetKey(_closedKey);
  };
  move("FirstHalf", _firstClosed, _firstCaption, _firstOpenKey);
  move("SecondHalf", _secondClosed, _secondCaption, _secondOpenKey);
}

}  // namespace ui
