/*
 * Restarts a single timer with each change, and lets the timer, a pause, quitting and the owner's
 * end all lead to Flush.
 */
#include "app/saved/autosave.h"

#include "engine/device/device.h"
#include "engine/objects/stage.h"
#include "engine/streams/subject.h"
#include "engine/streams/timer.h"

namespace app {

Autosave::Autosave(engine::Owner& owner, engine::Duration quiet, std::function<bool()> save)
    : _life(owner), _quiet(quiet), _save(std::move(save)) {
  engine::Device::Get().isPaused.Changes().Subscribe(_life, [this](bool isPaused) {
    if (isPaused) Flush();
  });
  engine::Stage::Quitting().Subscribe(_life, [this] { Flush(); });
  _life.WhenEnded([this] { Flush(); });
}

void Autosave::Touch() {
  _isPending = true;
  _wait.Clear();
  engine::Timer(_quiet).Subscribe(_wait, [this] { Flush(); });
}

void Autosave::Flush() {
  if (!_isPending) return;
  // Comes before the save, so that a change made during it counts as pending again. A failed save
  // starts no timer.
  Cancel();
  if (!_save()) _isPending = true;
}

void Autosave::Cancel() {
  _isPending = false;
  _wait.Clear();
}

}  // namespace app
