// Levers, plates and clockworks, and the gates that they move.
#include "gameplay/mechanics/mechanics_for_test.h"
#include "gameplay/mechanics/sliding_gate_pair.h"
#include "gameplay/mechanics/switches.h"
#include "world/mechanics/physical_mechanic.h"

namespace gameplay {
namespace {

using namespace engine;
using foundation::CellCoord;
using foundation::ChannelPulse;
using foundation::ChannelSignal;
using testing::ElementsAre;

// Sets up gates in one of two ways: PanelOf reads where the moving panel really is, and At writes
// the record for a thing on a channel, which is "0" unless the test names another.
struct GatesTest : MechanicsTest {
  static Vec2 PanelOf(const SlidingGatePair& gate) {
    return gate.GetObject().FindInChildren<SlidingGate>()->GetTransform().Position().XY();
  }
  static app::PlacedObjectRecord At(Vec2 place, const char* channel = "0") {
    return {.Position = place, .Params = {{"channel", channel}}};
  }
};

TEST_F(GatesTest, ALeverOpensAndClosesAGate) {
  Build({"########", "#@     #", "########"});
  auto& gate = Place<SlidingGatePair>("gate", At({4, 1}));
  auto& lever = Place<ChannelLever>("lever", At({2, 1}));
  // A lever on another channel stands in the way as well, and is never used.
  Place<ChannelLever>("lever", At({3, 1}, "1"));
  std::vector<bool> states;
  // Subscribing delivers the current value at once, which is why the list at the end begins with a
  // false from before the first use of the lever.
  gate.IsOpen().Subscribe(listener, [&](bool isOpen) { states.push_back(isOpen); });
  Steer(Direction::Right);
  Run(3);
  EXPECT_LT(Place().x, 3.7f);

  EXPECT_TRUE(Use(lever));
  EXPECT_EQ(lever.Progress(), 1);
  // Steering to the right goes on since before the lever was used. So the character, which the
  // closed panel had stopped short of 3.7, walks on by itself once the panel has risen from 1 to
  // 2.
  Run(3);
  EXPECT_NEAR(PanelOf(gate).y, 2, 0.05f);
  EXPECT_GT(Place().x, 5);

  EXPECT_TRUE(Use(lever));
  Run(1);
  EXPECT_EQ(lever.Progress(), 0);
  EXPECT_NEAR(PanelOf(gate).y, 1, 0.05f);
  EXPECT_THAT(states, ElementsAre(false, true, false));
}

// The gate counts who holds its channel, not how many signals arrive: it stays turned until the
// last holder lets go.
TEST_F(GatesTest, AGateStaysToggledWhileItsChannelIsHeld) {
  // A signal carries its sender, and any component will do as one, so two bare transforms stand
  // for two switches.
  Component& a = GameObject::Create("a").GetTransform();
  Component& b = GameObject::Create("b").GetTransform();
  for (const bool startsOpen : {false, true}) {
    auto& gate = Place<SlidingGatePair>(
        "gate", {.Position = {9, 9}, .Params = {{"startsOpen", startsOpen ? "True" : "False"}, {"channel", "2"}}});
    // Measured against the initial state, so the same expectations hold for a gate that starts
    // open and for one that starts closed.
    const auto isTurned = [&] { return gate.IsOpen().Value() != startsOpen; };
    const auto signal = [&](Component& sender, bool isOn, int channel = 2) {
      hub.Publish(ChannelSignal(sender, channel, isOn));
      return isTurned();
    };
    EXPECT_FALSE(isTurned());
    EXPECT_FALSE(signal(a, true, 1)) << "another channel";
    EXPECT_FALSE(signal(a, false)) << "never held it";
    EXPECT_TRUE(signal(a, true));
    EXPECT_TRUE(signal(b, true));
    // One sender lets go while the other still holds, so nothing changes until the next line,
    // where the last one does.
    EXPECT_TRUE(signal(a, false));
    EXPECT_FALSE(signal(b, false));

    // A pulse turns the gate with nobody holding the channel. A hold that follows leaves it
    // turned, and the end of that hold turns it back.
    hub.Publish(ChannelPulse(a, 2));
    EXPECT_TRUE(isTurned());
    EXPECT_TRUE(signal(a, true));
    EXPECT_FALSE(signal(a, false));
    // The first gate has to go before the next round puts another in the same cell and on the same
    // channel.
    gate.Despawn();
    stage.Step();
  }
}

TEST_F(GatesTest, AGateIsUprightOrLyingDependingOnItsRotation) {
  struct Case {
    int turns, angle;
    bool isUpright;
  };
  // An odd number of quarter turns lays the gate down. It takes three cells around its position
  // either way: for `along` = -1 that is {5, 4} when upright and {4, 5} when lying.
  for (const Case c : {Case{0, 0, true}, {1, 0, false}, {2, 0, true}, {3, 0, false}}) {
    // Not activated, so what follows also holds for a gate whose level has not started.
    auto& gate = Place<SlidingGatePair>("gate", {.Position = {5, 5}, .RotationSteps = c.turns}, false);
    const auto cell = [&](int along) { return c.isUpright ? CellCoord({5, 5 + along}) : CellCoord({5 + along, 5}); };
    EXPECT_THAT(gate.OccupiedCells().Value(), testing::UnorderedElementsAre(cell(-1), cell(0), cell(1))) << c.turns;
    EXPECT_EQ(PanelOf(gate), Vec2(5, 5)) << "closed, even before the level starts";
    const Rect panel = gate.GetObject().FindInChildren<SlidingGate>()->Get<Collider>().Bounds();
    EXPECT_EQ(panel.height > panel.width, c.isUpright) << c.turns;
    std::set<std::string> shown;
    // Without the argument `true` the search passes over inactive parts, so the set has the names
    // of those that are shown.
    for (const auto* part : gate.GetObject().FindAllInChildren<Transform>()) shown.insert(part->Name());
    EXPECT_EQ(shown.contains("uprightPosts"), c.isUpright) << c.turns;
    EXPECT_EQ(shown.contains("lyingPosts"), !c.isUpright) << c.turns;
    // With `true` the panel moves at once: no time passes before it is checked.
    gate.Open(true);
    EXPECT_NE(PanelOf(gate), Vec2(5, 5));
  }
}

// The keg lies 0.15 cells off the middle of the panel. Within 1.5 seconds of opening it has to
// drop from 5.58 to below 3, which it can't do while a post or the panel holds it.
TEST_F(GatesTest, ALyingGateCarriesAKegAndLetsItFall) {
  auto& gate = Place<SlidingGatePair>("gate", {.Position = {5, 5}, .RotationSteps = 1});
  auto& keg = Place<world::SupportBlock>("keg", {.Position = {4.85f, 5.87f}});  // not quite in the middle
  const auto height = [&] { return keg.GetTransform().Position().y; };
  Run(5);
  EXPECT_NEAR(height(), 5.58f, 0.05f);
  gate.Open();
  Run(1.5f);
  EXPECT_LT(height(), 3) << "it does not get stuck between the panel and a post";
}

// Using the clockwork winds it up first, and the channel is held only from the moment it is full,
// between 0.2 and 0.3 seconds later.
TEST_F(GatesTest, AClockworkHoldsAGateOpenUntilItRunsDown) {
  auto& gate = Place<SlidingGatePair>("gate", At({5, 5}));
  auto& clockwork =
      Place<TimedSwitch>("clockwork", {.Position = {2, 5}, .Params = {{"duration", "2"}, {"channel", "0"}}});
  const auto& label = *clockwork.GetObject().FindInChildren<Label>();
  const auto labelSize = [&] { return label.GetTransform().Parent()->LocalScale().x; };
  EXPECT_EQ(labelSize(), 0);

  EXPECT_TRUE(Use(clockwork));
  Run(0.2f);
  EXPECT_FALSE(gate.IsOpen().Value()) << "it is not full yet";
  Run(0.1f);
  EXPECT_TRUE(gate.IsOpen().Value());
  Run(1);
  // Full after about 0.25 of the 1.3 seconds so far, it has run for some 1.05 of its 2 seconds: 1
  // - 1.05 / 2 is about 0.47. The 0.94 seconds left are shown as 1.
  EXPECT_NEAR(clockwork.Progress(), 0.47f, 0.02f);
  EXPECT_EQ(label.Text(), "1");
  EXPECT_EQ(labelSize(), 1);

  EXPECT_TRUE(Use(clockwork));  // once more, from where it is
  // Without the second winding the gate would have closed after less than a second. Wound up
  // again, it is still open after 1.8 seconds and closed after 2.3.
  Run(1.8f);
  EXPECT_TRUE(gate.IsOpen().Value());
  Run(0.5f);
  EXPECT_FALSE(gate.IsOpen().Value());
  EXPECT_EQ(clockwork.Progress(), 0);
  // The label shrinks only after the progress has reached 0, so it needs a little longer.
  Run(0.4f);
  EXPECT_EQ(labelSize(), 0);
}

// The clockwork goes while it still holds the channel. If it did not let go on its way out, no
// sender would be left to close the gate.
TEST_F(GatesTest, ADestroyedSwitchReleasesItsGate) {
  auto& gate = Place<SlidingGatePair>("gate", At({5, 5}));
  auto& clockwork = Place<TimedSwitch>("clockwork", At({2, 5}));
  Use(clockwork);
  Run(0.5f);
  EXPECT_TRUE(gate.IsOpen().Value());
  clockwork.Despawn();
  stage.Step();
  EXPECT_FALSE(gate.IsOpen().Value());
}

TEST_F(GatesTest, APlateHoldsItsChannelWhileSomethingHeavyLiesOnIt) {
  std::vector<bool> signals;
  // Declared after the vector and so destroyed before it: the subscription does not outlive what
  // it writes to.
  engine::Scope test(listener);
  hub.Receive<ChannelSignal>().Subscribe(test, [&](const ChannelSignal* s) { signals.push_back(s->IsOn); });
  Build({"#@     #", "########"});
  Place<SignalButton>("switch", At({4, 1}));
  auto& stone = GameObject::Create("stone");
  stone.GetTransform().SetPosition(Vec2(4, 2));
  stone.Add<CircleCollider>().SetRadius(0.2f);
  stone.Add<Rigidbody>();
  Run(1);
  EXPECT_THAT(signals, ElementsAre(true)) << "the floor below it does not count";

  // The character steps on before the stone goes, so the plate is never empty in between and sends
  // nothing new.
  WalkTo(3.9f);
  stone.Destroy();
  Run(0.1f);
  EXPECT_THAT(signals, ElementsAre(true)) << "the character stands on it";
  WalkTo(5.5f);
  EXPECT_THAT(signals, ElementsAre(true, false));

  // The place leads the character from 5.5 back to the plate at 4 without any steering.
  EXPECT_TRUE(Use(Place<world::WorldMechanic>("guided_walk", At({3, 1}))));
  Run(3);
  EXPECT_NEAR(Place().x, 4, 0.1f);
  EXPECT_THAT(signals, ElementsAre(true, false, true)) << "the character was led onto it";
}

}  // namespace
}  // namespace gameplay
