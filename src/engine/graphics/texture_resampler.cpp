/*
 * Makes resized copies by computing each target row on its own from the source. Scale is the
 * common part: it checks the size, divides the rows among threads and stores the result, while
 * PointRow or BilinearRow fills a single row. The threads share the source, which they only read,
 * and one array of pixels, in which each writes separate rows, so no lock is needed.
 */
#include "engine/graphics/texture_resampler.h"

#include <future>
#include <thread>
#include <vector>

namespace engine {

namespace {

// A view that owns no pixels; the texture must outlive it and keep its size. Creating it throws if
// the texture is not readable, which happens before any thread starts.
struct Picture {
  explicit Picture(const Texture& texture)
      : pixels(texture.Pixels()), width(texture.Width()), height(texture.Height()) {}
  const Pixel* Row(int y) const {
    return pixels.data() + static_cast<std::size_t>(y) * static_cast<std::size_t>(width);
  }

  std::span<const Pixel> pixels;
  int width, height;
};

Color Mix(const Color& a, const Color& b, float t) {
  return {a.r + (b.r - a.r) * t, a.g + (b.g - a.g) * t, a.b + (b.b - a.b) * t, a.a + (b.a - a.a) * t};
}

// Two neighbouring pixels, and the position between them.
struct Between {
  // Place runs from 0 to count - 1. From 2 to 4 pixels a step is (2 - 1) / 4 = 0.25, so place 2
  // lies halfway between both pixels, and place 3 at 0.75.
  Between(int place, int count, int sourceCount) {
    const float exact = static_cast<float>(sourceCount - 1) / static_cast<float>(count) * static_cast<float>(place);
    first = static_cast<int>(exact);
    // Without the limit, a source with a single pixel would be read beyond its end.
    second = Min(first + 1, sourceCount - 1);
    part = exact - static_cast<float>(first);
  }
  int first, second;
  float part;
};

void PointRow(const Picture& source, int y, int height, std::span<Pixel> target) {
  const auto width = static_cast<int>(target.size());
  // Whole numbers round down: from 4 to 2 rows, row 1 takes 1 * 4 / 2 = 2. With sides up to 8192
  // the products fit into an int.
  const Pixel* const row = source.Row(y * source.height / height);
  for (int x = 0; x < width; ++x) target[x] = row[x * source.width / width];
}

void BilinearRow(const Picture& source, int y, int height, std::span<Pixel> target) {
  const auto width = static_cast<int>(target.size());
  const Between rows(y, height, source.height);
  const Pixel *const low = source.Row(rows.first), *const high = source.Row(rows.second);
  for (int x = 0; x < width; ++x) {
    const Between columns(x, width, source.width);
    const auto mixed = [&](const Pixel* row) {
      return Mix(row[columns.first].ToColor(), row[columns.second].ToColor(), columns.part);
    };
    target[x] = Pixel::From(Mix(mixed(low), mixed(high), rows.part));
  }
}

using MakeRow = void (*)(const Picture& source, int y, int height, std::span<Pixel> target);

std::shared_ptr<Texture> Scale(const Texture& texture, int width, int height, MakeRow makeRow) {
  // Must come before the sizes are cast below, where a negative one would turn into a huge number.
  auto result = std::make_shared<Texture>(width, height);  // which checks the size
  const Picture source(texture);
  const auto rowLength = static_cast<std::size_t>(width);
  std::vector<Pixel> pixels(rowLength * static_cast<std::size_t>(height));
  const auto makeRows = [&](int from, int to) {
    for (int y = from; y < to; ++y) {
      makeRow(source, y, height, std::span(pixels).subspan(static_cast<std::size_t>(y) * rowLength, rowLength));
    }
  };

  // hardware_concurrency may return 0, which becomes 1. More slices than rows would leave slices
  // with none.
  const int slices = Clamp(static_cast<int>(std::thread::hardware_concurrency()), 1, height);
  const int rows = height / slices;
  {
    std::vector<std::future<void>> others;  // waits for them when destroyed
    for (int i = 0; i < slices - 1; ++i) {
      // The async policy starts the work now, instead of when somebody waits for it.
      others.push_back(std::async(std::launch::async, makeRows, i * rows, (i + 1) * rows));
    }
    // This thread takes the last slice and the remainder: 100 rows in 8 slices are 12 for each of
    // the others and 16 here.
    makeRows((slices - 1) * rows, height);
  }
  result->SetPixels(pixels);
  return result;
}

}  // namespace

std::shared_ptr<Texture> TextureResampler::ScalePoint(const Texture& source, int width, int height) {
  return Scale(source, width, height, PointRow);
}

std::shared_ptr<Texture> TextureResampler::ScaleTexture(const Texture& source, float factor) {
  // Fractions are cut off, so 5 x 3 by 0.5 gives 2 x 1. A side that becomes 0 makes Scale throw
  // OutOfRangeError.
  const auto scaled = [factor](int side) { return static_cast<int>(static_cast<float>(side) * factor); };
  return ScalePoint(source, scaled(source.Width()), scaled(source.Height()));
}

std::shared_ptr<Texture> TextureResampler::ScaleBilinear(const Texture& source, int width, int height) {
  return Scale(source, width, height, BilinearRow);
}

}  // namespace engine
