// Makes filtered copies of textures; the source stays as it is.
//
//   const auto old = TextureFilters::Sepia(photo);
//   const auto soft = TextureFilters::Convolve(photo, TextureFilters::GaussianKernel(5, true, 1), 2);
//
// A filter of one's own gets the pixels as colors, the bottom row first, and fills as many:
//
//   TextureFilters::Apply(photo, [](int width, int height, Colors source, Targets target) { ... });
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "engine/graphics/texture.h"

namespace engine {

struct TextureFilters {
  using TexturePtr = std::shared_ptr<Texture>;
  using Colors = std::span<const Color>;
  using Targets = std::span<Color>;  // clear at first
  using PixelFilter = std::function<void(int width, int height, Colors source, Targets target)>;
  // Square: rows of weights, of which the middle one is the pixel's own.
  using Kernel = std::vector<std::vector<float>>;

  // A texture that cannot be read comes back itself, and the log says so.
  static TexturePtr Apply(const TexturePtr& source, const PixelFilter& filter);

  static TexturePtr Grayscale(const TexturePtr& source);
  static TexturePtr Threshold(const TexturePtr& source, float threshold);  // white where it is lighter, else black
  static TexturePtr Sepia(const TexturePtr& source);
  // 1 leaves each as it is; contrast and saturation only go down from there.
  static TexturePtr ContrastSaturationBrightness(const TexturePtr& source, float contrast, float saturation,
                                                 float brightness);
  // Takes what is light for high; the outermost pixels are clear.
  static TexturePtr NormalMap(const TexturePtr& source);
  // Each pixel becomes the weighted sum of its neighbours, as often as `iterations` says. The picture goes on beyond
  // its edges with its last pixels.
  static TexturePtr Convolve(const TexturePtr& source, const Kernel& kernel, int iterations = 1);

  static std::size_t PixelIndex(int x, int y, int width, int height);  // of the nearest pixel

  static float KernelSum(const Kernel& kernel);
  // Brings the sum to 1, so that the picture keeps its brightness. A sum of 0 stays: edges have it.
  static void NormalizeKernel(Kernel& kernel);
  static Kernel BoxKernel(int size, bool isNormalized);
  static Kernel GaussianKernel(int size, bool isNormalized, float sigma);

  // Diagonals, outlines, edges, strong sharpening, a box, soft sharpening, uprights, four blurs from 3 to 9 pixels, and
  // edges without grain.
  static const std::array<Kernel, 12>& PresetKernels();
};

}  // namespace engine
