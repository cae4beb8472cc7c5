/*
 * Tests how mechanisms talk to each other: messages sent through one subject and picked out by
 * type, and a relay that turns physics contacts into streams. The relay test builds a small stage
 * and advances it step by step, because contacts are reported only while the stage runs.
 */
#include <gmock/gmock.h>

#include "engine/objects/stage.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"
#include "foundation/bodies/contact_relay.h"
#include "foundation/bodies/mechanic_messages.h"

namespace foundation {
namespace {

using engine::Collider;
using engine::GameObject;
using testing::ElementsAre;

TEST(MechanicMessages, AreDistinguishedByType) {
  const engine::Stage stage;
  engine::Owner owner;
  engine::Subject<const MechanicMessage*> messages;
  std::vector<int> toggled;
  messages.OfType<const ChannelPulse>().Subscribe(
      owner, [&](const ChannelPulse* pulse) { toggled.push_back(pulse->Channel); });

  engine::Component& lever = GameObject::Create("lever").GetTransform();
  const ChannelSignal released(lever, 1, false);
  const ChannelPulse pulse(lever, 2);
  // The signal goes through the same subject but is no ChannelPulse, so its channel 1 must not
  // appear in the list.
  messages.Publish(&released);
  messages.Publish(&pulse);
  EXPECT_THAT(toggled, ElementsAre(2));
}

TEST(ContactRelay, ReportsContactsOfItsObject) {
  // Solid and trigger plates must give the same reports, so the whole scene is built once for
  // each.
  for (const bool isTrigger : {true, false}) {
    engine::Stage stage;
    GameObject& plate = GameObject::Create("plate");
    plate.Add<engine::BoxCollider>().SetTrigger(isTrigger);
    auto& relay = plate.Add<ContactRelay>();
    GameObject& crate = GameObject::Create("crate");
    crate.GetTransform().SetPosition({0, 0.9f, 0});
    auto& box = crate.Add<engine::BoxCollider>();
    crate.Add<engine::Rigidbody>();

    std::vector<Collider*> entered, staying, exited;
    relay.Entered.Subscribe(relay, [&](Collider* other) { entered.push_back(other); });
    relay.Staying.Subscribe(relay, [&](Collider* other) { staying.push_back(other); });
    relay.Exited.Subscribe(relay, [&](Collider* other) { exited.push_back(other); });
    stage.Step(engine::Stage::FixedStep);
    EXPECT_THAT(entered, ElementsAre(&box));
    // Staying starts one step after Entered, because the list was still empty when the relay's
    // FixedUpdate ran.
    EXPECT_THAT(staying, ElementsAre());
    stage.Step(engine::Stage::FixedStep);
    EXPECT_THAT(staying, ElementsAre(&box));
    crate.Destroy();
    stage.Step(engine::Stage::FixedStep);
    // The step in which the crate goes may still report Staying, so only the step after it is
    // checked. The exits are not cleared, which shows that there was exactly one.
    staying.clear();
    stage.Step(engine::Stage::FixedStep);
    EXPECT_THAT(staying, ElementsAre());
    EXPECT_THAT(exited, ElementsAre(&box));
  }
}

}  // namespace
}  // namespace foundation
