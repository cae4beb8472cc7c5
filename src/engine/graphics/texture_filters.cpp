/*
 * Computes filtered copies of textures in floating point colors. Apply is the common path: it
 * reads the source's colors, lets a filter fill a second array of the same length, and stores that
 * in a new texture, where channels are clamped and rounded for the first time. Filters for single
 * pixels reach it through ApplyToEach, while those that look at neighbours find them with
 * PixelIndex, which also handles the edges. The kernel functions build and scale the weights that
 * Convolve takes.
 */
#include "engine/graphics/texture_filters.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"

namespace engine {

namespace {

using TexturePtr = TextureFilters::TexturePtr;
using Colors = TextureFilters::Colors;
using Targets = TextureFilters::Targets;
using Kernel = TextureFilters::Kernel;

// The weights add up to 1, so white stays white; pure red becomes 0.299, or 76 of 255.
float Gray(const Color& c) { return 0.299f * c.r + 0.587f * c.g + 0.114f * c.b; }

// For filters that look at one pixel at a time.
template <class F>
TexturePtr ApplyToEach(const TexturePtr& source, F convert) {
  return TextureFilters::Apply(source, [&](int, int, Colors colors, Targets target) {
    std::ranges::transform(colors, target.begin(), convert);
  });
}

// Target must not overlap source, as later pixels still need the old values of earlier ones. Sums
// are not clamped, so negative weights can give channels below 0 or above 1. Alpha is weighted
// like the colors.
void ConvolveOnce(int width, int height, Colors source, Targets target, const Kernel& kernel) {
  const int size = static_cast<int>(kernel.size()), half = size / 2;
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      Color sum{0, 0, 0, 0};
      for (int j = 0; j < size; ++j) {
        for (int k = 0; k < size; ++k) {
          // With a size of 3, the offsets run from -1 to 1; with a size of 4, from -2 to 1. j = 0
          // is the lowest row of the kernel, as rows are counted from the bottom.
          const Color& c = source[TextureFilters::PixelIndex(x - half + k, y - half + j, width, height)];
          const float weight = kernel[k][j];
          sum = {sum.r + c.r * weight, sum.g + c.g * weight, sum.b + c.b * weight, sum.a + c.a * weight};
        }
      }
      target[TextureFilters::PixelIndex(x, y, width, height)] = sum;
    }
  }
}

}  // namespace

TexturePtr TextureFilters::Apply(const TexturePtr& source, const PixelFilter& filter) {
  const double start = Clock::SteadySeconds();
  std::vector<Color> colors;
  // Only reading the source is guarded; what a filter throws reaches the caller.
  try {
    colors = source->Colors();
  } catch (const InvalidOperationError& error) {
    Log::Error("no filter for the texture \"{}\": {}", source->Name(), error.what());
    // This is the source itself and not a copy, so changes to the result would show in the source
    // too.
    return source;
  }
  std::vector<Color> filtered(colors.size(), Color{0, 0, 0, 0});
  // Without a filter the result is fully transparent.
  if (filter) filter(source->Width(), source->Height(), colors, filtered);
  Log::Message("filtered the texture \"{}\" in {:.3f} s", source->Name(), Clock::SteadySeconds() - start);

  // The result has its own default settings; the source's name and sharp pixels are not carried
  // over.
  auto result = std::make_shared<Texture>(source->Width(), source->Height());
  result->SetColors(filtered);
  return result;
}

TexturePtr TextureFilters::Grayscale(const TexturePtr& source) {
  return ApplyToEach(source, [](const Color& c) {
    const float gray = Gray(c);
    return Color{gray, gray, gray, c.a};
  });
}

// A gray equal to the threshold becomes black. The result is opaque everywhere, whatever alpha the
// source has.
TexturePtr TextureFilters::Threshold(const TexturePtr& source, float threshold) {
  return ApplyToEach(source,
                     [=](const Color& c) { return Gray(c) > threshold ? Color{1, 1, 1, 1} : Color{0, 0, 0, 1}; });
}

TexturePtr TextureFilters::Sepia(const TexturePtr& source) {
  return ApplyToEach(source, [](const Color& c) {
    const float gray = Gray(c);
    // Leaves the range for dark and light pixels: black gives 0.191 for red, which is 49 of 255,
    // and negative green and blue, which become 0 when stored.
    return Color{gray + 0.191f, gray - 0.054f, gray - 0.221f, c.a};
  });
}

TexturePtr TextureFilters::ContrastSaturationBrightness(const TexturePtr& source, float contrast, float saturation,
                                                        float brightness) {
  return ApplyToEach(source, [=](const Color& c) {
    // The order matters: saturation and contrast work on the brightened color. The gray ends of
    // both blends take over c.a, so alpha stays as it is.
    const Color lit{c.r * brightness, c.g * brightness, c.b * brightness, c.a};
    // Not the weights of Gray: red without saturation gives 54 of 255 here, but 76 in Grayscale.
    const float intensity = 0.2125f * lit.r + 0.7154f * lit.g + 0.0721f * lit.b;
    const Color saturated = Lerp({intensity, intensity, intensity, c.a}, lit, saturation);
    return Lerp({0.5f, 0.5f, 0.5f, c.a}, saturated, contrast);
  });
}

TexturePtr TextureFilters::NormalMap(const TexturePtr& source) {
  return Apply(source, [](int width, int height, Colors colors, Targets target) {
    const auto grayAt = [&](int x, int y) { return Gray(colors[PixelIndex(x, y, width, height)]); };
    // Skips the outermost pixels, which keep the transparent start value from Apply. A picture
    // less than 3 pixels wide or high is therefore transparent throughout.
    for (int y = 1; y < height - 1; ++y) {
      for (int x = 1; x < width - 1; ++x) {
        // Differences from -1 to 1 are mapped to 0..1, so an even area gives 0.5. Light on the
        // left and dark on the right give (1 - 0 + 1) * 0.5 = 1.
        target[PixelIndex(x, y, width, height)] = {(grayAt(x - 1, y) - grayAt(x + 1, y) + 1) * 0.5f,
                                                   (grayAt(x, y - 1) - grayAt(x, y + 1) + 1) * 0.5f, 1, 1};
      }
    }
  });
}

TexturePtr TextureFilters::Convolve(const TexturePtr& source, const Kernel& kernel, int iterations) {
  return Apply(source, [&](int width, int height, Colors colors, Targets target) {
    // Each pass needs the complete result of the one before, so it is copied back here. Passes
    // hand on unrounded colors, which keeps rounding errors from adding up.
    std::vector<Color> previous(colors.begin(), colors.end());
    for (int i = 0; i < iterations; ++i) {
      ConvolveOnce(width, height, previous, target, kernel);
      std::ranges::copy(target, previous.begin());
    }
  });
}

// Both coordinates are clamped before they are combined; otherwise x = -1 would give the last
// pixel of the row below. With a width of 4, (-1, 1) gives 4 and (9, 1) gives 7. Width and height
// must be at least 1.
std::size_t TextureFilters::PixelIndex(int x, int y, int width, int height) {
  return static_cast<std::size_t>(Clamp(y, 0, height - 1)) * static_cast<std::size_t>(width) +
         static_cast<std::size_t>(Clamp(x, 0, width - 1));
}

float TextureFilters::KernelSum(const Kernel& kernel) {
  float sum = 0;
  for (const auto& row : kernel) {
    for (const float weight : row) sum += weight;
  }
  return sum;
}

void TextureFilters::NormalizeKernel(Kernel& kernel) {
  const float sum = KernelSum(kernel);
  // Dividing by a sum near 0 would blow up the weights, and a sum of 1 needs no scaling. Both
  // cases are logged, so BoxKernel(1, true) warns.
  if (std::abs(sum) < 1e-6f || std::abs(sum - 1) < 1e-6f) {
    Log::Warning("a kernel with the sum {} was left as it is", sum);
    return;
  }
  for (auto& row : kernel) {
    for (float& weight : row) weight /= sum;
  }
}

Kernel TextureFilters::BoxKernel(int size, bool isNormalized) {
  const auto count = static_cast<std::size_t>(size);
  Kernel kernel(count, std::vector<float>(count, 1));
  if (isNormalized) NormalizeKernel(kernel);
  return kernel;
}

Kernel TextureFilters::GaussianKernel(int size, bool isNormalized, float sigma) {
  // Sigma must not be 0, since it ends up in both divisors. The scale is that of a curve in one
  // dimension, so the raw weights do not add up to 1: size 3 with sigma 1 gives about 1.95.
  const float twice = 2 * sigma * sigma, scale = 1 / std::sqrt(twice * Pi);
  const int middle = size / 2;  // the pixel itself, also for Convolve
  const auto weight = [&](int i, int k) {
    const int squares = (i - middle) * (i - middle) + (k - middle) * (k - middle);
    return scale * std::exp(-static_cast<float>(squares) / twice);
  };
  // The quadrants mirror the first one. With an even size, that differs from computing each of them.
  const auto mirrored = [&](int i) { return i > middle ? size - 1 - i : i; };
  Kernel kernel;
  for (int i = 0; i < size; ++i) {
    auto& row = kernel.emplace_back();
    for (int k = 0; k < size; ++k) {
      row.push_back(i == middle || k == middle ? weight(i, k) : weight(mirrored(i), mirrored(k)));
    }
  }
  if (isNormalized) NormalizeKernel(kernel);
  return kernel;
}

const std::array<Kernel, 12>& TextureFilters::PresetKernels() {
  // Built at the first call and shared afterwards. Callers choose by index, so the order must
  // stay. The inner lists are columns from the bottom up: three times {-1, 0, 1} compares the row
  // above with the row below, which finds horizontal edges.
  static const std::array<Kernel, 12> kernels{{
      {{1, 0, -1}, {0, 0, 0}, {-1, 0, 1}},
      {{0, 1, 0}, {1, -4, 1}, {0, 1, 0}},
      {{-1, -1, -1}, {-1, 8, -1}, {-1, -1, -1}},
      {{-1, -1, -1}, {-1, 9, -1}, {-1, -1, -1}},
      BoxKernel(3, true),
      {{0, -1, 0}, {-1, 5, -1}, {0, -1, 0}},
      {{-1, 0, 1}, {-1, 0, 1}, {-1, 0, 1}},
      GaussianKernel(3, true, 0.85f),
      GaussianKernel(5, true, 1.1f),
      GaussianKernel(7, true, 1.5f),
      GaussianKernel(9, true, 2),
      {{0, 0, -1, 0, 0}, {0, -1, -2, -1, 0}, {-1, -2, 16, -2, -1}, {0, -1, -2, -1, 0}, {0, 0, -1, 0, 0}},
  }};
  return kernels;
}

}  // namespace engine
