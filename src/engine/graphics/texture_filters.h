// Makes filtered copies of textures; the source stays as it is.
//
//   const auto old = TextureFilters::Sepia(photo);
//   const auto soft = TextureFilters::Convolve(photo, TextureFilters::GaussianKernel(5, true, 1), 2);
//
// A custom filter gets the pixels as colors, bottom row first, and fills as many:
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
  using Targets = std::span<Color>;  // transparent at first
  using PixelFilter = std::function<void(int width, int height, Colors source, Targets target)>;
  // A square of weights, as columns; the middle one is the pixel's own.
  using Kernel = std::vector<std::vector<float>>;

  // A texture that is not readable is returned unchanged, and this is logged.
  static TexturePtr Apply(const TexturePtr& source, const PixelFilter& filter);

  static TexturePtr Grayscale(const TexturePtr& source);
  static TexturePtr Threshold(const TexturePtr& source, float threshold);  // white where it is lighter, otherwise black
  static TexturePtr Sepia(const TexturePtr& source);
  // 1 leaves each unchanged; contrast and saturation can only be reduced.
  static TexturePtr ContrastSaturationBrightness(const TexturePtr& source, float contrast, float saturation,
                                                 float brightness);
  // Treats light as high; the outermost pixels are transparent.
  static TexturePtr NormalMap(const TexturePtr& source);
  // Replaces each pixel by the weighted sum of its neighbours, `iterations` times. Beyond the edges, the outermost
  // pixels are repeated.
  static TexturePtr Convolve(const TexturePtr& source, const Kernel& kernel, int iterations = 1);

  static std::size_t PixelIndex(int x, int y, int width, int height);  // of the nearest pixel

  static float KernelSum(const Kernel& kernel);
  // Scales the sum to 1, so that the picture keeps its brightness. A sum of 0, as for edges, is left alone.
  static void NormalizeKernel(Kernel& kernel);
  static Kernel BoxKernel(int size, bool isNormalized);
  static Kernel GaussianKernel(int size, bool isNormalized, float sigma);

  // Diagonals, outlines, edges, strong sharpening, a box blur, soft sharpening, horizontal edges, four blurs from 3 to
  // 9 pixels, and edges without grain.
  static const std::array<Kernel, 12>& PresetKernels();
};

}  // namespace engine
