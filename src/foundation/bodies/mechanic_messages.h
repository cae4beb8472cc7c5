// The messages between the mechanisms of a level: a switch says that its channel is on, and the gates of that channel
// open. The level's hub carries them (world/message_hub.h).
#pragma once

#include "engine/objects/component.h"

namespace foundation {

struct MechanicMessage {
  explicit MechanicMessage(engine::Component& sender) : Sender(sender) {}
  virtual ~MechanicMessage() = default;

  const engine::Ref<engine::Component> Sender;
};

// This sender holds the channel on, or releases it; others may still hold it.
struct ChannelSignal final : MechanicMessage {
  ChannelSignal(engine::Component& sender, int channel, bool isOn)
      : MechanicMessage(sender), Channel(channel), IsOn(isOn) {}

  const int Channel;  // 0 to 4
  const bool IsOn;
};

// Toggles the channel, whatever its state.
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
  const float Value;  // the strength of the impact
};

// An explosive has gone off here.
struct PlacementReport final : MechanicMessage {
  PlacementReport(engine::Component& sender, engine::Vec2 position) : MechanicMessage(sender), Position(position) {}

  const engine::Vec2 Position;
};

}  // namespace foundation
