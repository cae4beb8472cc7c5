/*
 * Checks the filters on pictures of a few pixels, whose results can be worked out by hand. Picture
 * builds a source from pixels, bottom row first, and PixelsOf copies a result for comparison. The
 * later tests cover the kernels themselves and the two cases that are logged instead of failing.
 */
#include "engine/graphics/texture_filters.h"

#include <gmock/gmock.h>

#include "engine/base/log.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using TexturePtr = TextureFilters::TexturePtr;

// Black is opaque and Nothing is transparent, so comparing whole pixels also checks alpha.
constexpr Pixel Black{0, 0, 0, 255}, White{255, 255, 255, 255}, Nothing{0, 0, 0, 0};

// The number of pixels must be width * height, or SetPixels throws.
TexturePtr Picture(int width, int height, const std::vector<Pixel>& pixels) {
  auto texture = std::make_shared<Texture>(width, height);
  texture->SetPixels(pixels);
  return texture;
}
std::vector<Pixel> PixelsOf(const TexturePtr& texture) { return {texture->Pixels().begin(), texture->Pixels().end()}; }

TEST(TextureFilters, ChangeColorsPixelByPixel) {
  // Half transparent, to show which filters keep alpha and which replace it.
  const Pixel red{255, 0, 0, 128};
  const auto source = Picture(3, 1, {Black, red, White});
  struct Case {
    const char* filter;
    TexturePtr result;
    std::vector<Pixel> expected;
  };
  // Expected values are channels times 255, rounded. Sepia of red: the gray 0.299 gives 0.490,
  // 0.245 and 0.078, so 125, 62 and 20. Without contrast, 0.5 * 255 = 127.5 rounds to 128. The
  // third case has the gray of red as its threshold, which is not exceeded.
  const Case cases[] = {
      {"gray", TextureFilters::Grayscale(source), {Black, {76, 76, 76, 128}, White}},
      {"threshold", TextureFilters::Threshold(source, 0.2f), {Black, White, White}},
      {"as light as the threshold is dark", TextureFilters::Threshold(source, 0.299f), {Black, Black, White}},
      {"sepia", TextureFilters::Sepia(source), {{49, 0, 0, 255}, {125, 62, 20, 128}, {255, 241, 199, 255}}},
      {"no change", TextureFilters::ContrastSaturationBrightness(source, 1, 1, 1), {Black, red, White}},
      {"no color", TextureFilters::ContrastSaturationBrightness(source, 1, 0, 1), {Black, {54, 54, 54, 128}, White}},
      {"no contrast",
       TextureFilters::ContrastSaturationBrightness(source, 0, 1, 1),
       {{128, 128, 128, 255}, {128, 128, 128, 128}, {128, 128, 128, 255}}},
  };
  for (const Case& c : cases) EXPECT_EQ(PixelsOf(c.result), c.expected) << c.filter;
  EXPECT_EQ(source->Pixels()[1], red);
}

TEST(TextureFilters, NormalMapLeansAwayFromLight) {
  // Light on the left and below.
  const auto source = Picture(3, 3, {White, White, Black, White, Black, Black, Black, Black, Black});
  const auto map = TextureFilters::NormalMap(source);
  // Pixel 4 is the center. Left minus right and below minus above are both 1, which gives the full
  // value in red and green; blue and alpha are fixed at 1.
  EXPECT_EQ(map->Pixels()[4], White);
  EXPECT_EQ(map->Pixels()[0], Nothing);
}

TEST(TextureFilters, ConvolutionBlendsNeighboursAndExtendsTheEdge) {
  const auto source = Picture(4, 1, {White, Black, Black, Black});
  // The source is gray, so red stands for all three colors.
  const auto reds = [](const TexturePtr& texture) {
    std::vector<int> reds;
    for (const Pixel& pixel : texture->Pixels()) reds.push_back(pixel.r);
    return reds;
  };
  const auto box = TextureFilters::BoxKernel(3, true);
  // The first pixel counts twice, for itself and for the place beyond the edge: (255 + 255 + 0) /
  // 3 = 170. The second gets 255 / 3 = 85.
  EXPECT_THAT(reds(TextureFilters::Convolve(source, box)), ElementsAre(170, 85, 0, 0));
  // The second pass starts from 170, 85, 0, 0: (170 + 170 + 85) / 3 = 141.7, (170 + 85 + 0) / 3 =
  // 85 and 85 / 3 = 28.3.
  EXPECT_THAT(reds(TextureFilters::Convolve(source, box, 2)), ElementsAre(142, 85, 28, 0));
  // Kernels have their columns first: this one takes the left neighbour.
  EXPECT_THAT(reds(TextureFilters::Convolve(source, {{0, 1, 0}, {0, 0, 0}, {0, 0, 0}})), ElementsAre(255, 255, 0, 0));
}

TEST(TextureFilters, KernelsHaveTheirLargestWeightInTheMiddle) {
  const auto kernel = TextureFilters::GaussianKernel(3, false, 1);
  // 1 / sqrt(2 * pi) is 0.39894. A direct neighbour has exp(-1/2) of that, a diagonal one exp(-1).
  EXPECT_NEAR(kernel[1][1], 0.39894f, 1e-5f);
  EXPECT_NEAR(kernel[0][1], 0.24197f, 1e-5f);
  EXPECT_NEAR(kernel[2][2], 0.14676f, 1e-5f);
  const auto even = TextureFilters::GaussianKernel(4, false, 1);
  // Holds only because of the mirroring: computed directly, index 3 would be one step from the
  // middle and index 0 two.
  EXPECT_EQ(even[3][3], even[0][0]);
  EXPECT_EQ(even[1][3], even[1][0]);
  for (const auto& preset : TextureFilters::PresetKernels()) {
    // The tolerance is needed because dividing the weights leaves small rounding errors in their
    // sum.
    const float sum = TextureFilters::KernelSum(preset);
    EXPECT_TRUE(std::abs(sum) < 1e-5f || std::abs(sum - 1) < 1e-5f) << "keeps the brightness, or shows edges: " << sum;
  }
}

TEST(TextureFilters, AKernelWithTheSumZeroStaysUnchanged) {
  const LogCapture log;
  // A copy, as the presets are shared and constant.
  auto edges = TextureFilters::PresetKernels()[2];
  TextureFilters::NormalizeKernel(edges);
  EXPECT_EQ(edges, TextureFilters::PresetKernels()[2]);
  EXPECT_EQ(log.Count(LogLevel::Warning), 1);
}

TEST(TextureFilters, UnreadableTexturesAreReturnedUnchanged) {
  const LogCapture log;
  const auto source = Picture(1, 1, {White});
  source->SetReadable(false);
  // Compares pointers: the same texture has to come back, not an equal one.
  EXPECT_EQ(TextureFilters::Sepia(source), source);
  EXPECT_EQ(log.Count(LogLevel::Error), 1);
}

}  // namespace
}  // namespace engine
