/*
 * Turns character events, contacts in the level and requests from screens into haptic triggers.
 * The events of the current body are split in two: bumps pass through a throttle, and the rest go
 * straight to OnEvent. Contacts arrive through the message hub at OnContact, which picks the
 * strength from the type of report and the sender's relative speed.
 */
#include "gameplay/level/haptic_reactions.h"

#include "app/input/haptic_feedback.h"
#include "engine/physics/rigidbody.h"
#include "flow/requests/haptic_requests.h"

namespace gameplay {

using app::HapticFeedback;
using app::HapticType;

HapticReactions::HapticReactions(CharacterContext& character, world::MessageHub& hub, flow::HapticRequests& requests)
    : _character(character) {
  // When the character gets a new body, SwitchLatest moves on to its events, so the subscriptions
  // below need no renewal.
  const auto events = character.Body.WhereNotNull()
                          .Select([](const std::shared_ptr<CharacterBody>& body) {
                            return engine::Stream<CharacterEvent>(body->Events);
                          })
                          .SwitchLatest();
  const auto isBump = [](const CharacterEvent& event) { return std::holds_alternative<BumpEvent>(event); };
  events.Where([isBump](const CharacterEvent& event) { return !isBump(event); })
      .Subscribe(*this, [this](const CharacterEvent& event) { OnEvent(event); });
  // Pushing against a rock for a while is felt once, at the end.
  events.Where(isBump).Throttle(engine::RealSeconds(0.45f)).Subscribe(*this, [] {
    HapticFeedback::Trigger(HapticType::Warning);
  });

  hub.Receive<foundation::MechanicMessage>().Subscribe(
      *this, [this](const foundation::MechanicMessage* message) { OnContact(*message); });
  requests.Requested.Subscribe(*this, [](HapticType type) { HapticFeedback::Trigger(type); });
}

void HapticReactions::OnEvent(const CharacterEvent& event) {
  if (std::holds_alternative<SettleEvent>(event)) {
    HapticFeedback::Trigger(HapticType::Error);
  } else if (const auto* landing = std::get_if<LandingEvent>(&event); landing && landing->Height >= 4) {
    HapticFeedback::Trigger(HapticType::MediumImpact);
  }
}

void HapticReactions::OnContact(const foundation::MechanicMessage& message) {
  const auto* impact = dynamic_cast<const foundation::ImpactReport*>(&message);
  const bool isBlast = dynamic_cast<const foundation::PlacementReport*>(&message);
  // A blast needs no minimum strength; an impact needs at least 0.5, and other messages are
  // ignored.
  if (!isBlast && (!impact || impact->Value < 0.5f)) return;
  const bool isFast = message.Sender && SpeedOf(*message.Sender) >= 5;
  // From a speed of 5 the feedback is one step weaker: a blast drops from heavy to medium, an
  // impact from medium to light.
  HapticFeedback::Trigger(isBlast  ? isFast ? HapticType::MediumImpact : HapticType::HeavyImpact
                          : isFast ? HapticType::LightImpact
                                   : HapticType::MediumImpact);
}

float HapticReactions::SpeedOf(engine::Component& thing) const {
  const auto* body = thing.Find<engine::Rigidbody>();
  const auto intent = _character.Intent.Value();
  // Without a speed to compare, the thing counts as slow and gets the stronger feedback.
  if (!body || !intent) return 0;
  return (body->Velocity() - intent->Movement->ReferenceVelocity.Value()).Length();
}

}  // namespace gameplay
