/*
 * Follows lights from registration to effect: a source is registered, the stage is stepped, and
 * the tests read both the values handed to the darkness and the list sent to subscribers. The
 * registry recomputes in its late tick, so an expectation about lights holds only after a step
 * that follows the change. Objects made from JSON get the same registry by hand, through
 * Construct.
 */
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/container/container.h"
#include "engine/graphics/screen.h"
#include "world/bodies/bodies_for_test.h"
#include "world/light/flickering_light.h"
#include "world/light/light_source.h"
#include "world/light/lit_fade_group.h"
#include "world/light/runtime_material_quad.h"

namespace world {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

struct LightsTest : BodiesTest {
  LightsTest() {
    Screen::SetSize({160, 90});
    // Must be bound before the registry is fetched below, since the object behind it asks for the
    // camera of this name.
    container.Bind<Camera>().Named("World").From(camera);
    container.Bind<RuntimeMaterialQuad>().OnlyAs<LightRegistry>();
    container.Start();
    registry = &container.Get<LightRegistry>();
    registry->VisibleSources().Subscribe(listener, [this](const std::vector<LightSource*>& now) { visible = now; });
  }
  // As passed to the darkness.
  std::vector<float> Lights() const {
    const MaterialValues& values = Scenes::Find<Darkness>()->Values();
    std::vector<float> places;
    // Only x is kept, so tests must tell their lights apart by it. The count reaches the darkness
    // as a value of its own and has to agree with the vector.
    for (const Vec4& light : values.GetVectors(Darkness::Lights)) places.push_back(light.x);
    EXPECT_EQ(values.GetFloat(Darkness::LightCount), static_cast<float>(places.size()));
    return places;
  }

  Camera& camera = GameObject::Create("camera").Add<Camera>();
  Container container;
  LightRegistry* registry = nullptr;
  std::vector<LightSource*> visible;
};

TEST_F(LightsTest, OnlyTheEightLightsNearestToTheMiddleOfTheViewShine) {
  std::vector<LightSource> lamps(12);
  std::vector<Owner> owners(lamps.size());
  for (std::size_t i = 0; i < lamps.size(); ++i) {
    lamps[i].Position.Set({static_cast<float>(i) * 4 - 14, 0});  // the view ends at -8.9 and 8.9
    lamps[i].Radius.Set(2);
    registry->Register(owners[i], lamps[i]);
  }
  stage.Step();
  // With a radius of 2, the lamp at -14 ends at -12 and the one at 14 begins at 12, so both miss
  // the view, while those at -10 and 10 reach into it. Six lights are below the limit, so they
  // keep their order of registration.
  EXPECT_THAT(Lights(), ElementsAre(-10, -6, -2, 2, 6, 10));
  EXPECT_EQ(visible.front(), &lamps[1]);

  camera.SetOrthographicSize(20);
  camera.GetTransform().SetPosition({9.5f, 0, 0});
  stage.Step();
  // All twelve are in view now, and selecting the nearest eight leaves them in no particular
  // order.
  EXPECT_THAT(Lights(), UnorderedElementsAre(-6, -2, 2, 6, 10, 14, 18, 22));
  const auto radiusOfTheFirst = [] {
    const auto lights = Scenes::Find<Darkness>()->Values().GetVectors(Darkness::Lights);
    return std::ranges::min(lights, {}, &Vec4::x).w;
  };
  // The ninth nearest lamp, at 26, is 16.5 from the centre and the one at -6 is 15.5. The
  // difference of 1 is half of the rim of 2, which halves the radius of 2.
  EXPECT_EQ(radiusOfTheFirst(), 1) << "the outermost shrink before another one takes their place";
  camera.GetTransform().SetPosition({9.9f, 0, 0});
  stage.Step();
  // The distances are now 16.1 and 15.9, so a tenth of the radius is left.
  EXPECT_NEAR(radiusOfTheFirst(), 0.2f, 0.01f);

  for (Owner& owner : owners) owner.End();
  stage.Step();
  EXPECT_THAT(Lights(), IsEmpty());
  EXPECT_THAT(visible, IsEmpty()) << "listeners learn that it is dark";
}

TEST_F(LightsTest, AThingIsVisibleOnlyNearALight) {
  auto& moth = Make(R"({"name": "moth", "SpriteRenderer": {}, "LitFadeGroup": {"renderers": ["#moth"],
                        "objects": ["#wings"]}, "children": [{"name": "wings"}]})");
  moth.Get<LitFadeGroup>().Construct(*registry);
  const auto& sprite = moth.Get<SpriteRenderer>();
  EXPECT_EQ(sprite.Alpha(), 0);

  LightSource lamp;
  lamp.Radius.Set(1);
  Owner owner;
  const auto alphaNear = [&](float distance) {
    lamp.Position.Set({distance, 0});
    stage.Steps(30);
    EXPECT_EQ(moth.Child(0).IsActive(), sprite.Alpha() > 0);
    return sprite.Alpha();
  };
  registry->Register(owner, lamp);
  // The radius of 1 and the rim of 0.5 put the limit at 1.5, between these two distances.
  EXPECT_EQ(alphaNear(1.6f), 0);
  EXPECT_EQ(alphaNear(1.4f), 1);

  lamp.Position.Set({1.3f, 0});
  stage.Step();
  EXPECT_EQ(sprite.Alpha(), 1) << "it does not fade in again";
  owner.End();
  // The loss is reported in the registry's late tick, not by End itself, so the fade begins during
  // these steps.
  stage.Steps(2, 0.1f);
  EXPECT_LT(sprite.Alpha(), 1);
  stage.Steps(30);
  EXPECT_EQ(sprite.Alpha(), 0);
}

TEST_F(LightsTest, AFlameFlickersAndGoesOutWithItsLamp) {
  auto& lamp = Make(R"({"name": "lamp", "position": [3, 1], "FlickeringLight": {"glow": "#glow"},
                        "children": [{"name": "glow"}]})");
  lamp.Get<FlickeringLight>().Construct(*registry);
  std::set<float> radii, scales;
  for (int i = 0; i < 100; ++i) {
    stage.Step();
    ASSERT_EQ(visible.size(), 1u);
    EXPECT_EQ(visible[0]->Position.Value(), Vec2(3, 1));
    radii.insert(visible[0]->Radius.Value());
    scales.insert(lamp.Child(0).GetTransform().LocalScale().x);
  }
  // The strongest flicker takes 3% from the radius of 2, which gives 1.94. The glow may lose 30%
  // of its scale, hence 0.7 below.
  EXPECT_GE(*radii.begin(), 1.94f);
  EXPECT_LE(*radii.rbegin(), 2);
  EXPECT_GT(*radii.rbegin() - *radii.begin(), 0.01f);
  EXPECT_GE(*scales.begin(), 0.7f);
  EXPECT_GT(*scales.rbegin() - *scales.begin(), 0.1f);

  lamp.Destroy();
  stage.Steps(2);
  EXPECT_THAT(visible, IsEmpty());
}

TEST_F(LightsTest, GlowsOfNeighbouringLampsDoNotAddUp) {
  const auto add = [this](float x) -> GameObject& {
    // Without a flicker of its own, the scale of the glow shows nothing but the room that it has.
    auto& lamp = Make(R"({"name": "lamp", "FlickeringLight": {"glow": "#glow", "glowFlicker": 0},
                          "children": [{"name": "glow"}]})");
    lamp.GetTransform().SetPosition(Vec2(x, 0));
    lamp.Get<FlickeringLight>().Construct(*registry);
    return lamp;
  };
  const auto& glow = add(0).Child(0).GetTransform();
  auto& neighbour = add(1);
  stage.Steps(120);
  // One cell of the three that a full glow needs would give 0.33, which the minimum raises to 0.4.
  // The glow only approaches this value, hence the many steps and the tolerance.
  EXPECT_NEAR(glow.LocalScale().x, 0.4f, 0.01f);
  neighbour.Destroy();
  stage.Steps(120);
  EXPECT_NEAR(glow.LocalScale().x, 1, 0.01f);
}

TEST_F(LightsTest, AFailingSubscriberDoesNotStopTheOthers) {
  registry->VisibleSources().Subscribe(listener, [] { throw InvalidOperationError("too bright"); });
  int heard = 0;
  registry->VisibleSources().Subscribe(listener, [&heard] { ++heard; });
  const LogCapture log;
  stage.Steps(3);
  // The registry starts out dirty, so its first tick publishes even without lamps. Nothing changes
  // afterwards, and the other two steps stay silent.
  EXPECT_EQ(heard, 1);
  EXPECT_EQ(log.Count(LogLevel::Exception), 1);
}

}  // namespace
}  // namespace world
