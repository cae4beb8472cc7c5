// Passes a value only after a pause: the first one goes through, and what follows is dropped until nothing has come for
// the whole quiet time. Dropped values prolong it.
//
//   QuietGate(touches, 0.5f).Subscribe(*this, [this] { Chime(); });
#pragma once

#include "engine/streams/stream.h"

namespace foundation {

namespace detail {
engine::AnyStream QuietGate(const engine::AnyStream& source, engine::Duration quiet);
}

template <class T>
engine::Stream<T> QuietGate(const engine::Stream<T>& source, engine::Duration quiet) {
  return engine::Stream<T>(detail::QuietGate(source, quiet));
}

}  // namespace foundation
