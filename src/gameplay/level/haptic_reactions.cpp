#include "gameplay/level/haptic_reactions.h"

#include "app/input/haptic_feedback.h"
#include "engine/physics/rigidbody.h"
#include "flow/requests/haptic_requests.h"
#include "foundation/models/quiet_gate.h"

namespace gameplay {

using app::HapticFeedback;
using app::HapticType;
using foundation::ImpactReport;
using foundation::PlacementReport;

static bool IsHard(const ImpactReport* impact) { return impact->Value >= 0.5f; }

HapticReactions::HapticReactions(CharacterContext& character, world::MessageHub& hub, flow::HapticRequests& requests)
    : _character(character) {
  const auto events = character.Body.WhereNotNull()
                          .Select([](const std::shared_ptr<CharacterBody>& body) {
                            return engine::Stream<CharacterEvent>(body->Events);
                          })
                          .SwitchLatest();
  const auto isBump = [](const CharacterEvent& event) { return std::holds_alternative<BumpEvent>(event); };
  events.Where([isBump](const CharacterEvent& event) { return !isBump(event); })
      .Subscribe(*this, [this](const CharacterEvent& event) { OnEvent(event); });
  // Somebody who keeps pushing against a rock feels it once, at the end.
  events.Where(isBump).Throttle(engine::RealSeconds(0.45f)).Subscribe(*this, [] {
    HapticFeedback::Trigger(HapticType::Warning);
  });

  hub.Receive<PlacementReport>().Subscribe(*this, [this](const PlacementReport* blast) {
    HapticFeedback::Trigger(IsFast(*blast) ? HapticType::MediumImpact : HapticType::HeavyImpact);
  });
  // A heap that comes down is felt once.
  foundation::QuietGate(hub.Receive<ImpactReport>().Where(&IsHard), 0.3f)
      .Subscribe(*this, [this](const ImpactReport* impact) {
        HapticFeedback::Trigger(IsFast(*impact) ? HapticType::LightImpact : HapticType::MediumImpact);
      });
  requests.Requested.Subscribe(*this, [](HapticType type) { HapticFeedback::Trigger(type); });
}

void HapticReactions::OnEvent(const CharacterEvent& event) {
  if (std::holds_alternative<SettleEvent>(event)) {
    HapticFeedback::Trigger(HapticType::Error);
  } else if (const auto* landing = std::get_if<LandingEvent>(&event); landing && landing->Height >= 4) {
    HapticFeedback::Trigger(HapticType::MediumImpact);
  }
}

bool HapticReactions::IsFast(const foundation::MechanicMessage& message) const {
  const auto* body = message.Sender ? message.Sender->Find<engine::Rigidbody>() : nullptr;
  const auto intent = _character.Intent.Value();
  return body && intent && (body->Velocity() - intent->Movement->ReferenceVelocity.Value()).Length() >= 5;
}

}  // namespace gameplay
