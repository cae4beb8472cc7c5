// Entries, exits, treasures, and places that act on the character.
#include "engine/base/log.h"
#include "gameplay/mechanics/area_spawn_mechanics.h"
#include "gameplay/mechanics/effect_trigger.h"
#include "gameplay/mechanics/mechanics_for_test.h"
#include "gameplay/mechanics/press_area_object.h"
#include "gameplay/mechanics/switches.h"
#include "gameplay/mechanics/turn_toggle_mechanics.h"
#include "gameplay/mechanics/two_station_mechanic.h"
#include "world/deeds/world_object_base.h"

namespace gameplay {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

// The character starts at {1, 1} on a floor between walls at 0 and 9. Things placed farther right
// are out of its way and act only through Use. `view` lists what the screen is told to show or to
// stop, in order.
struct PlacesTest : MechanicsTest {
  PlacesTest() {
    Build({"          ", "#@       #", "##########"});
    context.SignalCommand.Subscribe(listener, [this] { isDone = true; });
    screen.LoopingEffects.Subscribe(listener, [this](int effect, bool isOn) { view.emplace_back(effect, isOn); });
  }
  bool IsFree() const { return context.Input.ControlsAllowed().Value(); }

  bool isDone = false;
  std::vector<std::pair<int, bool>> view;
};

// --- In and out

TEST_F(PlacesTest, TheCharacterArrivesThroughTheEntrance) {
  auto& entrance = Place<EffectTrigger>("entrance", {.Position = {5, 1}});
  bool isIn = false;
  entrance.Play([&] { isIn = true; });
  Run(1);
  EXPECT_NEAR(Place().x, 5, 0.01f);
  EXPECT_NEAR(Place().y, 1, 0.01f) << "it stays at the end of the light";
  EXPECT_EQ(Body().AnimationKind.Value(), MotionKind::Arriving);
  EXPECT_FALSE(IsFree());

  // Control comes back before the entrance is done: the character is free after 3.5 seconds, but
  // the callback is still to come at 4.5 and has come by 5.5, with the door shut.
  Run(2.5f);
  EXPECT_TRUE(IsFree());
  Steer(Direction::Right);
  Run(1);
  EXPECT_GT(Place().x, 5.5f);
  EXPECT_FALSE(isIn);
  Run(1);
  EXPECT_TRUE(isIn);
  EXPECT_EQ(entrance.Get<Animator>().State(), "shut");
}

TEST_F(PlacesTest, AnEntranceWithoutADoorPlacesTheCharacter) {
  auto& bare = GameObject::Create("hole");
  bare.GetTransform().SetPosition(Vec2(7, 1));
  auto& entrance = bare.Add<EffectTrigger>();
  // Added by hand and not by the spawner, so it also has to be constructed by hand.
  entrance.Construct(container.Get<world::UpdateDispatcher>());
  bool isIn = false;
  entrance.Play([&] { isIn = true; });
  Run(0.2f);
  EXPECT_NEAR(Place().x, 7, 0.01f);
  EXPECT_TRUE(isIn);
}

TEST_F(PlacesTest, UsingTheExitCompletesTheLevel) {
  auto& exit = Place<world::WorldObjectBase>("door", {.Position = {4, 1}});
  // Standing at the door is not enough; the tap starts the way out. The level is completed only
  // later, once the character has gone in.
  WalkTo(3.7f);
  EXPECT_FALSE(isDone);
  Gesture<foundation::TapCommand>();
  Run(1);
  EXPECT_NEAR(Place().x, 4, 0.1f) << "it walks into the door";
  EXPECT_EQ(exit.Get<Animator>().State(), "open");
  Run(5);
  EXPECT_TRUE(isDone);
  EXPECT_EQ(exit.Get<Animator>().State(), "left");
}

// --- Treasure

TEST_F(PlacesTest, TheCharacterCollectsTreasureByWalkingIntoIt) {
  auto& coin = Place<PressAreaObject>("coin", {.Id = "c", .Position = {4, 1}});
  states.Registry.AddPlaced(app::CellArea());
  std::vector<app::SoundId> heard;
  coin.GetObject().FindInChildren<app::AudioService>()->Events.PlayId.Subscribe(
      listener, [&](app::SoundId id) { heard.push_back(id); });
  // Nothing is heard while the character stands still, 3 cells away.
  Run(0.5f);
  EXPECT_THAT(heard, IsEmpty());
  Steer(Direction::Right);
  Run(4);
  EXPECT_THAT(heard, ElementsAre(app::SoundId::Taken));
  EXPECT_FALSE(coin.GetObject().IsActive());
  EXPECT_FALSE(Use(coin)) << "once";
}

TEST_F(PlacesTest, BuriedTreasureStaysInTheGroundUntilDugOut) {
  std::vector<int> cleared;
  // The blocks come first, since things make room for themselves as they are placed.
  for (const int x : {5, 7, 9}) AddBlock({x, 1}, foundation::BlockKind::Earth);
  for (const int x : {5, 7, 9}) BlockAt(x, 1).Changed.Subscribe(listener, [&cleared, x] { cleared.push_back(x); });
  const auto& gem = Place<PressAreaObject>("gem", {.Position = {5, 1}});
  Place<PressAreaObject>("coin", {.Position = {7, 1}});
  Place<world::WorldObjectBase>("door", {.Position = {9, 1}});
  EXPECT_THAT(cleared, ElementsAre(7, 9)) << "others make room for themselves";

  const auto isActive = [&](const char* name) {
    // Searches inactive parts as well, because one of the two is always hidden. An unknown name
    // throws, so that a renamed part is not taken for a hidden one.
    for (auto* const part : gem.GetObject().FindAllInChildren<SpriteRenderer>(true)) {
      if (part->Name() == name) return part->GetObject().IsActive();
    }
    throw KeyMissingError(name);
  };
  EXPECT_TRUE(isActive("glint"));
  EXPECT_FALSE(isActive("shine"));
  // The state is set as a whole, so it is copied and only its phase changed. This is the block
  // being dug away, not the gem being taken.
  auto state = BlockAt(5, 1).State.Value();
  state.Phase = foundation::BlockPhase::Cleared;
  BlockAt(5, 1).State.Set(state);
  EXPECT_FALSE(isActive("glint"));
  EXPECT_TRUE(isActive("shine"));
}

// --- On the way

TEST_F(PlacesTest, PlacesMakeTheCharacterDoSomethingOnce) {
  std::vector<std::size_t> gestures;
  std::vector<int> thoughts;
  // Keeps only which kind of event it was, as its index in the variant, and not what it contains.
  Body().Events.Subscribe(listener, [&](const CharacterEvent& event) { gestures.push_back(event.index()); });
  Body().Hints.Codes().Subscribe(listener, [&](int code) { thoughts.push_back(code); });

  auto& wave = Place<KindSpawnMechanic>("gesture", {.Position = {3, 1}, .Params = {{"gesture", "3"}}});
  EXPECT_TRUE(Use(wave));
  EXPECT_FALSE(Use(wave));
  Run(0.1f);
  EXPECT_THAT(gestures, ElementsAre(CharacterEvent(GestureEventC()).index()));
  EXPECT_TRUE(IsFree());
  Run(2);

  const auto& think = Place<TimedEffectMechanic>(
      "thought", {.Position = {3, 1}, .Params = {{"thought", "2"}, {"duration", "1"}, {"holds", "True"}}});
  // With `holds` the character can't be steered while it thinks: still held after 0.5 seconds,
  // free again after 1.2, for a duration of 1.
  Use(think);
  Run(0.5f);
  EXPECT_THAT(thoughts, ElementsAre(2));
  EXPECT_FALSE(IsFree());
  Run(0.7f);
  EXPECT_TRUE(IsFree());

  // The target is relative to the place: 3 + 4 = 7. At a speed of 0 the character would never
  // arrive, so getting there shows that the speed has a lower limit.
  const auto& walk = Place<OffsetSpawnMechanic>(
      "guided_walk", {.Position = {3, 1}, .Params = {{"target", R"({"x": 4, "y": 0})"}, {"speed", "0"}}});
  Use(walk);
  Run(60);
  EXPECT_NEAR(Place().x, 7, 0.1f) << "however slow it is in the file";

  // 3 + 90 = 93 is far outside the level, which the fixture makes 30 cells wide.
  Use(Place<OffsetSpawnMechanic>("guided_walk", {.Position = {3, 1}, .Params = {{"target", R"({"x": 90, "y": 0})"}}}));
  Run(20);
  EXPECT_LT(Place().x, 30) << "it stays in the level";
}

TEST_F(PlacesTest, TheCharacterIsSeenToWalkWhereItIsLed) {
  Place<OffsetSpawnMechanic>("guided_walk", {.Position = {4, 1}, .Params = {{"target", R"({"x": 4, "y": 0})"}}});
  Steer(Direction::Right);
  Run(1.5f);
  // The character's own motion is switched off while it is led, yet its animator has to show it
  // walking.
  EXPECT_EQ(Kind(), MotionKind::Inactive);
  EXPECT_EQ(character->FindInChildren<Animator>()->State(), "walk");
}

// The three places share one queue of turns. The first keeps its turn until its second zone is
// used, and the others wait without reaching the screen.
TEST_F(PlacesTest, OnlyOnePlaceChangesTheViewAtATime) {
  auto& first = Place<TwoTargetToggleMechanic>("framed_view", {.Position = {12, 1}});
  auto& leaves = Place<TimedToggleMechanic>("short_night", {.Position = {14, 1}});
  auto& second = Place<TimedToggleMechanic>("short_night", {.Position = {16, 1}, .Params = {{"effect", "5"}}});
  EXPECT_FALSE(Use(first, 1)) << "it has to start first";
  Use(first);
  // A turn begins a moment after it is asked for.
  Run(0.04f);
  Use(leaves);
  Use(second);
  Run(3);
  EXPECT_THAT(view, ElementsAre(std::pair(1, true)));

  leaves.Despawn();  // so it never gets its turn
  stage.Step();
  EXPECT_TRUE(Use(first, 1));
  Run(0.04f);
  EXPECT_TRUE(second.IsOn());
  // The two seconds count from the start of its turn, not from its use more than 3 seconds
  // earlier: it is on after 1.84 and off after 2.14.
  Run(1.8f);
  EXPECT_TRUE(second.IsOn()) << "for two seconds, once it is its turn";
  Run(0.3f);
  EXPECT_FALSE(second.IsOn());
  EXPECT_THAT(view, ElementsAre(std::pair(1, true), std::pair(1, false), std::pair(5, true), std::pair(5, false)));
}

TEST_F(PlacesTest, AViewEndsWithASwitchOrWhenTheCharacterLeaves) {
  auto& low = Place<SignalledToggleMechanic>("low_view", {.Position = {3, 1}});
  auto& lever = Place<ChannelLever>("lever", {.Position = {20, 1}});
  // The lever is turned on first and far away, so that only walking in and out changes the view
  // until it is used again.
  Use(lever);
  WalkTo(3);
  EXPECT_TRUE(low.IsOn());
  WalkTo(5);
  EXPECT_FALSE(low.IsOn());
  WalkTo(3);
  EXPECT_TRUE(low.IsOn());
  // The character is still inside, so here it is the lever alone that ends the view.
  Use(lever);
  EXPECT_FALSE(low.IsOn());
}

TEST_F(PlacesTest, AViewDoesNotStartIfTheCharacterLeftBeforeItsTurn) {
  auto& other = Place<TwoTargetToggleMechanic>("framed_view", {.Position = {12, 1}});
  auto& low = Place<SignalledToggleMechanic>("low_view", {.Position = {3, 1}});
  // Takes the turn, so that the low view has to wait while the character walks in and out again.
  Use(other);
  WalkTo(3);
  WalkTo(5);
  // Ends the first view. The turn is free now, but nobody is left in the place that asked for it.
  Use(other, 1);
  Run(0.1f);
  EXPECT_FALSE(low.IsOn());
  WalkTo(3);
  EXPECT_TRUE(low.IsOn()) << "the next time it does";
}

TEST_F(PlacesTest, TheCurtainHoldsTheCharacterUntilItHasClosed) {
  const auto& curtain = Place<EffectToggleMechanic>("curtain", {.Position = {12, 1}});
  std::vector<foundation::ZerrelPairItem<Unit, Unit>> requests;
  // The test plays the screen's part: it keeps the request and answers it when it likes. However
  // long that takes, here a second, the character is held.
  screen.Effects.Subscribe(listener, [&](const auto& request) { requests.push_back(request); });
  Use(curtain);
  Run(1);
  ASSERT_EQ(requests.size(), 1u);
  EXPECT_FALSE(IsFree());
  requests[0].Publish();
  Run(0.04f);
  EXPECT_TRUE(IsFree());
  EXPECT_FALSE(curtain.IsOn());
}

TEST_F(PlacesTest, FurnitureDisappearsWithItsGround) {
  const LogCapture log;
  for (const char* key : {"barrel", "grass", "ladder", "lamp_standing", "sign", "thorns"}) {
    const Ref<world::WorldEntity> thing = Place<world::WorldEntity>(key, {.Position = {4, 1}});
    // From the second round on, the block is still struck from the round before when the thing is
    // placed. So it is made to stand again, and the thing watches it afresh.
    BlockAt(4, 0).State.Set({foundation::BlockPhase::Standing, foundation::BlockKind::Earth, {4, 0}});
    thing->WatchSupportCells(cells);
    Run(0.1f);
    EXPECT_TRUE(thing) << key;
    BlockAt(4, 0).State.Set({foundation::BlockPhase::Struck, foundation::BlockKind::Earth, {4, 0}});
    // An animator that is set off just as its thing goes must not leave anything in the log, which
    // is checked after the loop.
    if (auto* const animator = thing->Find<Animator>()) animator->SetTrigger("right");  // something touches it just now
    Run(0.1f);
    EXPECT_FALSE(thing) << key;
  }
  EXPECT_THAT(log.Texts(), testing::IsEmpty());
}

TEST_F(PlacesTest, PlacesAreVisibleOnlyInTheEditor) {
  // A thing that has not been activated is as the editor shows it. Activating it has to hide its
  // picture, which the search then no longer finds.
  for (const char* key :
       {"curtain", "errand", "framed_view", "gesture", "guided_walk", "low_view", "short_night", "thought"}) {
    auto& place = Place<AreaMechanic>(key, {.Position = {20, 1}}, false);
    EXPECT_TRUE(place.GetObject().FindInChildren<SpriteRenderer>()) << key;
    place.Activate();
    EXPECT_FALSE(place.GetObject().FindInChildren<SpriteRenderer>()) << key;
  }
}

TEST_F(PlacesTest, AnErrandShowsTheWayUntilTheCharacterArrives) {
  auto& errand =
      Place<TwoStationMechanic>("errand", {.Position = {12, 1}, .Params = {{"marker", R"({"x": 3, "y": 1})"}}});
  const auto marked = [&] { return screen.Markers.Current().Value(); };
  // The second zone is where the errand ends, so it does nothing until the first has started it.
  // Once done, the errand can't be started again.
  EXPECT_FALSE(Use(errand, 1));
  EXPECT_TRUE(Use(errand));
  Run(0.04f);
  ASSERT_TRUE(marked());
  // The marker is relative to the place: {12 + 3, 1 + 1}.
  EXPECT_EQ(marked()->Position().XY(), Vec2(15, 2));
  EXPECT_TRUE(Use(errand, 1));
  EXPECT_FALSE(marked());
  EXPECT_FALSE(Use(errand));

  // Without a marker in its record, an errand still has one to show.
  Use(Place<TwoStationMechanic>("errand", {.Position = {12, 1}}));
  Run(0.04f);
  EXPECT_TRUE(marked());
}

TEST_F(PlacesTest, HostileAreasOccupyFewCells) {
  // Taken literally, this area would cover 4e18 cells. The level has 30 x 20 = 600, so a limit of
  // 800 leaves only a little room beyond its edges.
  const std::string area = foundation::JsonSafe::Serialize(Rect{-1e9f, -1e9f, 2e9f, 2e9f});
  for (const char* key : {"coin", "water", "false_rock", "errand"}) {
    const auto& thing = Place<world::WorldEntity>(key, {.Position = {5, 5}, .Params = {{"area", area}}});
    EXPECT_LT(thing.OccupiedCells().Value().size(), 800u) << key;
  }
}

}  // namespace
}  // namespace gameplay
