// The painter's side towards the renderer: collects triangles as long as they share a texture, and hands them over in
// one go. Only the painter and the screen include this.
#pragma once

#include <SDL.h>

#include <array>
#include <vector>

#include "engine/graphics/painter.h"
#include "engine/graphics/uploads.h"

namespace engine {

// In pixels, from the lower left one counter-clockwise.
using Corners = std::array<Vec2, 4>;

struct Painter::Backend {
  explicit Backend(SDL_Renderer* renderer);

  // Makes room for vertices that use this texture, and returns the place of the first.
  std::size_t Add(SDL_Texture* texture, Blend blend, std::size_t vertexCount);
  // `low` and `high` are the texture's places at the first and the third corner, counted from its upper left.
  void AddQuad(SDL_Texture* texture, Blend blend, const Corners& corners, Vec2 low, Vec2 high, Pixel color);
  bool CopyUpright(SDL_Texture* texture, Blend blend, const Corners& corners, Vec2 low, Vec2 high, Pixel color);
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
