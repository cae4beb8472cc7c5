/*
 * Builds the meshes of both line components directly and compares their quads corner by corner.
 * The fixture gives each line the same rectangle, so the expected numbers follow from 100 x 50
 * units and the default thickness of 2. Size in layouts and hits are checked through a stage and a
 * canvas instead. Fillers between segments count as quads, which explains most of the expected
 * sizes and indices.
 */
#include <gmock/gmock.h>

#include "engine/base/log.h"
#include "engine/graphics/screen.h"
#include "engine/objects/scenes.h"
#include "engine/objects/stage.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"
#include "ui/lines/line_renderer.h"
#include "ui/lines/textured_line.h"

namespace ui {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::SizeIs;

class Lines : public testing::Test {
 protected:
  // A line on a rectangle of 100 x 50, with the pivot in its lower left corner.
  template <class T>
  T& Add() {
    auto& rect = AddRect(canvas, "line");
    rect.SetAnchor({0, 0}).SetPivot({0, 0}).SetSize({100, 50});
    return rect.GetObject().Add<T>();
  }

  // Members are initialized in the order they are declared, so the screen has its size before the
  // stage and the canvas exist.
  const bool _isSized = (Screen::SetSize({1280, 720}), true);
  Stage stage;
  Canvas& canvas = GameObject::Create("canvas").Add<Canvas>();
};

using Quad = std::vector<Vec2>;

// The corners of what it draws, in this order.
template <class T>
std::vector<Quad> QuadsOf(T& line) {
  MeshGraphic::Mesh mesh;
  line.Build(mesh, line.GetRect().Area());
  std::vector<Quad> quads;
  for (std::size_t i = 0; i < mesh.vertices.size(); ++i) {
    // Relies on four vertices for each quad, none of them shared.
    if (i % 4 == 0) quads.emplace_back();
    quads.back().push_back(mesh.vertices[i].position);
  }
  return quads;
}

TEST_F(Lines, HaveTheSizeOfTheirSpriteInLayouts) {
  Sprite rope(std::make_shared<Texture>(30, 8));
  auto& line = Add<UiTexturedLine>();
  line.SetSprite(rope);
  AddRect(canvas, "list").GetObject().Add<LinearLayout>();
  line.GetTransform().SetParent(&Scenes::FindByName("list")->GetTransform());
  stage.Step();
  // The layout asks for the preferred size, which replaces the 100 x 50 from Add().
  EXPECT_EQ(line.GetRect().Size(), Vec2(30, 8));
}

TEST_F(Lines, ASegmentIsAQuadAndCapsExtendIt) {
  auto& line = Add<UiLineRenderer>();
  EXPECT_THAT(QuadsOf(line), SizeIs(0));
  line.SetPoints({{0, 0}, {10, 0}});
  // Half the thickness to each side, starting on the right of the start and going around by the
  // left.
  EXPECT_THAT(QuadsOf(line), ElementsAre(Quad{{0, -1}, {0, 1}, {10, 1}, {10, -1}}));

  line.SetEndCaps(true);
  const auto quads = QuadsOf(line);
  // Index 0 is the filler between cap and line, since a corner is added before the quad it
  // follows.
  EXPECT_EQ(quads[1], (Quad{{-1, -1}, {-1, 1}, {0, 1}, {0, -1}}));
  EXPECT_EQ(quads.back(), (Quad{{10, -1}, {10, 1}, {11, 1}, {11, -1}}));

  line.SetRelativeSize(true);
  line.SetEndCaps(false);
  line.SetPoints({{0, 0.5f}, {1, 0.5f}});
  // Half of the height of 50 is 25, and the thickness stays in units: 24 to 26.
  EXPECT_THAT(QuadsOf(line), ElementsAre(Quad{{0, 24}, {0, 26}, {100, 26}, {100, 24}}));
}

TEST_F(Lines, CornersAreMiteredOrBeveled) {
  auto& line = Add<UiLineRenderer>();
  line.SetPoints({{0, 0}, {10, 0}, {10, 0}, {10, 10}});  // the double point is no corner of its own
  line.SetJoinType(LineJoin::Miter);
  // At a right angle the edges meet one unit, half the thickness, from the corner: inside at (9,
  // 1), outside at (11, -1).
  EXPECT_THAT(QuadsOf(line),
              ElementsAre(Quad{{0, -1}, {0, 1}, {9, 1}, {11, -1}}, Quad{{11, -1}, {9, 1}, {9, 10}, {11, 10}}));

  line.SetJoinType(LineJoin::Bevel);
  // The filler comes first. Only the inner side has moved to (9, 1), where two of the filler's
  // corners meet.
  EXPECT_THAT(QuadsOf(line),
              ElementsAre(Quad{{9, 1}, {10, -1}, {11, 0}, {9, 1}}, Quad{{0, -1}, {0, 1}, {9, 1}, {10, -1}},
                          Quad{{11, 0}, {9, 1}, {9, 10}, {11, 10}}));

  // The angle is about 6 degrees, below the 15 that a miter needs, so a filler joins the two
  // segments.
  line.SetPoints({{0, 0}, {10, 0}, {0, 1}});  // too sharp for a point
  line.SetJoinType(LineJoin::Miter);
  EXPECT_THAT(QuadsOf(line), SizeIs(3));
}

TEST_F(Lines, PairedSegmentsAreSeparateLines) {
  auto& line = Add<UiLineRenderer>();
  line.SetPoints({{0, 0}, {10, 0}, {20, 0}, {20, 10}, {99, 99}});
  line.SetPairedSegments(true);
  // The fifth point has no partner, and separate lines get no filler between them.
  EXPECT_THAT(QuadsOf(line), SizeIs(2));
}

TEST_F(Lines, SegmentsAreAsLongAsTheSprite) {
  Sprite dash(std::make_shared<Texture>(25, 6));
  auto& line = Add<UiLineRenderer>();
  const UiLineRenderer::Points way{{0, 0}, {100, 0}};
  line.SetSubdivision(SubdivisionMode::PerSegment, 2);
  EXPECT_THAT(line.Subdivide(way), ElementsAre(Vec2(0, 0), Vec2(50, 0), Vec2(100, 0)));
  line.SetSprite(&dash);
  line.SetUseSpriteSize(true);
  // 100 units at 25 a sprite make four pieces; the 2 set above no longer counts.
  EXPECT_THAT(line.Subdivide(way), ElementsAre(Vec2(0, 0), Vec2(25, 0), Vec2(50, 0), Vec2(75, 0), Vec2(100, 0)));
  line.SetSubdivision(SubdivisionMode::PerLine, 0);
  // Four pieces for the whole line: three in the first segment, one in the second. The point at 75
  // appears twice, as end and as start.
  EXPECT_THAT(line.Subdivide({{0, 0}, {75, 0}, {100, 0}}), SizeIs(6));
  line.SetPoints(way);
  // The sprite is 6 high, so the line reaches 3 to each side.
  EXPECT_EQ(QuadsOf(line)[1], (Quad{{0, -3}, {0, 3}, {25, 3}, {25, -3}}));
}

TEST_F(Lines, CurvesNeedTheirPoints) {
  auto& line = Add<UiLineRenderer>();
  line.SetPoints({{0, 0}, {0, 40}, {40, 40}});
  line.SetCurve(LineCurve::Uniform, 10);
  EXPECT_THAT(QuadsOf(line), SizeIs(3)) << "two lines and a corner";
  line.SetPoints({{0, 0}, {0, 40}, {40, 40}, {40, 0}});
  // Ten segments and the nine corners between them.
  EXPECT_THAT(QuadsOf(line), SizeIs(10 + 9));
  line.SetPoints({{0, 0}, {40, 0}});
  line.SetCurve(LineCurve::Catenary, 5);
  line.SetSubdivision(SubdivisionMode::None, 10);
  // Five points make four segments and three corners. The 10 is the cable's slack here, and with
  // the mode None it cuts nothing.
  EXPECT_THAT(QuadsOf(line), SizeIs(4 + 3));
}

TEST_F(Lines, EndlessLinesAreNotDrawn) {
  const LogCapture log;
  auto& line = Add<UiLineRenderer>();
  line.SetPoints({{0, 0}, {40, 0}});
  line.SetSubdivision(SubdivisionMode::PerSegment, 1e5f);
  EXPECT_THAT(QuadsOf(line), SizeIs(0));
  EXPECT_EQ(log.Count(LogLevel::Error), 1);
}

TEST_F(Lines, ATexturedLineHasEndsAndAMiddle) {
  auto& line = Add<UiTexturedLine>();
  line.SetPoints({{0, 10}, {100, 10}});
  const Quad start{{0, 9}, {0, 11}, {24, 11}, {24, 9}}, end{{76, 9}, {76, 11}, {100, 11}, {100, 9}};
  auto quads = QuadsOf(line);
  // The two inserted points make three segments, with two fillers between them.
  ASSERT_THAT(quads, SizeIs(5));
  EXPECT_EQ(quads.front(), start);
  EXPECT_EQ(quads.back(), end);

  line.SetRelativeSize(true);
  line.SetPoints({{0, 0.2f}, {1, 0.2f}});
  EXPECT_EQ(QuadsOf(line), quads) << "the ends stay as long";

  line.SetPoints({{0, 0.2f}, {0.2f, 0.2f}});
  // The way is 20 units long, so each end gets 10 instead of 24.
  EXPECT_EQ(QuadsOf(line).front()[2], Vec2(10, 11)) << "but never longer than half the way";
}

TEST_F(Lines, TransparentPartsOfTheSpriteTakeNoHits) {
  auto texture = std::make_shared<Texture>(2, 1);
  texture->Set(1, 0, {1, 1, 1, 1});
  Sprite sprite(texture);
  auto& line = Add<UiLineRenderer>();
  line.SetSprite(&sprite);
  const auto hits = [](Vec2 point) { return HitsAt(point).size(); };
  // No points are set: hits go by the rectangle, not by the drawn line. The default threshold of 1
  // leaves the texture out of it.
  EXPECT_EQ(hits({10, 25}), 1u);
  line.SetAlphaHitThreshold(0.5f);
  // A tenth of the way across falls on the left pixel, the one that was not set; 90 falls on the
  // opaque one.
  EXPECT_EQ(hits({10, 25}), 0u);
  EXPECT_EQ(hits({90, 25}), 1u);

  const LogCapture log;
  texture->SetReadable(false);
  // A texture that cannot be read lets the hit through, and logs why.
  EXPECT_EQ(hits({10, 25}), 1u);
  EXPECT_EQ(log.Count(LogLevel::Error), 1);
}

}  // namespace
}  // namespace ui
