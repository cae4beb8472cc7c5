// Haptic feedback for what happens in a level, and for what screens request (flow/requests/haptic_requests.h).
#pragma once

#include "gameplay/character_context.h"
#include "world/message_hub.h"

namespace flow {
class HapticRequests;
}

namespace gameplay {

class HapticReactions final : public engine::Owner {
 public:
  HapticReactions(CharacterContext& character, world::MessageHub& hub, flow::HapticRequests& requests);
  ~HapticReactions() { End(); }

 private:
  void OnEvent(const CharacterEvent& event);
  void OnContact(const foundation::MechanicMessage& message);
  float SpeedOf(engine::Component& thing) const;  // relative to what the character stands on

  CharacterContext& _character;
};

}  // namespace gameplay
