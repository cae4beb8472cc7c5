// Small scenes on a screen in memory, where one unit is one pixel and (0, 0) lies in the middle.
#include <gmock/gmock.h>

#include "engine/assets/instantiate.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/darkness.h"
#include "engine/graphics/panel.h"
#include "engine/graphics/screen.h"
#include "engine/graphics/sprite_renderer.h"
#include "engine/graphics/text_layout.h"
#include "engine/objects/stage.h"
#include "engine/objects/transform.h"

namespace engine {
namespace {

using testing::HasSubstr;

const Color Red{1, 0, 0, 1}, Green{0, 1, 0, 1}, Blue{0, 0, 1, 1}, Black{0, 0, 0, 1}, White{1, 1, 1, 1};

// A size of 16 is half of the 32 pixels, which makes a unit a pixel. Black at a place means that
// nothing was drawn over the background.
class Drawing : public testing::Test {
 protected:
  Drawing() {
    camera.SetOrthographicSize(16);
    camera.SetBackground(Black);
  }

  // A square of 8 units around `place`.
  SpriteRenderer& Square(const Color& color, Vec3 place = {}, Transform* parent = nullptr) {
    auto& renderer = GameObject::Create("square", parent).Add<SpriteRenderer>();
    renderer.SetSprite(square);
    renderer.SetColor(color);
    renderer.GetTransform().SetPosition(place);
    return renderer;
  }

  // Shifts the middle of the screen to (0, 0), so x and y may run from -16 to 15.
  Color At(int x, int y) const { return screen.Picture()->Get(x + 16, y + 16); }
  Color TopAfter(const std::function<void()>& change) {
    change();
    stage.Step();
    return At(0, 0);
  }

  // Draws in pixels, as windows do.
  struct Drawn final : Renderer {
    // In world units, unlike the drawing itself; it only has to overlap the view, or the renderer
    // would be skipped.
    Rect Bounds() const override { return {-100, -100, 200, 200}; }
    void Draw(Painter& painter) override {
      painter.SetMap({});
      draw(painter);
    }
    std::function<void(Painter&)> draw;
  };
  // The step runs before this returns, so `draw` may refer to the caller's local variables.
  // Destroying the object keeps it out of the next picture, which tests that draw repeatedly rely
  // on.
  void DrawOnce(std::function<void(Painter&)> draw) {
    auto& drawn = GameObject::Create("drawn").Add<Drawn>();
    drawn.draw = std::move(draw);
    stage.Step();
    drawn.GetObject().Destroy();
  }

  // Members are built in this order: the stage and the screen exist before the camera is created.
  Stage stage;
  Screen screen{Screen::Kind::Memory, {32, 32}};
  Camera& camera = GameObject::Create("camera").Add<Camera>();
  Sprite square{std::make_shared<Texture>(8, 8, Pixel{255, 255, 255, 255}), {.pixelsPerUnit = 1}};
};

TEST_F(Drawing, SortsByLayerThenOrderThenDepthThenAge) {
  SortingLayer::Define({"Ground", "Default", "Front"});
  auto& red = Square(Red);
  auto& green = Square(Green);
  EXPECT_EQ(TopAfter([] {}), Green) << "the younger";
  // Each change from here on lets a stronger criterion overrule the weaker ones: depth beats age,
  // order beats depth, and the layer beats order in both directions.
  EXPECT_EQ(TopAfter([&] { red.GetTransform().SetPosition({0, 0, -0.002f}); }), Red) << "the nearer";
  EXPECT_EQ(TopAfter([&] { green.SetSortingOrder(1); }), Green);
  EXPECT_EQ(TopAfter([&] { red.SetSortingLayer("Front"); }), Red);
  EXPECT_EQ(TopAfter([&] { red.SetSortingLayer("Ground"); }), Green);
  EXPECT_EQ(TopAfter([&] { green.SetEnabled(false); }), Red);
}

TEST_F(Drawing, SortsAGroupAsOneRenderer) {
  auto& group = GameObject::Create("group").Add<SortingGroup>();
  auto& inner = GameObject::Create("inner", &group.GetTransform()).Add<SortingGroup>();
  auto& red = Square(Red, {}, &inner.GetTransform());
  auto& green = Square(Green, {}, &group.GetTransform());
  auto& blue = Square(Blue);
  // Red's 100 counts only within the inner group. Outside, the outer group's 0 competes with
  // blue's 1.
  red.SetSortingOrder(100);
  blue.SetSortingOrder(1);
  EXPECT_EQ(TopAfter([] {}), Blue) << "high orders do not leave their group";
  // The group now beats blue, 2 to 1. Inside it, green and the inner group both have order 0, so
  // the younger green wins.
  EXPECT_EQ(TopAfter([&] { group.SetSortingOrder(2); }), Green);
  EXPECT_EQ(TopAfter([&] { inner.SetSortingOrder(1); }), Red);
  // Without the outer group, green's 3 competes directly with blue and the inner group, which have
  // 1 each.
  EXPECT_EQ(TopAfter([&] { group.SetEnabled(false), green.SetSortingOrder(3); }), Green);
}

TEST_F(Drawing, DrawsTheLayersOfEachCameraInOrderOfDepth) {
  auto& overlay = GameObject::Create("overlay").Add<Camera>();
  overlay.SetOrthographicSize(16);
  overlay.SetDepth(1);
  // A background here would wipe out what the first camera has drawn.
  overlay.SetBackground(std::nullopt);
  overlay.SetCullingMask({1 << 5});
  camera.SetCullingMask({1 << 0});
  Square(Green).GetObject().SetLayer(5);
  // Red covers x from -2 to 6 and green from -4 to 4. At 0 green wins despite red's order of 9,
  // because orders count only within one camera; at 5 there is only red.
  Square(Red, {2, 0, 0}).SetSortingOrder(9);
  stage.Step();
  EXPECT_EQ(At(0, 0), Green);
  EXPECT_EQ(At(5, 0), Red);
  EXPECT_EQ(At(15, 0), Black);
}

TEST_F(Drawing, MovesFlipsAndRotatesAroundThePivot) {
  auto texture = std::make_shared<Texture>(8, 8, Pixel{255, 0, 0, 255});
  for (int i = 0; i < 32; ++i) texture->Set(i % 4, i / 4, Green);  // the left half
  Sprite sprite(texture, {.pivot = {0, 0}, .pixelsPerUnit = 1});
  auto& renderer = Square(White);
  renderer.SetSprite(sprite);
  // With the pivot in the corner the sprite spans 0 to 8. Flipping mirrors it around the pivot to
  // -8 to 0, and a quarter turn takes (x, y) to (-y, x), so the flipped green at (-2, 4) ends at
  // (-4, -2).
  const struct {
    bool flip;
    float turn;
    Vec2Int green, red;
  } cases[] = {{false, 0, {1, 4}, {6, 4}},
               {true, 0, {-2, 4}, {-7, 4}},
               {false, 90, {-4, 1}, {-4, 6}},
               {true, 90, {-4, -2}, {-4, -7}}};
  for (const auto& c : cases) {
    renderer.SetFlip(c.flip, false);
    renderer.GetTransform().SetRotation(c.turn);
    stage.Step();
    EXPECT_EQ(At(c.green.x, c.green.y), Green) << c.flip << " " << c.turn;
    EXPECT_EQ(At(c.red.x, c.red.y), Red) << c.flip << " " << c.turn;
  }
}

TEST_F(Drawing, LeavesNoGapBetweenNeighboursAtAnyZoom) {
  // Nine squares in a grid from -12 to 12, whose inner edges lie at -4 and 4.
  for (int i = 0; i < 9; ++i) Square(White, Vec2(Vec2Int{i % 3 - 1, i / 3 - 1} * 8));
  // These sizes put the edges between whole pixels. Even at 23.1 the grid is 24 * 16 / 23.1 = 16.6
  // pixels wide, so the diagonal from -7 to 6 stays inside it.
  for (const float size : {15.3f, 17.7f, 23.1f}) {
    camera.SetOrthographicSize(size);
    camera.GetTransform().SetPosition({0.37f, -0.21f, 0});
    stage.Step();
    for (int i = -7; i < 7; ++i) EXPECT_EQ(At(i, i), White) << size << " at " << i;
  }
}

TEST_F(Drawing, EnlargedPicturesMoveAsOne) {
  auto texture = std::make_shared<Texture>(256, 4);
  for (int i = 0; i < 4 * 256; ++i) texture->Set(i % 256, i / 256, i % 16 < 8 ? White : Black);
  Sprite stripes(texture, {.pivot = {0, 0}, .pixelsPerUnit = 1});
  const auto row = [&](int shift) {
    // Enlarges 256 texels to 704 pixels, 2.75 each, so the stripes do not end on whole pixels.
    DrawOnce([&](Painter& painter) { painter.Draw(stripes, {static_cast<float>(-shift), 0, 704, 32}); });
    std::vector<float> shades;
    for (int x = 0; x < 32; ++x) shades.push_back(screen.Picture()->Get(x, 16).r);
    return shades;
  };
  const auto first = row(300);
  for (int shift = 301; shift < 332; ++shift) {
    const auto moved = row(shift);
    // Pixel x now shows what was at x + shift - 300 in the first row. The limit keeps that index
    // below 32: for a shift of 331 only x = 0 is left to compare.
    for (int x = 0; x < 332 - shift; ++x) EXPECT_NEAR(moved[x], first[x + shift - 300], 0.02f) << shift << " at " << x;
  }
}

TEST_F(Drawing, LargeTrianglesShowTheirPartOfALargeTexture) {
  Texture texture(4, 2048, Pixel{0, 0, 255, 255});
  for (int y = 0; y < 64; ++y) {
    for (int x = 0; x < 4; ++x) texture.Set(x, y, Red);
  }
  // The first 64 of 2048 rows are red, so v from 0 to 1/32 stays within the red part; v = 1 is
  // blue.
  const float end = 64 / 2048.f;
  const Pixel half{255, 255, 255, 128};
  // A diamond around (16, 10) that reaches far beyond the screen. Its two triangles share the
  // vertical edge at x = 16, right through the picture.
  const Vertex corners[] = {
      {{16, -900}, {0, 0}, half}, {{916, 10}, {1, 0}, half}, {{16, 920}, {1, end}, half}, {{-884, 10}, {0, end}, half}};
  constexpr int Triangles[] = {0, 1, 2, 0, 2, 3};
  // A strip over the lowest four rows of pixels, which are -16 to -13 for At.
  const Vertex over[] = {{{0, 0}, {0, 1}}, {{32, 0}, {0, 1}}, {{32, 4}, {1, 1}}, {{0, 4}, {1, 1}}};
  DrawOnce([&](Painter& painter) {
    painter.DrawMesh(corners, Triangles, &texture);
    painter.DrawMesh(over, Triangles, &texture);
  });
  for (int x = -16; x < 16; ++x) {
    EXPECT_EQ(At(x, -14), Blue) << "drawn later";
    // Half transparent red over black gives 0.5. A gap along the shared edge would give 0, and
    // pixels painted twice about 0.75.
    for (int y = -11; y < 16; ++y) EXPECT_NEAR(At(x, y).r, 0.5f, 0.01f) << "a gap or an overlap at " << x << " " << y;
  }
}

TEST_F(Drawing, RepeatsATiledSpriteAndCropsTheLastTile) {
  auto texture = std::make_shared<Texture>(4, 4, Pixel{255, 0, 0, 255});
  for (int y = 0; y < 4; ++y) texture->Set(0, y, Green);
  Sprite sprite(texture, {.pivot = {0, 0}, .pixelsPerUnit = 1});
  auto& renderer = Square(White);
  renderer.SetSprite(sprite);
  renderer.SetMode(SpriteMode::Tiled);
  renderer.SetSize({10, 4});
  stage.Step();
  const auto row = [&] {
    std::string letters;
    for (int x = 0; x < 12; ++x) letters += At(x, 2) == Green ? 'g' : At(x, 2) == Red ? 'r' : '.';
    return letters;
  };
  // A width of 10 holds two whole tiles of 4 and the first 2 pixels of a third.
  EXPECT_EQ(row(), "grrrgrrrgr..");

  // With borders the green column is the left border and appears just once; the red middle fills 8
  // pixels and the right border 1.
  Sprite stretching(texture, {.pivot = {0, 0}, .pixelsPerUnit = 1, .borders = {.left = 1, .right = 1}});
  renderer.SetSprite(stretching);
  stage.Step();
  EXPECT_EQ(row(), "grrrrrrrrr..");
}

TEST_F(Drawing, MasksShowOrHideSpritesBelowThem) {
  auto& renderer = Square(Red);
  auto& mask = GameObject::Create("mask").Add<SpriteMask>();
  mask.SetSprite(square);
  // The mask covers x from 0 to 8 and the red square -4 to 4, so of the two places looked at only
  // x = 2 lies inside.
  mask.GetTransform().SetPosition({4, 0, 0});
  const auto look = [&](MaskInteraction interaction) {
    renderer.SetMaskInteraction(interaction);
    stage.Step();
    return std::pair(At(-2, 0), At(2, 0));
  };
  EXPECT_EQ(look(MaskInteraction::None), std::pair(Red, Red));
  EXPECT_EQ(look(MaskInteraction::VisibleInside), std::pair(Black, Red));
  EXPECT_EQ(look(MaskInteraction::VisibleOutside), std::pair(Red, Black));
  mask.GetTransform().SetPosition({-4, 0, 0});
  EXPECT_EQ(look(MaskInteraction::VisibleOutside), std::pair(Black, Red)) << "follows the mask";
  mask.SetEnabled(false);
  // With no mask enabled there is no inside, so nothing of the sprite is visible.
  EXPECT_EQ(look(MaskInteraction::VisibleInside), std::pair(Black, Black));
}

TEST_F(Drawing, UpdatesChangedTexturesAndReleasesDestroyedOnes) {
  auto& renderer = Square(White);
  // Draws the white pixels first, so that the change below has to reach a texture already in use.
  stage.Step();
  square.GetTexture().SetPixels(std::vector(64, Pixel{0, 0, 255, 255}));
  stage.Step();
  EXPECT_EQ(At(0, 0), Blue);
  {
    // The renderer does not keep the texture alive: once this sprite is gone, it draws nothing.
    Sprite brief(std::make_shared<Texture>(8, 8, Pixel{255, 0, 0, 255}), {.pixelsPerUnit = 1});
    renderer.SetSprite(brief);
    stage.Step();
    EXPECT_EQ(At(0, 0), Red);
  }
  stage.Step();
  EXPECT_EQ(At(0, 0), Black);
}

TEST_F(Drawing, LightsCutHolesIntoTheDarkness) {
  // Scaled to 32 units, the square fills the screen with white for the darkness to cover.
  Square(White).GetTransform().SetLocalScale({4, 4});
  auto& dark = GameObject::Create("dark").Add<Darkness>();
  dark.SetColor(Blue);
  const Vec4 lights[] = {{-8, 0, 0, 6}, {8, 0, 0, 6}};
  dark.Values().SetVectors(Darkness::Lights, lights);
  // Only the first light counts. It reaches 6 units from x = -8, so x = 8 stays fully dark.
  dark.Values().SetFloat(Darkness::LightCount, 1);
  stage.Step();
  EXPECT_EQ(At(-8, 0), White);
  EXPECT_EQ(At(8, 0), Blue) << "beyond the count";
}

TEST_F(Drawing, CopiesLookLikeTheirOriginal) {
  SortingLayer::Define({"Default", "Front"});
  auto& original = Square(Red, {-8, 0, 0});
  original.SetSortingLayer("Front");
  original.SetSortingOrder(3);
  auto& copy = Instantiate(original);
  EXPECT_EQ(copy.GetSortingLayer().Name(), "Front");
  EXPECT_EQ(copy.SortingOrder(), 3);
  // The copy now covers 4 to 12 and the original -12 to -4, so the red at 8 can only be the
  // copy's.
  copy.GetTransform().SetPosition({8, 0, 0});
  stage.Step();
  EXPECT_EQ(At(8, 0), Red);
}

TEST_F(Drawing, ContinuesWhenARendererThrows) {
  // Order 1 puts the square after the renderer that throws. If the clip of one pixel were still in
  // force, the middle would stay black.
  Square(Red).SetSortingOrder(1);
  LogCapture log;
  DrawOnce([](Painter& painter) {
    painter.PushClip({0, 0, 1, 1});
    throw InvalidOperationError("no ink");
  });
  EXPECT_THAT(log.Texts(), testing::ElementsAre(HasSubstr("no ink")));
  EXPECT_EQ(At(0, 0), Red);
}

TEST_F(Drawing, SkipsInvisibleFrames) {
  stage.Step();
  Square(Red);
  // The square exists but this step draws no picture, so the one from the first step remains.
  stage.Step(0.1f, false);
  EXPECT_EQ(At(0, 0), Black);
}

TEST_F(Drawing, ClipsToTheInnermostArea) {
  DrawOnce([](Painter& painter) {
    painter.PushClip({4, 4, 12, 12});
    // Clips intersect: 4 to 16 in both directions with 8 to 28 by 0 to 10 leaves 8 to 16 by 4 to
    // 10. Popping returns to the first area, so green appears at x = 4 and 5 only.
    painter.PushClip({8, 0, 20, 10});
    painter.Fill({0, 0, 32, 32}, Red);
    painter.PopClip();
    painter.Fill({0, 0, 6, 32}, Green);
    painter.PopClip();
    painter.Fill({30, 30, 2, 2}, Blue);
  });
  const auto picture = screen.Picture();
  EXPECT_EQ(picture->Get(9, 5), Red);
  EXPECT_EQ(picture->Get(9, 11), Black);
  EXPECT_EQ(picture->Get(17, 5), Black);
  EXPECT_EQ(picture->Get(5, 12), Green);
  EXPECT_EQ(picture->Get(5, 2), Black);
  EXPECT_EQ(picture->Get(31, 31), Blue);
}

TEST_F(Drawing, KeepsTheCornersOfAPanelAtEverySize) {
  const auto opaque = [&](const Rect& area) {
    DrawOnce([&](Painter& painter) { DrawPanel(painter, area, {.color = White, .radius = 6}); });
    const auto picture = screen.Picture();
    // The last pixels inside the panel: for {2, 2, 28, 20} these are 29 and 21.
    const int right = ToInteger(area.High().x) - 1, top = ToInteger(area.High().y) - 1;
    EXPECT_LT(picture->Get(2, 2).r, 0.2f) << "the corner is round";
    EXPECT_EQ(picture->Get(right, top), picture->Get(2, 2));
    EXPECT_EQ(picture->Get(right + 1, top / 2), Black);
    EXPECT_EQ(picture->Get((2 + right) / 2, (2 + top) / 2), White);
    return picture->Get((2 + right) / 2, 2);
  };
  EXPECT_EQ(opaque({2, 2, 28, 20}), White);
  // Two corners of radius 6 need 12 units but the panel has 9, so they must give way without
  // losing the lower edge.
  EXPECT_GT(opaque({2, 2, 9, 9}).r, 0.9f) << "smaller than two corners";
}

TEST_F(Drawing, AlignsTextToWholePixelsAndTintsIt) {
  const TextLayout text("II", {.size = 20, .wraps = false});
  const auto draw = [&](Vec2 place) {
    DrawOnce([&](Painter& painter) { painter.Draw(text, place, Green); });
    return screen.Picture();
  };
  const auto whole = draw({4, 2});
  EXPECT_THAT(whole->Colors(), testing::Contains(Green)) << "the stems are sharp";
  EXPECT_THAT(whole->Colors(), testing::Each(testing::Field(&Color::r, 0)));
  // Rounds to the same place, (4, 2), so the pictures must match exactly.
  EXPECT_EQ(draw({4.3f, 1.8f})->Colors(), whole->Colors());
}

TEST(Screen, HasASizeWithoutBeingOpen) {
  const Vec2Int before = Screen::Size();
  Screen::SetSize({300, 200});
  EXPECT_EQ(Screen::Aspect(), 1.5f);
  // Window coordinates count from the top, so y becomes 200 - 20 = 180.
  EXPECT_EQ(Screen::FromWindow({10, 20}), Vec2(10, 180));
  EXPECT_THROW(Screen::SetSize({0, 10}), OutOfRangeError);
  Screen::SetSize(before);
}

}  // namespace
}  // namespace engine
