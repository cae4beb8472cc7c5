// Makes resized copies of textures, using all processors.
//
//   const auto icon = TextureResampler::ScaleBilinear(photo, 64, 64);
#pragma once

#include <memory>

#include "engine/graphics/texture.h"

namespace engine {

struct TextureResampler {
  // Takes the nearest pixel: sharp, for pixel art.
  static std::shared_ptr<Texture> ScalePoint(const Texture& source, int width, int height);
  static std::shared_ptr<Texture> ScaleTexture(const Texture& source, float factor);  // the same by a factor
  // Interpolates between four pixels: smooth.
  static std::shared_ptr<Texture> ScaleBilinear(const Texture& source, int width, int height);
};

}  // namespace engine
