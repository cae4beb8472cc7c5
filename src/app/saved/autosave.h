// Saves a while after the last of several changes, and at once when the game is paused or quits, or its owner ends.
// Nothing that has changed is ever lost to the wait.
//
//   Autosave _saving{*this, RealSeconds(2), [this] { return Save(); }};  // false: try again at the next occasion
//   _saving.Watch(_wallet.Changed());
#pragma once

#include <functional>

#include "engine/streams/stream.h"

namespace app {

class Autosave {
 public:
  Autosave(engine::Owner& owner, engine::Duration quiet, std::function<bool()> save);
  ~Autosave() { _life.End(); }

  // Each value means that something has changed.
  template <class T>
  void Watch(const engine::Stream<T>& changes) {
    changes.Subscribe(_life, [this] { Touch(); });
  }
  void Touch();
  bool IsPending() const { return _isPending; }

  void Flush();   // saves now what is pending
  void Cancel();  // what is pending is not to be saved

 private:
  engine::Scope _life;
  engine::Owner _wait;
  engine::Duration _quiet;
  std::function<bool()> _save;
  bool _isPending = false;
};

}  // namespace app
