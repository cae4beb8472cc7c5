// Makes resized copies of textures, on all processors at once.
//
//   const auto icon = TextureResampler::ScaleBilinear(photo, 64, 64);
#pragma once

#include <memory>

#include "engine/graphics/texture.h"

namespace engine {

struct TextureResampler {
  // The nearest pixel: sharp, for pictures made of few pixels.
  static std::shared_ptr<Texture> ScalePoint(const Texture& source, int width, int height);
  static std::shared_ptr<Texture> ScaleTexture(const Texture& source, float factor);  // the same by a factor
  // Mixes four pixels: smooth.
  static std::shared_ptr<Texture> ScaleBilinear(const Texture& source, int width, int height);
};

}  // namespace engine
