/*
 * Checks falls and blows, first as plain velocities pushed into a VelocityHistory, then with real
 * bodies in a physics scene. The scene tests share a ground whose top is at height 0, drop or roll
 * a body on it, and listen to the streams that the components publish, so no sound has to be
 * played.
 */
#include "world/hits/impacts.h"

#include <fmt/format.h>

#include <limits>

#include "engine/base/log.h"
#include "world/bodies/bodies_for_test.h"
#include "world/hits/hit_receiver.h"

namespace world {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::FloatNear;
using testing::IsEmpty;

TEST(VelocityHistory, MeasuresHowAMotionHasChanged) {
  constexpr float Infinite = std::numeric_limits<float>::infinity();
  struct Case {
    std::vector<Vec2> pushed;
    float ratioX, ratioY;
    bool hasLanded;
  };
  const Case cases[] = {
      {{}, 1, 1, false},
      {{{2, -5}}, 1, 1, false},
      {{{0, -5}, {0, -5}, {0, -1}}, Infinite, 5, true},
      {{{1, -5}, {1, -5}, {1, -5}}, 1, 1, false},
      {{{2, -5}, {-2, 0}}, 3, Infinite, true},
      {{{1, -0.9f}, {3, 1}}, 3, Infinite, false},
      {{{9, -9}, {1, -2}, {1, -2}, {1, -2}}, 1, 1, false},  // the first one is forgotten
  };
  for (const Case& c : cases) {
    // Room for three velocities: in the last case the fourth push drops {9, -9}, and three equal
    // ones leave both ratios at 1.
    VelocityHistory history(3);
    for (const Vec2 velocity : c.pushed) history.Push(velocity);
    const auto name = fmt::format("case {}", &c - cases);
    EXPECT_EQ(history.RatioX(), c.ratioX) << name;
    EXPECT_EQ(history.RatioY(), c.ratioY) << name;
    EXPECT_EQ(history.HasLanded(), c.hasLanded) << name;
  }
}

struct ImpactsTest : BodiesTest {
  ImpactsTest() { Make(R"({"name": "ground", "position": [0, -0.5], "BoxCollider": {"size": [20, 1]}})"); }
};

TEST_F(ImpactsTest, ALandingReportsItsHeightOnceAndHurts) {
  auto& crate = Make(R"({"name": "crate", "position": [0, 2.5], "Rigidbody": {}, "BoxCollider": {},
                         "LandingSignal": {}, "ImpactHitRelay": {}})");
  const auto receiver = ModelOf<HitReceiverModel>(crate);
  std::vector<float> heights;
  std::vector<HitRecord> hits;
  crate.Get<LandingSignal>().Landed.Subscribe(listener, [&](float height) { heights.push_back(height); });
  receiver->Hits.Subscribe(listener, [&](const HitRecord& hit) { hits.push_back(hit); });

  const LogCapture log;
  // The crate falls from 2.5 to rest at 0.5, so the height is about 2; it is worked out from the
  // velocities of single steps, hence the tolerance. The rest of the run would show a second
  // report of the same fall.
  Run(2);
  EXPECT_THAT(heights, ElementsAre(FloatNear(2, 0.15f)));
  ASSERT_EQ(hits.size(), 1u);
  EXPECT_EQ(hits[0].Kind, HitKind::Impact);
  EXPECT_EQ(hits[0].Amount, heights[0]);
  EXPECT_EQ(log.Count(LogLevel::Warning), 1);
}

TEST_F(ImpactsTest, HardLandingsAndBumpsAreHeard) {
  const auto drop = [this](float height, float speed) {
    auto& ball = Make(fmt::format(R"({{"name": "ball", "position": [0, {}], "Rigidbody": {{}}, "CircleCollider": {{}},
                                      "AudioService": {{}}, "ImpactDetector": {{"sounds": "#ball"}}}})",
                                  height + 0.5f));
    std::set<app::SoundId> heard;
    ball.Get<app::AudioService>().Events.PlayId.Subscribe(listener, [&](app::SoundId id) { heard.insert(id); });
    ball.Get<Rigidbody>().SetVelocity({speed, 0});
    Run(1);
    ball.Destroy();
    Run();
    return heard;
  };
  // The default landing height is 0.55: a fall of 1 is above it, one of 0.4 below.
  EXPECT_THAT(drop(1, 0), ElementsAre(app::SoundId::Landing));
  EXPECT_THAT(drop(0.4f, 0), IsEmpty());
  Make(R"({"name": "wall", "position": [3, 1], "BoxCollider": {"size": [1, 4]}})");
  // The ball starts on the ground, so there is no fall to hear. It rolls at 5 towards the wall's
  // face at x = 2.5 and is stopped there.
  EXPECT_THAT(drop(0, 5), ElementsAre(app::SoundId::Bump));
}

}  // namespace
}  // namespace world
