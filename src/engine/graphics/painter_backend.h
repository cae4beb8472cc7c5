// The painter's link to the renderer: collects triangles that share a texture, and draws them in one batch. Only the
// painter and the screen include this.
#pragma once

#include <SDL.h>

#include <array>
#include <vector>

#include "engine/graphics/painter.h"
#include "engine/graphics/uploads.h"

namespace engine {

// In pixels, counter-clockwise from the lower left.
using Corners = std::array<Vec2, 4>;

struct Painter::Backend {
  explicit Backend(SDL_Renderer* renderer);

  // Makes room for vertices that use this texture, and returns the index of the first.
  std::size_t Add(SDL_Texture* texture, Blend blend, std::size_t vertexCount);
  // `low` and `high` are texture coordinates, from the upper left, at the first and the third corner.
  void AddQuad(SDL_Texture* texture, Blend blend, const Corners& corners, Vec2 low, Vec2 high, Pixel color);
  bool CopyUpright(SDL_Texture* texture, Blend blend, const Corners& corners, Vec2 low, Vec2 high, Pixel color);
  void SplitLargeTriangles();
  void Flush();
  void FollowSize();
  void ApplyClip();
  bool IsOutside(const Corners& corners) const;
  void DrawDarkness(std::span<const Light> pixels, const Color& unlit, const Color& lit);

  SDL_Renderer* renderer;
  bool isSoftware;
  Uploads uploads;
  Vec2 size;
  Rect visible;  // the innermost clip
  std::vector<Rect> clips;

  SDL_Texture* texture = nullptr;
  Blend blend = Blend::Normal;
  std::vector<SDL_Vertex> vertices;
  std::vector<int> triangles;

  SDL_Texture* dark = nullptr;  // half the screen's size
  SDL_Texture* glow = nullptr;
};

}  // namespace engine
