// What the mechanisms of a level tell each other: a switch says that its channel is on, and the gates of that channel
// open. The hub of the level carries them (world/message_hub.h).
#pragma once

#include "engine/objects/component.h"

namespace foundation {

struct MechanicMessage {
  explicit MechanicMessage(engine::Component& sender) : Sender(sender) {}
  virtual ~MechanicMessage() = default;

  const engine::Ref<engine::Component> Sender;
};

// Held on, or let go, by this sender; others may still hold the channel.
struct ChannelSignal final : MechanicMessage {
  ChannelSignal(engine::Component& sender, int channel, bool isOn)
      : MechanicMessage(sender), Channel(channel), IsOn(isOn) {}

  const int Channel;  // 0 to 4
  const bool IsOn;
};

// The other way round, whatever the channel was.
struct ChannelPulse final : MechanicMessage {
  ChannelPulse(engine::Component& sender, int channel) : MechanicMessage(sender), Channel(channel) {}

  const int Channel;
};

// A support block has given way here.
struct MotionReport final : MechanicMessage {
  MotionReport(engine::Component& sender, engine::Vec2 position) : MechanicMessage(sender), Position(position) {}

  const engine::Vec2 Position;
};

struct ImpactReport final : MechanicMessage {
  ImpactReport(engine::Component& sender, engine::Vec2 position, float value)
      : MechanicMessage(sender), Position(position), Value(value) {}

  const engine::Vec2 Position;
  const float Value;  // how hard
};

// An explosive has gone off here.
struct PlacementReport final : MechanicMessage {
  PlacementReport(engine::Component& sender, engine::Vec2 position) : MechanicMessage(sender), Position(position) {}

  const engine::Vec2 Position;
};

}  // namespace foundation
