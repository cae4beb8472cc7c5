// Carries what the mechanisms of one level tell each other (foundation/bodies/mechanic_messages.h).
//
//   _hub->Publish(ChannelSignal(*this, 2, true));
//   _hub->Receive<ChannelSignal>().Subscribe(*this, [this](const ChannelSignal* signal) { ... });
//
// A message lives only while it is published.
#pragma once

#include "engine/streams/subject.h"
#include "foundation/bodies/mechanic_messages.h"

namespace world {

class MessageHub {
 public:
  void Publish(const foundation::MechanicMessage& message) { _messages.Publish(&message); }

  // Those of one type; MechanicMessage has them all.
  template <class T>
  engine::Stream<const T*> Receive() const {
    return _messages.OfType<const T>();
  }

 private:
  engine::Subject<const foundation::MechanicMessage*> _messages;
};

}  // namespace world
