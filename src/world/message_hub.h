// Carries the messages between the mechanisms of one level (foundation/bodies/mechanic_messages.h).
//
//   _hub->Publish(ChannelSignal(*this, 2, true));
//   _hub->Receive<ChannelSignal>().Subscribe(*this, [this](const ChannelSignal* signal) { ... });
//
// A message exists only while it is being published.
#pragma once

#include "engine/streams/subject.h"
#include "foundation/bodies/mechanic_messages.h"

namespace world {

class MessageHub {
 public:
  void Publish(const foundation::MechanicMessage& message) { _messages.Publish(&message); }

  // Those of one type; MechanicMessage receives all of them.
  template <class T>
  engine::Stream<const T*> Receive() const {
    return _messages.OfType<const T>();
  }

 private:
  engine::Subject<const foundation::MechanicMessage*> _messages;
};

}  // namespace world
