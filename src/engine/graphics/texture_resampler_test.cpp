/*
 * Checks which source pixels end up where after scaling. Numbered makes pictures whose pixels hold
 * their own coordinates, and Places reads these back from a result, so a wrong row or column shows
 * directly. Blending is tested separately with black and white.
 */
#include "engine/graphics/texture_resampler.h"

#include <gmock/gmock.h>

#include "engine/base/errors.h"

namespace engine {
namespace {

using testing::ElementsAre;

// Pixels that encode their position: red is the column, green the row.
std::unique_ptr<Texture> Numbered(int width, int height) {
  // A channel holds 0 to 255, so coordinates are unique up to 256 columns and rows.
  auto texture = std::make_unique<Texture>(width, height);
  std::vector<Pixel> pixels;
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x)
      pixels.push_back({static_cast<std::uint8_t>(x), static_cast<std::uint8_t>(y), 0, 255});
  }
  texture->SetPixels(pixels);
  return texture;
}

std::vector<std::pair<int, int>> Places(const Texture& texture) {
  std::vector<std::pair<int, int>> places;
  for (const auto& pixel : texture.Pixels()) places.emplace_back(pixel.r, pixel.g);
  return places;
}

TEST(TextureResampler, PointSamplingTakesPixelsAsTheyAre) {
  const auto numbered = Numbered(4, 4);
  const Texture& source = *numbered;
  using P = std::pair<int, int>;
  // Column and row 1 of the target take 1 * 4 / 2 = 2 from the source.
  EXPECT_THAT(Places(*TextureResampler::ScalePoint(source, 2, 2)), ElementsAre(P(0, 0), P(2, 0), P(0, 2), P(2, 2)));

  const auto half = TextureResampler::ScaleTexture(Texture(5, 3), 0.5f);
  EXPECT_EQ(std::pair(half->Width(), half->Height()), std::pair(2, 1));
  // Has uneven slices on many machines, so a gap or overlap between threads would show. Each
  // source row fills 25 target rows, each column 2.
  const auto large = TextureResampler::ScalePoint(source, 8, 100);  // more rows than processors
  for (int y = 0; y < 100; ++y) {
    for (int x = 0; x < 8; ++x) ASSERT_EQ(large->Pixels()[y * 8 + x], source.Pixels()[y / 25 * 4 + x / 2]);
  }
}

TEST(TextureResampler, LargePicturesKeepTheirLastColumn) {
  // The last column is 8191 * 200 / 8192 = 199, exactly computed; a rounded factor could miss it.
  const auto large = TextureResampler::ScalePoint(*Numbered(200, 200), Texture::MaxASide, 400);
  EXPECT_EQ(Places(*large).back(), std::pair(199, 199));
}

TEST(TextureResampler, BilinearSamplingBlendsNeighbours) {
  Texture source(2, 2);
  const Pixel black{0, 0, 0, 255}, white{255, 255, 255, 255};
  // Both rows are equal, so only blending across columns can change a value.
  source.SetPixels(std::array{black, white, black, white});
  const auto smooth = TextureResampler::ScaleBilinear(source, 4, 4);
  EXPECT_EQ(smooth->Pixels()[0], black);
  // Column 2 lies at 2 * 0.25 = 0.5, which gives 127.5; the tolerance allows either rounding.
  EXPECT_NEAR(smooth->Pixels()[2].r, 128, 1);
  EXPECT_EQ(source.Width(), 2);

  const auto dot = TextureResampler::ScaleBilinear(Texture(1, 1, white), 3, 2);  // has no neighbours
  EXPECT_THAT(dot->Pixels(), testing::Each(white));
}

TEST(TextureResampler, RejectsInvalidSizes) {
  // The exception comes from the constructor of the result, before any row is computed.
  EXPECT_THROW(TextureResampler::ScalePoint(Texture(2, 2), 0, 2), OutOfRangeError);
}

}  // namespace
}  // namespace engine
