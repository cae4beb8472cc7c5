/*
 * Ties a view's canvas, close button and sounds to its state, so that commands and state changes
 * reach the screen.
 */
#include "ui/framework/view.h"

namespace ui {

using namespace engine;

void UiViewBase::Construct(app::IAudioOutput* sounds) {
  _sounds = sounds;
  _state.Layer = _layer;
  _state.Settings.Set(_settings);
  WhenEnded([this] { _state.State.Set(WindowState::Destroyed); });

  auto& canvas = GetCanvas();
  canvas.SetOwnOrder(true);
  if (!Find<RectTransform>()) GetObject().Add<RectTransform>();
  Get<RectTransform>().StretchToParent();
  GetTransform().SetLocalScale({1, 1});

  // Waits for Closed rather than for the command, so that the window stays visible while it moves
  // out.
  _state.OnClosed.Subscribe(*this, [&canvas] { canvas.SetEnabled(false); });
  _state.OpenCommand.Subscribe(*this, [this, &canvas](bool isInstant) {
    if (!isInstant && !_disablesDefaultSounds) PlaySound(app::WindowSound::Open, _openSound);
    canvas.SetEnabled(true);
  });
  _state.CloseCommand.Subscribe(*this, [this](bool isInstant) {
    if (!isInstant && !_disablesDefaultSounds) PlaySound(app::WindowSound::Close, _closeSound);
  });
  // Goes through the command with its default of false, so a tap closes with sound and motion and
  // counts as the latest request.
  if (_closeButton) _closeButton->Clicked().Subscribe(*this, [this] { _state.CloseCommand.Execute(); });
  _state.SortingOrder.Subscribe(*this, [&canvas](int order) { canvas.SetSortingOrder(order); });
}

void UiViewBase::PlaySound(app::WindowSound kind, Ref<AudioClip> clip) const {
  if (_sounds) _sounds->PlayClip(kind, clip);
}

}  // namespace ui
