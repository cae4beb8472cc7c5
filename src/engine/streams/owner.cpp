#include "engine/streams/owner.h"

#include <thread>

#include "engine/base/log.h"

namespace engine {
namespace {

[[maybe_unused]] const std::thread::id mainThread = std::this_thread::get_id();

}  // namespace

void Running::FreeLater(Life& life) { life.JoinBefore(_bin); }

void Running::EmptyBin() {
  while (!_bin.IsAlone()) delete static_cast<Life*>(_bin.Next());
}

void Owner::Clear() {
  struct Mark final : Life {
    void OnEnd() override {}
  };
  assert(std::this_thread::get_id() == mainThread && "owners belong to the main thread");
  const Running running;
  Mark mark;  // what is added from now on stays
  mark.JoinBefore(_lives);
  while (!mark.HasEnded()) {
    try {
      static_cast<Life*>(_lives.Next())->End();  // may clear or destroy this owner
    } catch (...) {
      Log::Exception(std::current_exception(), "the end of an owner");  // the others end all the same
    }
  }
}

void Owner::End() {
  _hasEnded = true;
  if (!_lives.IsAlone()) Clear();
}

void Owner::Add(Life& life) {
  assert(std::this_thread::get_id() == mainThread && "owners belong to the main thread");
  if (_hasEnded) {
    life.End();
  } else {
    life.JoinBefore(_lives);
  }
}

}  // namespace engine
