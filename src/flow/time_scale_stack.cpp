/*
 * Keeps a list of requests and lets the last one in it drive the clock. Each change of the list's
 * length runs Update(), which follows the Scale of the new last entry, and ApplyScale() turns each
 * value into a tween of the clock and a switch of the sound mood.
 */
#include "flow/time_scale_stack.h"

#include <cmath>

#include "engine/base/clock.h"
#include "flow/scenes/scene_load_state.h"

namespace flow {

using namespace engine;

TimeScaleStack::TimeScaleStack(SceneLoadState& scenes, app::AudioMixerRouter* sounds) : _sounds(sounds) {
  _requests.CountChanged().Subscribe(*this, [this] { Update(); });
  scenes.Started().Subscribe(*this, [this] { ReleaseAll(); });
}

std::shared_ptr<TimeScaleRequest> TimeScaleStack::Push(Owner& owner, float scale) {
  const auto request = std::make_shared<TimeScaleRequest>(scale);
  // Captured weakly, since the request holds this callback in its own stream and a strong pointer
  // would keep it alive forever.
  request->Released().Subscribe(*this, [this, weak = std::weak_ptr(request)] { _requests.Remove(weak.lock()); });
  _requests.Add(request);
  owner.WhenEnded([request] { request->Release(); });
  return request;
}

void TimeScaleStack::ReleaseAll() {
  // Walks a list of its own, because each Release() removes an entry from _requests.
  auto all = _requests.Values();
  for (; !all.empty(); all.pop_back()) all.back()->Release();
}

void TimeScaleStack::Update() {
  const auto newest = _requests.Count() > 0 ? _requests[_requests.Count() - 1] : nullptr;
  // Releasing an older request ends here, so a running tween isn't restarted.
  if (newest == _current) return;
  _current = newest;
  _following.Clear();
  if (newest) {
    newest->Scale.Subscribe(_following, [this](float scale) { ApplyScale(scale); });
  } else {
    ApplyScale(1);
  }
}

void TimeScaleStack::ApplyScale(float target) {
  Kill(_tween);
  // From 1 to 0.5 takes a quarter of a second.
  const float seconds = std::abs(target - Clock::TimeScale()) * 0.5f;
  // Runs in real time, or a scale of 0 would stop the very tween that leads out of the pause.
  _tween = TweenTo<float>(*this, &Clock::TimeScale, &Clock::SetTimeScale, target, seconds)
               .SetEase(Ease::Linear)
               .SetRealTime();
  if (_sounds) _sounds->SwitchSnapshot(target > 0 ? app::SoundMood::Normal : app::SoundMood::Paused, seconds);
}

}  // namespace flow
