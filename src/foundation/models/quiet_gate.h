// Passes a value only after a pause: the first one goes through, and the next ones are dropped until none has come for
// the whole quiet time. Dropped values prolong it.
//
//   QuietGate(touches, 0.5f).Subscribe(*this, [this] { Chime(); });
//   QuietGateFrames(bumps, 5, Loop::FixedUpdated()).Subscribe(...);      // five physics steps
#pragma once

#include "engine/streams/stream.h"

namespace foundation {

namespace detail {
engine::AnyStream QuietGate(const engine::AnyStream& source, engine::Duration quiet);
engine::AnyStream QuietGateFrames(const engine::AnyStream& source, int frames, const engine::AnyStream& loop);
}  // namespace detail

template <class T>
engine::Stream<T> QuietGate(const engine::Stream<T>& source, engine::Duration quiet) {
  return engine::Stream<T>(detail::QuietGate(source, quiet));
}

// Counts the quiet time in steps of `loop`.
template <class T>
engine::Stream<T> QuietGateFrames(const engine::Stream<T>& source, int frames,
                                  const engine::Stream<engine::Unit>& loop) {
  return engine::Stream<T>(detail::QuietGateFrames(source, frames, loop));
}

}  // namespace foundation
