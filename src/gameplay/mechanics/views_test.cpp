// Things that are mostly there to be looked at.
#include "engine/ui/canvas.h"
#include "gameplay/mechanics/fade_out_area.h"
#include "gameplay/mechanics/mechanics_for_test.h"
#include "gameplay/mechanics/shader_strip_object.h"
#include "gameplay/mechanics/target_pointer_view.h"

namespace gameplay {
namespace {

using namespace engine;
using foundation::JsonSafe;
using ViewsTest = MechanicsTest;

// Follows one rock from its placing to its fading: first the cells and the zone, then the switch
// for the edges, then the fade itself.
TEST_F(ViewsTest, FalseRockFadesWhenTheCharacterEnters) {
  const auto& edges = container.Get<board::TileEdgeRenderer>();
  const auto edgeCount = [&] { return edges.GetObject().FindAllInChildren<SpriteRenderer>().size(); };
  auto& rock = Place<FadeOutArea>("false_rock", {.Position = {5, 5}});
  auto& dark = *rock.GetObject().FindInChildren<SpriteRenderer>();
  EXPECT_EQ(rock.OccupiedCells().Value().size(), 9u);
  EXPECT_TRUE(rock.OccupiesCell({4, 6}));
  EXPECT_GT(edgeCount(), 0u);
  EXPECT_EQ(ZoneOf(rock).Area.Value(), Rect::Around({}, {2, 2}));
  auto& area = *rock.FindParamDefinition("area");
  // An area 0.5 wide still gives a zone 0.1 wide, so a narrow area cannot shrink the zone to
  // nothing.
  area.Text.Set(JsonSafe::Serialize(Rect{0, -1.5f, 0.5f, 3}));
  EXPECT_FLOAT_EQ(ZoneOf(rock).Area.Value().width, 0.1f);

  rock.FindParamDefinition("edges")->Text.Set("False");
  EXPECT_EQ(edgeCount(), 0u);
  rock.FindParamDefinition("edges")->Text.Set("True");

  // The second use is refused, so the fade cannot be started again while it runs.
  EXPECT_TRUE(Use(rock));
  EXPECT_FALSE(Use(rock));
  // Two samples catch a gradual fade: partly transparent after 0.5 seconds, fully gone after 1.1.
  // The edges belong to another renderer, yet must fade along with the rock.
  Run(0.5f);
  EXPECT_GT(dark.Alpha(), 0.05f);
  EXPECT_LT(dark.Alpha(), 0.95f);
  Run(0.6f);
  EXPECT_EQ(dark.Alpha(), 0);
  for (auto* const edge : edges.GetObject().FindAllInChildren<SpriteRenderer>()) EXPECT_EQ(edge->Alpha(), 0);
}

TEST_F(ViewsTest, WaterStartsAtTheTopOfItsAreaAndKeepsTheSizeOfItsPattern) {
  struct Case {
    Rect area;
    bool isFlipped;
    Vec2 place, scale;
    float inverseWidth, scaledWidth;
  };
  // The strip hangs from the middle of the top edge: in the first case x is -0.5 + 1 / 2 = 0 and y
  // is -2.5 + 3 = 0.5. The scaled width is 0.3 divided by the width, so 2 gives 0.15. In the last
  // case the empty area is held at a size of 0.1, which gives 1 / 0.1 = 10 and 0.3 / 0.1 = 3.
  // Flipping negates only the horizontal scale.
  const Case cases[] = {{{-0.5f, -2.5f, 1, 3}, false, {0, 0.5f}, {1, 3}, 1, 0.3f},
                        {{0, -1, 2, 1}, true, {1, 0}, {-2, 1}, 0.5f, 0.15f},
                        {{0, 0, 0, -5}, false, {0, -5}, {0.1f, 0.1f}, 10, 3}};
  // A set drops duplicates, so it has three entries only if no two strips share a phase.
  std::set<float> phases;
  for (const Case& c : cases) {
    const auto& water =
        Place<ShaderStripObject>("water", {.FlipX = c.isFlipped, .Params = {{"area", JsonSafe::Serialize(c.area)}}});
    const auto& strip = *water.GetObject().FindInChildren<StripRenderer>();
    EXPECT_EQ(strip.GetTransform().LocalPosition().XY(), c.place) << c.area.width;
    EXPECT_EQ(strip.GetTransform().LocalScale(), c.scale) << c.area.width;
    EXPECT_FLOAT_EQ(strip.Values().GetFloat(StripRenderer::InverseWidth), c.inverseWidth) << c.area.width;
    EXPECT_FLOAT_EQ(strip.Values().GetFloat(StripRenderer::ScaledWidth), c.scaledWidth) << c.area.width;
    phases.insert(strip.Values().GetFloat(StripRenderer::Phase));
  }
  EXPECT_EQ(phases.size(), 3u) << "each runs in its own rhythm";
}

// The picture is 1280 x 720 pixels, 10 units high; the pointer keeps 36 pixels from its border.
TEST_F(ViewsTest, ThePointerHoversOverItsTargetOrPointsToIt) {
  auto& cameras = container.Get<ui::CameraRig>();
  cameras.WorldCamera.Set(container.Get<Camera>("World"));
  cameras.OverlayCamera.Set(GameObject::Create("overlay").Add<Camera>());
  auto& view = MakeFromPrefab<TargetPointerView>(container, *Assets::Find<GameObject>("windows/target_pointer"));
  auto& pointer = view.GetTransform().Child(0);
  auto& goal = GameObject::Create("goal").GetTransform();
  std::optional<ui::KeyedHandlerHandle> marker;
  marker.emplace(listener, screen.Markers);
  Run(0.5f);
  // Nothing has been marked yet, so there is nothing to point to.
  EXPECT_FALSE(pointer.GetObject().IsActive());

  struct Case {
    const char* what;
    Vec2 character, goal, place;
    float angle;
  };
  // Half the height is 5 units, so half the width is 5 * 16 / 9 = 8.89. At 720 / 10 = 72 pixels a
  // unit, the 36 pixels of border are 0.5 units, which leaves 8.39.
  const float right = 5 * 16 / 9.f - 0.5f;
  // A near goal has the pointer one unit above it, unturned. For a far one it stands 0.3 of the
  // picture's width (5.33 units) from the character and turns by 90 degrees to the right or -90 to
  // the left, but never goes beyond the border.
  for (const Case& c :
       {Case{"close by", {0, 0}, {1, 0}, {1, 1}, 0}, Case{"far to the right", {0, 0}, {30, 0}, {0.3f * 160 / 9, 0}, 90},
        Case{"the character at the border", {right, 0}, {30, 0}, {right, 0}, 90},
        Case{"at the middle of the picture, the character far away", {60, 0}, {-1, 0}, {right, 0}, -90}}) {
    context.Position.Set(c.character);
    goal.SetPosition(c.goal);
    // Taking the marker away hides the pointer between cases, so that each one starts at its own
    // place and does not glide over from the last. That is why 0.16 seconds are enough below.
    marker->Remove();
    Run(0.6f);
    EXPECT_FALSE(pointer.GetObject().IsActive()) << c.what;
    marker->Add(goal);
    Run(0.16f);
    EXPECT_TRUE(pointer.GetObject().IsActive()) << c.what;
    EXPECT_NEAR(pointer.Position().x, c.place.x, 0.02f) << c.what;
    EXPECT_NEAR(pointer.Position().y, c.place.y, 0.02f) << c.what;
    EXPECT_NEAR(DeltaAngle(pointer.LocalRotation(), c.angle), 0, 0.1f) << c.what;
  }
  const auto& look = *view.GetObject().FindInChildren<Animator>();
  // The last case left the pointer at the border with its goal far away, so it rests there without
  // having arrived.
  EXPECT_FALSE(look.GetBool(TargetPointerView::ArrivedParameter));
  Run(1);
  EXPECT_TRUE(look.GetBool(TargetPointerView::IdleParameter));

  context.Position.Set({0, 0});  // now it moves there smoothly
  goal.SetPosition(Vec2(1, 0));
  Run(0.1f);
  // On its way from 8.39 to 1 it must still be beyond 2 after a tenth of a second; a jump straight
  // to the goal would fail here.
  EXPECT_GT(pointer.Position().x, 2);
  EXPECT_FALSE(look.GetBool(TargetPointerView::IdleParameter));
  Run(4);
  EXPECT_NEAR(pointer.Position().x, 1, 0.02f);
  EXPECT_TRUE(look.GetBool(TargetPointerView::ArrivedParameter));
}

}  // namespace
}  // namespace gameplay
