/*
 * Runs the beetle prefab through its behaviour as a PathPatroller: walking, facing, noticing,
 * hurting, being beaten, falling and meeting obstacles. AddBeetle places one on a path three cells
 * long and points the fixture at its moving part, and the tests then activate it, let time run and
 * compare places, sounds and model state. Speeds and ranges come partly from the prefab's
 * definition, so several expectations have tolerances.
 */
#include "world/mechanics/path_patroller.h"

#include "world/mechanics/mechanics_for_test.h"
#include "world/mechanics/noticeable_target.h"

namespace world {
namespace {

using namespace engine;

struct PathPatrollerTest : MechanicsTest {
  // Both parameters are seconds. Each call points `body` at the newest beetle, while `heard` goes
  // on collecting from all of them.
  PathPatroller& AddBeetle(std::string delay = "0", std::string offset = "0") {
    auto& beetle = Place<PathPatroller>("beetle", {.Params = {{"path", R"({"points":[{"x":0,"y":0},{"x":3,"y":0}]})"},
                                                              {"delay", std::move(delay)},
                                                              {"offset", std::move(offset)}}});
    body = &beetle.GetObject().Child(0);
    beetle.GetObject().FindInChildren<app::AudioService>()->Events.PlayId.Subscribe(
        listener, [this](app::SoundId id) { heard.push_back(id); });
    return beetle;
  }
  // Follows the skeleton, which is mirrored only some time after the direction has changed.
  bool LooksRight() const { return !body->FindInChildren<Skeleton>()->IsFlipped(); }
  bool IsAlert() const { return body->FindInChildren<Animator>()->GetBool(PathPatroller::Alert); }

  GameObject* body = nullptr;
  std::vector<app::SoundId> heard;
};

TEST_F(PathPatrollerTest, WalksToAndFroAndFacesItsDirection) {
  auto& beetle = AddBeetle("0.5", "1");
  const Vec2 start(Assets::Find<PathPatrollerDefinition>("level_parts/objects/beetle")->Speed, 0);
  // The offset applies before activation, because the mover is shifted and started as soon as the
  // path is bound.
  EXPECT_EQ(PlaceOf(*body), start) << "the distance of one second";
  beetle.Activate();
  Run(0.4f);
  // 0.4 s is still within the delay of 0.5 s, so the speed is 0.
  EXPECT_EQ(PlaceOf(*body), start);
  float least = 9, most = 0;
  for (int i = 0; i < 400; ++i) {
    const float before = PlaceOf(*body).x;
    stage.Step();  // more frames than physics steps
    const float now = PlaceOf(*body).x;
    least = std::min(least, now);
    most = std::max(most, now);
    // Half a cell at each end is left out, because the mirroring lags behind the turn. Frames
    // without a physics step do not move the body and so show no direction.
    if (i > 100 && now > 0.5f && now < 2.5f && now != before) ASSERT_EQ(LooksRight(), now > before) << i;
    ASSERT_NEAR(PlaceOf(*body).y, 0, 0.0001f);
  }
  EXPECT_NEAR(least, 0, 0.05f);
  EXPECT_NEAR(most, 3, 0.05f);
}

TEST_F(PathPatrollerTest, OneBodyFollowsOnlyTheNewestPath) {
  auto& beetle = AddBeetle();
  beetle.Activate();
  // Replaces the path while the beetle walks. Were the old mover still at work, x would grow as
  // well.
  beetle.FindParamDefinition("path")->Text.Set(R"({"points":[{"x":0,"y":0},{"x":0,"y":3}]})");
  Run(1);
  EXPECT_NEAR(PlaceOf(*body).x, 0, 0.001f);
  EXPECT_NEAR(PlaceOf(*body).y, 0.9f, 0.05f);
  EXPECT_TRUE(beetle.OccupiesCell({0, 3}));
}

TEST_F(PathPatrollerTest, NoticesTargetsNearbyUnlessAWallHidesThem) {
  auto& beetle = AddBeetle();
  beetle.Activate();
  auto& visitor = Make(R"({"name": "visitor", "position": [1.5, 2.5], "BoxCollider": {}})");
  Run(1);
  EXPECT_FALSE(IsAlert()) << "a stone";
  // From here on the visitor counts as a target; before, it was only a collider.
  const auto mark = ModelOf<NoticeableTarget>(visitor);
  Run(1);
  EXPECT_TRUE(IsAlert());
  // Reaches from x = -3 to 6, so it cuts every line from the path to the visitor above it.
  Make(R"({"name": "wall", "position": [1.5, 1], "BoxCollider": {"size": [9, 0.2]}})");
  // Calming down takes 5 s without a sighting: 4.5 s is too short, and the further second makes
  // 5.5 s.
  Run(4.5f);
  EXPECT_TRUE(IsAlert()) << "it remembers for a while";
  Run(1);
  EXPECT_FALSE(IsAlert());
}

TEST_F(PathPatrollerTest, HurtsTargetsItTouchesUntilItIsBeaten) {
  auto& beetle = AddBeetle();
  auto& victim =
      Make(R"({"name": "victim", "position": [1.5, -0.2], "Rigidbody": {"type": "kinematic"}, "BoxCollider": {}})");
  int hits = 0;
  ModelOf<HitReceiverModel>(victim)->Hits.Subscribe(listener, [&] { ++hits; });
  beetle.Activate();
  // Drops the sounds from before the walk, so that only the hit remains to be compared.
  heard.clear();
  Run(1.2f);
  EXPECT_EQ(hits, 1);
  EXPECT_EQ(heard, std::vector{app::SoundId::Hit});

  ModelOf<HitReceiverModel>(*body)->Hits.Execute({HitKind::Stomp, 1});
  // Taken right after the blow, since from then on neither place nor side may change.
  const Vec2 place = PlaceOf(*body);
  const bool looksRight = LooksRight();
  Run(1);
  EXPECT_NEAR(PlaceOf(*body).x, place.x, 0.03f);
  EXPECT_EQ(LooksRight(), looksRight);
  EXPECT_FALSE(body->Get<CapsuleCollider>().IsEnabled());
  EXPECT_EQ(heard.back(), app::SoundId::Defeat);
  EXPECT_EQ(body->FindInChildren<Skeleton>()->Playing(), "") << "its legs do not move";
}

TEST_F(PathPatrollerTest, FallsWhenItsGroundIsDugAway) {
  // Fall looks up the layer "thrown" by its name, so the names have to be set first.
  Layers::SetNames({"default", "character", "fallen", "thrown"});
  std::vector<CellBlockModel*> floor;
  for (int x = 0; x < 4; ++x) {
    // Only the upper row is kept for digging; the lower one, at y = -3, catches the beetle at y =
    // -2.
    floor.push_back(&AddBlock({x, -1}));
    AddBlock({x, -3});
  }
  AddBeetle().Activate();
  Run(0.5f);
  floor[2]->Act.Execute();
  Run(0.5f);
  EXPECT_NEAR(PlaceOf(*body).y, 0, 0.001f) << "it has not arrived yet";
  Run(2.5f);
  // It falls only within 0.05 of the middle of the missing cell, hence 0.06 here.
  EXPECT_NEAR(PlaceOf(*body).x, 2, 0.06f);
  EXPECT_NEAR(PlaceOf(*body).y, -2, 0.05f);
  EXPECT_THAT(heard, testing::Contains(app::SoundId::Defeat));
}

TEST_F(PathPatrollerTest, TurnsBackAtObstaclesPushedIntoItsWay) {
  AddBeetle().Activate();
  // Has no Rigidbody, so it counts as ground and the beetle walks through it.
  Make(R"({"name": "ground", "position": [1, 0], "BoxCollider": {}})");
  Make(R"({"name": "cart", "position": [2.5, 0], "Rigidbody": {"gravity": 0}, "BoxCollider": {}})");
  float least = 9, most = 0;
  for (int i = 0; i < 50; ++i) {
    Run(0.1f);
    most = std::max(most, PlaceOf(*body).x);
    // Skips the first two seconds, so that the start at 0 does not count as a return.
    if (i > 20) least = std::min(least, PlaceOf(*body).x);
  }
  // The cart's near side is at 2.5 - 0.5 = 2, and the beetle reaches 0.6 ahead: 2 - 0.6 = 1.4.
  EXPECT_NEAR(most, 1.4f, 0.1f);
  EXPECT_NEAR(least, 0, 0.1f);
}

TEST_F(PathPatrollerTest, IsRunOverByFastObjects) {
  // Only a cart that approaches faster than 1.5 runs it over. At -1 the beetle turns back, at -3
  // it is beaten, and at 3 the cart rolls away from it.
  for (const auto& [speed, isBeaten] : {std::pair(-1.f, false), {-3.f, true}, {3.f, false}}) {
    auto& beetle = AddBeetle();
    beetle.Activate();
    auto& cart = Make(R"({"name": "cart", "position": [1.6, 0], "Rigidbody": {"gravity": 0}, "BoxCollider": {}})");
    cart.Get<Rigidbody>().SetVelocity({speed, 0});
    Run(1);
    EXPECT_EQ(ModelOf<HitReceiverModel>(*body)->IsDepleted.Value(), isBeaten) << speed;
    beetle.Despawn();
    cart.Destroy();
    Run();
  }
}

TEST_F(PathPatrollerTest, HurtsTheCharacterButNeitherItsKindNorKegs) {
  AddBeetle().Activate();
  const auto hurts = [this](const char* reactions) {
    // Doubled braces are literal ones to fmt; only the single pair at the end takes the reactions.
    auto& other = Make(fmt::format(
        R"({{"name": "other", "Rigidbody": {{"gravity": 0}}, "BoxCollider": {{}}, "ReactionListSource": {{"reactions": "{}"}}}})",
        reactions));
    Run();
    other.GetTransform().SetPosition(PlaceOf(*body));
    Run(0.1f);
    // Read before the object is destroyed.
    const bool isHurt = ModelOf<HitReceiverModel>(other)->IsDepleted.Value();
    other.Destroy();
    return isHurt;
  };
  EXPECT_TRUE(hurts("character/reactions"));
  EXPECT_FALSE(hurts("things/mechanics/reactions"));
  EXPECT_FALSE(hurts("things/mechanics/keg_reactions"));
}

}  // namespace
}  // namespace world
