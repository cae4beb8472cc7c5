// Pauses and slows the game. Callers request a time scale; the newest request applies, and the game runs on once all
// are released. The time scale changes gradually, in half a second for a full stop. A pause also silences the world.
//
//   _pause = time.Push(*this, 0);   // for as long as this window lives, or until
//   _pause->Release();
//
// A scene change releases all requests.
#pragma once

#include <memory>

#include "app/sound/audio_mixer_router.h"
#include "engine/streams/observable_list.h"
#include "engine/streams/property.h"
#include "engine/tween/tween.h"

namespace flow {

class SceneLoadState;

class TimeScaleRequest {
 public:
  explicit TimeScaleRequest(float scale) : Scale(scale) {}

  engine::Property<float> Scale;

  void Release() { _released.Publish(); }  // may be called more than once
  const engine::Stream<engine::Unit>& Released() const { return _released; }

 private:
  engine::SingleValue<engine::Unit> _released;
};

class TimeScaleStack : public engine::Owner {
 public:
  TimeScaleStack(SceneLoadState& scenes, app::AudioMixerRouter* sounds);
  ~TimeScaleStack() { End(); }

  std::shared_ptr<TimeScaleRequest> Push(engine::Owner& owner, float scale);
  void ReleaseAll();  // the newest first

 private:
  void Update();
  void ApplyScale(float target);

  engine::ObservableList<std::shared_ptr<TimeScaleRequest>> _requests;
  std::shared_ptr<TimeScaleRequest> _current;
  engine::Scope _following{*this};
  engine::Ref<engine::Tween> _tween;
  engine::Ref<app::AudioMixerRouter> _sounds;  // a component: at the end of the program it is destroyed first
};

}  // namespace flow
