// Tells the program's services that the scene is changing.
//
//   scenes.Started().Subscribe(*this, [this] { LetGo(); });
#pragma once

#include "engine/streams/subject.h"

namespace flow {

enum class LoadState { Begun = 1, Ready = 2 };

class SceneLoadState {
 public:
  void SetLoadState(LoadState state) { (state == LoadState::Begun ? _started : _finished).Publish(); }

  const engine::Stream<engine::Unit>& Started() const { return _started; }    // the old scene still exists
  const engine::Stream<engine::Unit>& Finished() const { return _finished; }  // the new one is about to be shown

 private:
  engine::Subject<engine::Unit> _started, _finished;
};

}  // namespace flow
