/*
 * Paints shapes onto a grid finer than the picture and then averages it down to pixels. A shape is
 * a function that gives the distance of a point to its outline, negative inside. Apart from Veil,
 * which changes the samples directly, drawing goes through ForSamples: it finds the samples near a
 * shape, applies the limits set by Inside and lets the caller change each sample, mostly by Lay.
 * Samples hold colors already multiplied by their alpha, and new code must keep to this, since
 * Finish divides by alpha at the end.
 */
#include "brush.h"

#include <cmath>

#include "engine/base/maths.h"

namespace pictures {

using namespace engine;

// The size of _samples depends on _fine, so the class must declare _fine first: members are
// initialized in the order of their declaration, not of this list.
Brush::Brush(int width, int height, std::uint32_t seed, int variant, int density)
    : _width(width),
      _height(height),
      _fine(Samples * density),
      _size(static_cast<float>(width), static_cast<float>(height)),
      _seed(seed),
      _variant(variant),
      _samples(static_cast<std::size_t>(width) * height * _fine * _fine) {}

// An edge is smoothed over one sample.
float Brush::Covered(float distance) const { return Clamp01(0.5f - distance * static_cast<float>(_fine)); }

void Brush::Solid(const Shape& shape, const Color& color, const Look& look) {
  const Vec2 toLight = Vec2{-0.6f, 0.8f};
  // Drawn even for a look without grain, so that a change of grain does not shift the random
  // numbers of what is drawn later.
  const auto seed = Seed();
  ForSamples(shape, 1, [&](Sample& sample, Vec2 p, float distance) {
    Color lit = color;
    if (look.round > 0) {
      constexpr float Step = 0.7f;
      // The distance grows fastest straight away from the outline, so the differences to both
      // sides give the direction in which the surface faces. Only the direction counts, hence no
      // division by the step.
      const Vec2 outwards = Vec2{DistanceTo(shape, {p.x + Step, p.y}) - DistanceTo(shape, {p.x - Step, p.y}),
                                 DistanceTo(shape, {p.x, p.y + Step}) - DistanceTo(shape, {p.x, p.y - Step})}
                                .Normalized();
      // 1 at the outline and 0 from a depth of `round` on, where the surface is flat. With round
      // 10, a point 5 deep gets 0.5, squared 0.25, so a quarter of the light or shade.
      const float bend = Clamp01(1 + distance / look.round);
      const float towards = Dot(outwards, toLight) * bend * bend;
      lit = towards > 0 ? Mix(lit, look.shine, towards * look.light) : Mix(lit, Ink, -towards * look.shade);
    }
    if (look.grain > 0) {
      const float uneven = (Clouds(p, 14, seed) - 0.5f) * 2 * look.grain;
      lit = uneven > 0 ? Mix(lit, look.shine, uneven) : Mix(lit, Ink, -uneven * 1.4f);
    }
    if (look.rim > 0) lit = Mix(lit, Ink, 0.5f * Clamp01(1 + distance / look.rim));
    // The mixing above may change alpha, so that of the given color is put back.
    Lay(sample, lit.WithAlpha(color.a), Covered(distance));
  });
}

void Brush::Fill(const Shape& shape, const Color& color) {
  ForSamples(shape, 1, [&](Sample& sample, Vec2, float distance) { Lay(sample, color, Covered(distance)); });
}
void Brush::Fill(const Shape& shape, const Paint& paint) {
  ForSamples(shape, 1, [&](Sample& sample, Vec2 p, float distance) { Lay(sample, paint(p), Covered(distance)); });
}

void Brush::Soft(const Shape& shape, float blur, const Color& color) {
  ForSamples(shape, blur, [&](Sample& sample, Vec2, float distance) {
    // 0.5 on the outline, so the fade lies half outside the shape. That is why `blur` is also the
    // reach: a smaller one would cut the fade off.
    const float t = InverseLerp(blur, -blur, distance);
    Lay(sample, color, t * t * (3 - 2 * t));
  });
}

void Brush::Glow(Vec2 centre, float radius, const Color& color) {
  // Needs no reach beyond the circle, as the light has already faded to nothing at its edge.
  ForSamples(Circle(centre, radius), 0, [&](Sample& sample, Vec2, float distance) {
    const float t = Clamp01(-distance / radius);
    Lay(sample, color, t * t * (3 - 2 * t));
  });
}

void Brush::Erase(const Shape& shape) {
  ForSamples(shape, 1, [&](Sample& sample, Vec2, float distance) {
    const float left = 1 - Covered(distance);
    // Alpha shrinks together with the color, so what remains keeps its hue.
    sample = {sample.r * left, sample.g * left, sample.b * left, sample.a * left};
  });
}

void Brush::Veil(const Color& color) {
  for (Sample& s : _samples) {
    // Tints only what is already painted: the color is weighted by the sample's alpha, which stays
    // as it is, so empty samples stay empty. The limits of Inside do not apply here.
    const float left = 1 - color.a, laid = color.a * s.a;
    s = {s.r * left + color.r * laid, s.g * left + color.g * laid, s.b * left + color.b * laid, s.a};
  }
}

void Brush::Crack(Vec2 from, float degrees, float length, float width) {
  constexpr float Step = 6;
  std::vector<Vec2> points{from};
  for (float done = 0; done < length; done += Step) {
    // Turns add up, so the crack wanders away from its first direction. A length of 30 makes 5
    // steps; a remainder gets a full step.
    degrees += Chance(-38, 38);
    points.push_back(points.back() + Vec2{Step, 0}.Rotated(degrees));
  }
  std::vector<Vec2> below;
  for (const Vec2 p : points) below.push_back(p + Vec2{0.8f, -1.2f});
  // The pale copy goes first, a little lower and to the right, so that it shows beside the dark
  // line as a lit edge.
  Fill(Stroke(below, width), Mist.WithAlpha(0.16f));
  Fill(Stroke(points, width), Ink.WithAlpha(0.5f));
}

void Brush::Inside(const Shape& shape, const std::function<void()>& draw) {
  // Calls may be nested: ForSamples multiplies the limits, so only what lies within all of the
  // shapes is painted.
  _limits.push_back(shape);
  draw();
  _limits.pop_back();
}

float Brush::Chance(float from, float to) {
  // Without its low 8 bits a 32-bit seed fits a float exactly, and the fraction stays below 1.
  return from + (to - from) * static_cast<float>(Seed() >> 8) / static_cast<float>(1 << 24);
}

float Brush::DistanceTo(const Shape& shape, Vec2 p) const {
  const float distance = shape(p);
  if (!_isWrapping) return distance;
  // Also looks one picture width to either side, so that what sticks out on the right comes back
  // in on the left. Top and bottom do not wrap.
  return Min(distance, Min(shape({p.x - _size.x, p.y}), shape({p.x + _size.x, p.y})));
}

void Brush::ForSamples(const Shape& shape, float reach, const std::function<void(Sample&, Vec2, float)>& touch) {
  // Tiles far from the shape are skipped.
  constexpr int Tile = 16;
  const auto fine = static_cast<float>(_fine);
  const float halfTile = 0.75f * Tile / fine;
  const int columns = _width * _fine, rows = _height * _fine;
  for (int top = 0; top < rows; top += Tile) {
    for (int left = 0; left < columns; left += Tile) {
      const Vec2 middle{(left + Tile / 2.f) / fine, (top + Tile / 2.f) / fine};
      // A tile's corner is about 11.3 samples from its middle, and the margin is 24. So a shape
      // may overstate distances up to about twice, as rough ones can, before parts of it go
      // missing.
      if (DistanceTo(shape, middle) > reach + 2 * halfTile) continue;
      for (int y = top; y < std::min(top + Tile, rows); ++y) {
        for (int x = left; x < std::min(left + Tile, columns); ++x) {
          const Vec2 p{(x + 0.5f) / fine, (y + 0.5f) / fine};
          const float distance = DistanceTo(shape, p);
          if (distance > reach) continue;
          Sample& sample = _samples[static_cast<std::size_t>(y) * columns + x];
          float limit = 1;
          for (const Shape& within : _limits) limit *= Covered(DistanceTo(within, p));
          if (limit <= 0) continue;
          if (limit == 1) {
            touch(sample, p, distance);
            continue;
          }
          // At the soft edge of a limit the change is made on a copy and taken over in part. This
          // works for any change, erasing as well as painting.
          Sample changed = sample;
          touch(changed, p, distance);
          const auto blend = [limit](float& old, float now) { old += (now - old) * limit; };
          blend(sample.r, changed.r), blend(sample.g, changed.g), blend(sample.b, changed.b),
              blend(sample.a, changed.a);
        }
      }
    }
  }
}

void Brush::Lay(Sample& sample, const Color& color, float cover) {
  const float alpha = color.a * cover, left = 1 - alpha;
  sample = {sample.r * left + color.r * alpha, sample.g * left + color.g * alpha, sample.b * left + color.b * alpha,
            sample.a * left + alpha};
}

void Brush::Finish(Texture& picture) const {
  // The picture's width times Samples must equal the row length of the grid, _width * _fine, or
  // the rows read below are shifted.
  const int width = picture.Width(), height = picture.Height();
  std::vector<Sample> pixels(static_cast<std::size_t>(width) * height);
  for (int y = 0; y < height * Samples; ++y) {
    for (int x = 0; x < width * Samples; ++x) {
      const Sample& from = _samples[static_cast<std::size_t>(y) * width * Samples + x];
      Sample& to = pixels[static_cast<std::size_t>(y / Samples) * width + x / Samples];
      constexpr float Share = 1.f / (Samples * Samples);
      to = {to.r + from.r * Share, to.g + from.g * Share, to.b + from.b * Share, to.a + from.a * Share};
    }
  }
  // Filtering mixes in the color of invisible pixels, so those around the shape get the color of their neighbours.
  const auto around = [&](int x, int y) {
    Sample sum;
    for (int row = std::max(y - 2, 0); row <= std::min(y + 2, height - 1); ++row) {
      for (int column = std::max(x - 2, 0); column <= std::min(x + 2, width - 1); ++column) {
        const Sample& s = pixels[static_cast<std::size_t>(row) * width + column];
        sum = {sum.r + s.r, sum.g + s.g, sum.b + s.b, sum.a + s.a};
      }
    }
    return sum;
  };
  std::vector<Pixel> result;
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      const Sample& own = pixels[static_cast<std::size_t>(y) * width + x];
      // Only the color comes from the neighbours, the alpha written is the pixel's own. The sums
      // are weighted by alpha, so the more solid neighbours count more, and dividing by the summed
      // alpha makes them a mean.
      const Sample s = own.a > 0.002f ? own : around(x, y);
      if (s.a <= 0) {
        result.push_back({});
      } else {
        result.push_back(Pixel::From({s.r / s.a, s.g / s.a, s.b / s.a, own.a}));
      }
    }
  }
  picture.SetPixels(result);
}

}  // namespace pictures
