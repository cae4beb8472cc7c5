/*
 * Darkens what lies below a window with one image on a canvas of its own. Show creates that canvas
 * on first use, moves it below the window and fades it in. Remove forgets the window's requests,
 * then fades to the last one left, or out if there is none.
 */
#include "ui/framework/backdrop.h"

#include <algorithm>

#include "engine/streams/timer.h"
#include "engine/ui/ui_tweens.h"

namespace ui {

using namespace engine;

void Backdrop::Show(const ShadowRequest& request) {
  if (_root.HasEnded()) return;
  if (!_canvas) Create();
  // A lighter request never lightens what is dark already.
  const Color now = _image->GetColor();
  MoveBelow(request);
  // Compared with the color on the screen, even in the middle of a fade: 0.5 asked for over 0.7
  // stays at 0.7.
  FadeIn(request.Color.a > now.a ? request.Color : now, request.Duration, request.Delay);
  _requests.push_back(request);
}

void Backdrop::Remove(const UiViewState& window, float seconds) {
  const auto isOfWindow = [&](const ShadowRequest& request) { return request.Window.Id() == window.Id(); };
  // A window that has no request left changes nothing, so removing it twice does no harm.
  if (std::erase_if(_requests, isOfWindow) == 0 || !_canvas) return;
  if (_requests.empty()) {
    FadeOut(seconds);
    return;
  }
  FadeIn(_requests.back().Color, seconds);
  // Stays above the window below until this one is gone.
  _change.Clear();
  if (seconds <= 0) return MoveBelow(_requests.back());
  // Requests may change during the wait, so the last one is looked up when the timer fires. A Show
  // in between cancels the timer through MoveBelow.
  Timer(RealSeconds(seconds)).Subscribe(_change, [this] {
    if (!_requests.empty()) MoveBelow(_requests.back());
  });
}

void Backdrop::Create() {
  auto& object = AddRect(_root, "backdrop").GetObject();
  object.SetLayer(_root.GetObject().Layer());
  _canvas = object.Add<Canvas>();
  _canvas->SetOwnOrder(true);
  _canvas->SetSortingLayer(_root.Get<Canvas>().GetSortingLayer());
  _canvas->SetEnabled(false);
  _image = object.Add<Image>();
  _image->SetTakesHits(false);
  _image->SetColor({0, 0, 0, 0});
}

void Backdrop::MoveBelow(const ShadowRequest& request) {
  _change.Clear();
  // A window at 100 puts the layer at 99. A request without a window leaves the order alone.
  if (request.Window) _canvas->SetSortingOrder(request.Window->SortingOrder.Value() - 1);
}

void Backdrop::FadeIn(const Color& color, float seconds, float delay) {
  KillTweens(*_image);
  // When hidden, it starts from the new color at alpha 0, so that no earlier color shows through.
  if (!_canvas->IsEnabled()) {
    _image->SetColor(color.WithAlpha(0));
    _canvas->SetEnabled(true);
  }
  ColorTo(*_image, color, seconds).SetDelay(delay).SetRealTime();
}

void Backdrop::FadeOut(float seconds) {
  KillTweens(*_image);
  // Captures the canvas and not this, so the callback doesn't depend on the Backdrop.
  FadeTo<Image>(*_image, 0, seconds).SetRealTime().OnComplete([canvas = _canvas] { canvas->SetEnabled(false); });
}

}  // namespace ui
