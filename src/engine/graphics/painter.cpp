/*
 * Turns sprites, text and meshes into textured triangles and hands them to SDL in batches. Painter
 * maps places through _map to screen pixels with y upwards; Backend turns y around and gathers
 * vertices until the texture or the blending changes. With the software renderer, upright pictures
 * skip the batch and are copied directly. Whatever draws directly or changes the clip has to call
 * Flush first, or the order on the screen would change.
 */
#include "engine/graphics/painter.h"

#include <algorithm>
#include <array>

#include "engine/graphics/painter_backend.h"
#include "engine/graphics/text_layout.h"

namespace engine {
namespace {

constexpr std::size_t MaxVertices = 1 << 16;  // per batch

Vec2 Rounded(Vec2 p) { return {Round(p.x), Round(p.y)}; }
Rect Rounded(const Rect& r) { return Rect::FromCorners(Rounded(r.Low()), Rounded(r.High())); }
// The lengths of the mapped axes, so turning or mirroring does not change the result.
Vec2 Scale(const Affine& map) { return {map.right.Length(), map.up.Length()}; }
bool IsNear(float a, float b) { return std::abs(a - b) < 0.001f; }
bool IsWhole(float value) { return IsNear(value, Round(value)); }

// Neither turned nor mirrored.
bool IsPlain(const Affine& map) { return map.KeepsRects() && map.right.x > 0 && map.up.y > 0; }

// The order is lower left, lower right, upper right, upper left, as seen before mapping. AddQuad
// and CopyUpright rely on it: 1 minus 0 is the way right, 3 minus 0 the way up.
Corners Mapped(const Affine& map, const Rect& area) {
  const Vec2 low = area.Low(), high = area.High();
  return {map(low), map({high.x, low.y}), map(high), map({low.x, high.y})};
}

// Moves inwards the sides of a part that are also sides of the whole.
Rect Inset(const Rect& part, Vec2 whole, Vec2 by) {
  // With a whole 30 wide and an inset of 0.5, a part from 0 to 10 becomes 0.5 to 10: the inner cut
  // stays where it is. A negative inset moves the outer sides outwards.
  const Vec2 low{part.x <= 0 ? by.x : part.x, part.y <= 0 ? by.y : part.y};
  const Vec2 high{part.High().x >= whole.x ? whole.x - by.x : part.High().x,
                  part.High().y >= whole.y ? whole.y - by.y : part.High().y};
  return Rect::FromCorners(low, high);
}

// How far inside a picture, in its own pixels, its edge must be sampled so that nothing beyond it is mixed in. At its
// own size, on whole pixels of the screen, a picture needs no inset and stays sharp.
float JoiningInset(float scale, float edge) { return IsWhole(edge) ? Max(0.f, 0.5f - 0.5f / scale) : 0.5f; }

// The software renderer scales all of a picture, however little of it is seen: this cuts off what lies beyond the
// screen, in one direction. A cut must be on a whole pixel of the picture and, as nearly as possible, of the screen.
// Otherwise the picture would tremble as it moves.
void CutToScreen(int& from, int& fromLength, int& to, int& toLength, float screen) {
  if (fromLength <= 0 || (to >= 0 && static_cast<float>(to + toLength) <= screen)) return;
  const float scale = static_cast<float>(toLength) / static_cast<float>(fromLength);
  // Measured from the start of the drawn picture, not from the edge of the screen.
  const auto onScreen = [scale](int pixel) { return static_cast<float>(pixel) * scale; };
  // Takes the best of the next few pixels. The first is left out: smoothing needs it.
  const auto cut = [&](int first, int step) {
    constexpr int Choice = 32;
    int best = 0;
    // A rounding error is at most a half, so the first candidate is always taken and best is set.
    float least = 1;
    for (int i = 1; i <= Choice; ++i) {
      const int pixel = first + i * step;
      // Leaving the picture means that there is nothing to cut on this side, so its own end is
      // used. This also covers a side that lies within the screen.
      if (pixel <= 0 || pixel >= fromLength) return Clamp(pixel, 0, fromLength);
      const float error = std::abs(onScreen(pixel) - Round(onScreen(pixel)));
      // The margin keeps the nearest of several equally good pixels, so that no more is drawn than
      // needed.
      if (error < least - 0.001f) best = pixel, least = error;
    }
    return best;
  };
  // Take 100 pixels drawn 200 wide at -100 on a screen 50 wide. The screen begins at pixel 50, so
  // the cut is at 49, which is exactly 98 on the screen. The end is at 76, or 152. That leaves 27
  // pixels drawn 54 wide at -2.
  const int start = cut(FloorToInt(static_cast<float>(-to) / scale), -1);
  const int end = cut(CeilToInt((screen - static_cast<float>(to)) / scale), 1);
  from += start;
  fromLength = end - start;
  to += RoundToInt(onScreen(start));
  toLength = RoundToInt(onScreen(end)) - RoundToInt(onScreen(start));
}

// A white disc whose alpha is full up to 0.3 of the radius and then falls smoothly to zero at the
// rim. At 0.65 of the radius t is 0.5, and the alpha 255 * 0.25 * 2 = 127. It is white so that
// DrawDarkness can tint it.
SDL_Texture* MakeGlow(SDL_Renderer* renderer) {
  constexpr int Side = 128;
  std::vector<Pixel> pixels(Side * Side);
  for (int y = 0; y < Side; ++y) {
    for (int x = 0; x < Side; ++x) {
      const Vec2 place{static_cast<float>(x) + 0.5f - Side / 2, static_cast<float>(y) + 0.5f - Side / 2};
      const float t = InverseLerp(1, 0.3f, place.Length() / (Side / 2));
      const auto light = static_cast<std::uint8_t>(255 * t * t * (3 - 2 * t));
      pixels[static_cast<std::size_t>(y) * Side + x] = {255, 255, 255, light};
    }
  }
  SDL_Texture* glow = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, Side, Side);
  SDL_UpdateTexture(glow, nullptr, pixels.data(), Side * sizeof(Pixel));
  SDL_SetTextureScaleMode(glow, SDL_ScaleModeLinear);
  SDL_SetTextureBlendMode(glow, SDL_BLENDMODE_BLEND);
  return glow;
}

}  // namespace

// --- Backend

Painter::Backend::Backend(SDL_Renderer* renderer) : renderer(renderer), uploads(renderer) {
  SDL_RendererInfo info{};
  SDL_GetRendererInfo(renderer, &info);
  isSoftware = (info.flags & SDL_RENDERER_SOFTWARE) != 0;
  FollowSize();
}

// Does nothing while the size is unchanged. Otherwise the darkness texture, whose size depends on
// the screen, is dropped, and DrawDarkness makes another when it needs one.
void Painter::Backend::FollowSize() {
  int width = 0, height = 0;
  SDL_GetRendererOutputSize(renderer, &width, &height);
  const Vec2 now{static_cast<float>(width), static_cast<float>(height)};
  if (Same(now, size)) return;
  size = now;
  visible = {0, 0, size.x, size.y};
  if (dark) SDL_DestroyTexture(std::exchange(dark, nullptr));
}

// Makes room in the batch and returns the index of the first new vertex; the caller fills the
// vertices in and adds triangles with indices counted from there. A mesh above the limit gets a
// batch to itself. Pointers into the vertices do not outlast a call, as the list may move.
std::size_t Painter::Backend::Add(SDL_Texture* wanted, Blend wantedBlend, std::size_t vertexCount) {
  if (wanted != texture || wantedBlend != blend || vertices.size() + vertexCount > MaxVertices) {
    Flush();
    texture = wanted;
    blend = wantedBlend;
  }
  const std::size_t first = vertices.size();
  vertices.resize(first + vertexCount);
  return first;
}

// `low` is the place in the texture for corners[0] and `high` the one for corners[2]. Places in a
// texture run downwards, so an upright picture has the larger y in `low`.
void Painter::Backend::AddQuad(SDL_Texture* page, Blend how, const Corners& corners, Vec2 low, Vec2 high, Pixel color) {
  if (!page || color.a == 0 || IsOutside(corners)) return;
  if (isSoftware && CopyUpright(page, how, corners, low, high, color)) return;
  const auto first = static_cast<int>(Add(page, how, 4));
  const SDL_FPoint places[] = {{low.x, low.y}, {high.x, low.y}, {high.x, high.y}, {low.x, high.y}};
  for (int i = 0; i < 4; ++i) {
    // SDL counts y from the top of the screen, the painter from the bottom.
    vertices[static_cast<std::size_t>(first + i)] = {
        {corners[i].x, size.y - corners[i].y}, {color.r, color.g, color.b, color.a}, places[i]};
  }
  for (const int i : {0, 1, 2, 0, 2, 3}) triangles.push_back(first + i);
}

// Given triangles, the software renderer draws pictures a pixel too large and ignores quarter turns.
bool Painter::Backend::CopyUpright(SDL_Texture* page, Blend how, const Corners& corners, Vec2 low, Vec2 high,
                                   Pixel color) {
  const Vec2 right = corners[1] - corners[0], up = corners[3] - corners[0];
  const bool isUpright = IsNear(right.y, 0) && IsNear(up.x, 0);
  if (!isUpright && !(IsNear(right.x, 0) && IsNear(up.y, 0))) return false;
  int width = 0, height = 0;
  SDL_QueryTexture(page, nullptr, nullptr, &width, &height);
  // Rounds both ends rather than the length, so that neighbours still meet: 10.4 to 20.6 becomes
  // 10 to 21, and the next one starts at 21 too. A mirrored side still gets a positive length.
  const auto between = [](float a, float b, int& start, int& length) {
    start = RoundToInt(Min(a, b));
    length = RoundToInt(Max(a, b)) - start;
  };
  SDL_Rect from, to;
  between(low.x * static_cast<float>(width), high.x * static_cast<float>(width), from.x, from.w);
  between(low.y * static_cast<float>(height), high.y * static_cast<float>(height), from.y, from.h);
  between(corners[0].x, corners[2].x, to.x, to.w);
  between(size.y - corners[0].y, size.y - corners[2].y, to.y, to.h);
  // The copy is drawn at once, so everything gathered before it has to reach the screen first.
  Flush();
  SDL_SetTextureBlendMode(page, how == Blend::Add ? SDL_BLENDMODE_ADD : SDL_BLENDMODE_BLEND);
  SDL_SetTextureColorMod(page, color.r, color.g, color.b);
  SDL_SetTextureAlphaMod(page, color.a);
  if (isUpright) {
    // The target rectangle has lost the direction of the sides, so mirroring is passed on as a
    // flip.
    const int flip = (right.x < 0 ? SDL_FLIP_HORIZONTAL : 0) | (up.y < 0 ? SDL_FLIP_VERTICAL : 0);
    if (flip == 0) {
      CutToScreen(from.x, from.w, to.x, to.w, size.x);
      CutToScreen(from.y, from.h, to.y, to.h, size.y);
      // If the copy fails, false makes AddQuad draw the picture as triangles instead.
      return SDL_RenderCopy(renderer, page, &from, &to) == 0;
    }
    SDL_RenderCopyEx(renderer, page, &from, &to, 0, nullptr, static_cast<SDL_RendererFlip>(flip));
  } else {
    // SDL takes the area before the turn, around the same centre.
    const SDL_Rect unturned{to.x + (to.w - to.h) / 2, to.y + (to.h - to.w) / 2, to.h, to.w};
    // SDL flips before it turns, and a vertical flip leaves the way right alone, so the angle
    // depends on that only. SDL turns clockwise: a right side that points up needs 270 degrees. As
    // for the area, a target of 10 by 4 at (0, 0) is passed as 4 by 10 at (3, -3), with the same
    // centre (5, 2).
    const auto flip = Cross(right, up) < 0 ? SDL_FLIP_VERTICAL : SDL_FLIP_NONE;
    SDL_RenderCopyEx(renderer, page, &from, &unturned, right.y > 0 ? 270 : 90, nullptr, flip);
  }
  return true;
}

// Compares only the bounding box, so a turned quad near a corner of the visible area may pass
// although none of it is seen.
bool Painter::Backend::IsOutside(const Corners& corners) const {
  const auto [left, right] = std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
  const auto [low, high] = std::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
  return !(left < visible.High().x && right > visible.x && low < visible.High().y && high > visible.y);
}

// The software renderer multiplies the area of a triangle, in quarters of a pixel, by a place in the texture. If the
// result is too large for 32 bits, it reads far outside the texture.
void Painter::Backend::SplitLargeTriangles() {
  int width = 0, height = 0;
  SDL_QueryTexture(texture, nullptr, nullptr, &width, &height);
  // The cross product below is twice the area of a triangle. For a texture with a longer side of
  // 2048 the limit is about 235930: legs of 1000 and 400 pixels give 400000 and are split, and the
  // quarters, with 100000 each, are not.
  const float largest = 0.9f * (1 << 29) / static_cast<float>(Max(width, height));
  const auto place = [this](int corner) {
    const SDL_FPoint& point = vertices[static_cast<std::size_t>(corner)].position;
    return Vec2{point.x, point.y};
  };
  const auto addMiddle = [this](int first, int second) {
    // Copies rather than references, because push_back may move the vertices.
    const SDL_Vertex a = vertices[static_cast<std::size_t>(first)], b = vertices[static_cast<std::size_t>(second)];
    const auto mix = [](std::uint8_t one, std::uint8_t other) { return static_cast<std::uint8_t>((one + other) / 2); };
    vertices.push_back(
        {{(a.position.x + b.position.x) / 2, (a.position.y + b.position.y) / 2},
         {mix(a.color.r, b.color.r), mix(a.color.g, b.color.g), mix(a.color.b, b.color.b), mix(a.color.a, b.color.a)},
         {(a.tex_coord.x + b.tex_coord.x) / 2, (a.tex_coord.y + b.tex_coord.y) / 2}});
    return static_cast<int>(vertices.size()) - 1;
  };
  for (std::size_t i = 0; i < triangles.size() && vertices.size() <= MaxVertices;) {
    const int a = triangles[i], b = triangles[i + 1], c = triangles[i + 2];
    // Written as a negation so that an area that is not a number is passed over; splitting would
    // never make it smaller.
    if (!(std::abs(Cross(place(b) - place(a), place(c) - place(a))) > largest)) {
      i += 3;
      continue;
    }
    // The middles of the sides give four triangles with a quarter of the area each. As i stays
    // where it is, the pieces are tested in turn and split again if they are still too large.
    const int ab = addMiddle(a, b), bc = addMiddle(b, c), ca = addMiddle(c, a);
    const auto at = triangles.begin() + static_cast<std::ptrdiff_t>(i);
    std::ranges::copy(std::array{ab, bc, ca}, at);
    triangles.insert(at, {a, ab, ca, ab, b, bc, ca, bc, c});  // before those that are drawn over it
  }
}

// Draws the batch and empties it. The texture and blending stay set, so Add can go on with the
// same ones.
void Painter::Backend::Flush() {
  if (!triangles.empty()) {
    if (isSoftware && texture) SplitLargeTriangles();
    const SDL_BlendMode mode = blend == Blend::Add ? SDL_BLENDMODE_ADD : SDL_BLENDMODE_BLEND;
    if (texture) SDL_SetTextureBlendMode(texture, mode);
    // SDL takes the blending from the texture if there is one, and from the renderer for plain
    // triangles.
    SDL_SetRenderDrawBlendMode(renderer, mode);
    SDL_RenderGeometry(renderer, texture, vertices.data(), static_cast<int>(vertices.size()), triangles.data(),
                       static_cast<int>(triangles.size()));
  }
  vertices.clear();
  triangles.clear();
}

// Triangles gathered so far belong to the old clip and are drawn before it changes. The last clip
// alone is enough, since PushClip has already cut it to the one before.
void Painter::Backend::ApplyClip() {
  Flush();
  visible = clips.empty() ? Rect{0, 0, size.x, size.y} : clips.back();
  const SDL_Rect area{ToInteger(visible.x), ToInteger(size.y - visible.High().y), ToInteger(visible.width),
                      ToInteger(visible.height)};
  SDL_RenderSetClipRect(renderer, clips.empty() ? nullptr : &area);
}

// Multiplies what is on the screen by a picture of the light, made at half size and stretched.
// Anything drawn afterwards is not darkened.
void Painter::Backend::DrawDarkness(std::span<const Light> lights, const Color& unlit, const Color& lit) {
  Flush();
  if (!dark) {
    // SDL keeps a buffer for each size it has drawn into: round up, so that resizing a window reuses them.
    const auto side = [](float pixels) { return (ToInteger(pixels / 2) / 256 + 1) * 256; };
    // The software renderer blends into this format twice as fast as into others.
    dark = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_TARGET, side(size.x), side(size.y));
    SDL_SetTextureScaleMode(dark, SDL_ScaleModeLinear);
    SDL_SetTextureBlendMode(dark, SDL_BLENDMODE_MOD);
  }
  if (!glow) glow = MakeGlow(renderer);
  SDL_SetRenderTarget(renderer, dark);
  // The alpha of `unlit` is the strength: at 1 the ground is that colour itself, at 0 the default
  // colour.
  const Pixel base = Pixel::From(Lerp(Color(), unlit.WithAlpha(1), unlit.a));
  SDL_SetRenderDrawColor(renderer, base.r, base.g, base.b, 255);
  SDL_RenderClear(renderer);
  // Blended rather than added, so that the tint stays the same where two lights overlap.
  const Pixel full = Pixel::From(lit);
  SDL_SetTextureColorMod(glow, full.r, full.g, full.b);
  for (const auto& light : lights) {
    // Halved, the diameter is as long as the radius. On a screen 600 high, a light at (300, 200)
    // with radius 100 covers 100 by 100 from (100, 150), around the centre (150, 200).
    const SDL_FRect area{(light.position.x - light.radius) / 2, (size.y - light.position.y - light.radius) / 2,
                         light.radius, light.radius};
    SDL_RenderCopyF(renderer, glow, nullptr, &area);
  }
  SDL_SetRenderTarget(renderer, nullptr);
  // The texture is larger than needed because its sides are rounded up. For a screen of 1000 by
  // 600 it is 512 by 512, of which 500 by 300 are used.
  const SDL_Rect used{0, 0, Max(ToInteger(size.x / 2), 1), Max(ToInteger(size.y / 2), 1)};
  SDL_RenderCopy(renderer, dark, &used, nullptr);
}

// --- Painter

Painter::Painter(std::unique_ptr<Backend> backend) : _backend(std::move(backend)) {}
Painter::~Painter() = default;

Vec2 Painter::Size() const { return _backend->size; }

// A turned area is clipped to its bounding box. The upper corner is kept from falling below the
// lower one, so areas that do not meet give an empty clip: 200 to 300 within 0 to 100 becomes 200
// to 200.
void Painter::PushClip(const Rect& area) {
  const Rect inner = Rounded(_map.Bounds(area));
  const Rect& outer = _backend->visible;
  const Vec2 low{Max(inner.x, outer.x), Max(inner.y, outer.y)};
  const Vec2 high{Max(Min(inner.High().x, outer.High().x), low.x), Max(Min(inner.High().y, outer.High().y), low.y)};
  _backend->clips.push_back(Rect::FromCorners(low, high));
  _backend->ApplyClip();
}

// Needs a clip that was pushed before; taking one from an empty list is undefined.
void Painter::PopClip() {
  _backend->clips.pop_back();
  _backend->ApplyClip();
}

std::size_t Painter::ClipCount() const { return _backend->clips.size(); }

// Goes back to a number of clips read earlier from ClipCount, changing the clip of SDL just once.
void Painter::DropClips(std::size_t left) {
  if (_backend->clips.size() <= left) return;
  _backend->clips.resize(left);
  _backend->ApplyClip();
}

void Painter::Fill(const Rect& area, const Color& color) {
  const Pixel pixel = Pixel::From(color);
  const Vertex corners[] = {{area.Low(), {}, pixel},
                            {{area.High().x, area.y}, {}, pixel},
                            {area.High(), {}, pixel},
                            {{area.x, area.High().y}, {}, pixel}};
  constexpr int Triangles[] = {0, 1, 2, 0, 2, 3};
  DrawMesh(corners, Triangles);
}

void Painter::Draw(const Sprite& sprite, const Rect& area, const Color& tint) {
  DrawPart(sprite, {0, 0, sprite.Area().width, sprite.Area().height}, area, tint);
}

// `part` is in pixels from the sprite's lower left corner.
void Painter::DrawPart(const Sprite& sprite, const Rect& part, const Rect& area, const Color& tint) {
  if (area.width <= 0 || area.height <= 0 || part.width <= 0 || part.height <= 0) return;
  const Vec2 unitsPerPixel{area.width / part.width, area.height / part.height};
  const Vec2 scale = Scale(_map) * unitsPerPixel;
  const float larger = Max(scale.x, scale.y);
  // Each level halves the picture. A sprite of 200 pixels drawn 80 wide has a scale of 0.4 and
  // uses level 1, where a pixel of the page stands for two of the sprite. The larger scale
  // decides, so that neither direction loses detail.
  const int level = larger > 0.6f ? 0 : larger > 0.3f ? 1 : 2;
  const auto packed = _backend->uploads.Find(sprite, level);

  // On its page, a sprite fades out over one pixel around it. Turned sprites include that pixel, for a smooth edge.
  // Upright ones must not, or there would be gaps between neighbours.
  const Vec2 whole = sprite.Area().Size();
  const auto pagePixel = static_cast<float>(1 << level);
  const bool isTurned = !_map.KeepsRects();
  Rect source = part, target = area;
  if (packed.reachesEdge && isTurned) {
    // The target grows in proportion, so the picture itself does not shift: 10 pixels drawn 20
    // wide at level 0 become -1 to 11, drawn from -2 to 22. Sides cut from within the sprite stay.
    source = Inset(part, whole, {-pagePixel, -pagePixel});
    target = Rect::FromCorners(area.Low() + (source.Low() - part.Low()) * unitsPerPixel,
                               area.High() + (source.High() - part.High()) * unitsPerPixel);
  }
  Corners corners = Mapped(_map, target);
  if (!isTurned && _backend->isSoftware) {
    for (auto& corner : corners) corner = Rounded(corner);  // SDL would truncate, which leaves gaps
  } else if (!isTurned && packed.reachesEdge) {
    // Reckoned in pixels of the page, then turned back into those of the sprite. At a scale of 2
    // and on a whole pixel of the screen the inset is 0.5 - 0.5 / 2 = 0.25; off the whole pixels
    // it is 0.5.
    source = Inset(part, whole,
                   {JoiningInset(scale.x * pagePixel, corners[0].x) * pagePixel,
                    JoiningInset(scale.y * pagePixel, corners[0].y) * pagePixel});
  }

  // Sprites count y from the bottom and pages from the top, so y = 0 lands on the lowest row.
  const auto placeOnPage = [&](Vec2 pixel) {
    return Vec2{(packed.corner.x + pixel.x) / packed.pageSize.x,
                (packed.corner.y + whole.y - pixel.y) / packed.pageSize.y};
  };
  _backend->AddQuad(packed.texture, _blend, corners, placeOnPage(source.Low()), placeOnPage(source.High()),
                    Pixel::From(tint));
}

void Painter::DrawSliced(const Sprite& sprite, const Rect& area, const Color& tint, float borderScale) {
  if (!sprite.GetBorders().AreAny()) return Draw(sprite, area, tint);
  // Snap to whole pixels where possible: anything else blurs the borders.
  const Affine map = _map;
  Rect target = area;
  Vec2 unit{borderScale / sprite.PixelsPerUnit(), borderScale / sprite.PixelsPerUnit()};
  const bool isPlain = IsPlain(map);
  if (isPlain) {
    // From here on the target is in screen pixels, so the borders are scaled to match and _map is
    // reset. DrawPart reads _map, which is why it is put back at the end.
    target = Rounded(map.Bounds(area));
    unit = unit * Scale(map);
    _map = {};
  }
  const auto& borders = sprite.GetBorders();
  const Vec2 size = sprite.Area().Size();
  const auto cuts = [&](float start, float length, float before, float after) {
    // Borders that do not fit shrink together. With a length of 30 and borders of 20 and 40, fit
    // is 0.5 and both inner cuts fall on 10; the empty middle is skipped by DrawPart. The small
    // minimum prevents a division by zero.
    const float fit = Min(1.f, length / Max(before + after, 0.001f));
    std::array<float, 4> places{start, start + before * fit, start + length - after * fit, start + length};
    if (isPlain) std::ranges::transform(places, places.begin(), [](float place) { return Round(place); });
    return places;
  };
  const auto x = cuts(target.x, target.width, borders.left * unit.x, borders.right * unit.x);
  const auto y = cuts(target.y, target.height, borders.bottom * unit.y, borders.top * unit.y);
  // The same cuts in pixels of the sprite, never shrunk. Pairing them with x and y stretches the
  // edges in one direction and the middle in both, while the corners keep their proportions.
  const float u[] = {0, borders.left, size.x - borders.right, size.x};
  const float v[] = {0, borders.bottom, size.y - borders.top, size.y};
  for (std::size_t row = 0; row < 3; ++row) {
    for (std::size_t column = 0; column < 3; ++column) {
      DrawPart(sprite, Rect::FromCorners({u[column], v[row]}, {u[column + 1], v[row + 1]}),
               Rect::FromCorners({x[column], y[row]}, {x[column + 1], y[row + 1]}), tint);
    }
  }
  _map = map;
}

void Painter::DrawTiled(const Sprite& sprite, const Rect& area, const Color& tint) {
  const Vec2 tile = sprite.Size();
  const Vec2 pixels = sprite.Area().Size();
  // Draw only visible tiles: a background may be far larger than the screen.
  const Rect seen = _map.Inverse().Bounds(_backend->visible);
  const auto range = [](float start, float end, float seenStart, float seenEnd, float step) {
    // The first tile and the one after the last. For an area from 0 to 100, tiles of 30 and a view
    // from 35 to 70 this gives 1 and 3, so two of the four tiles are drawn. The 0.001 keeps a
    // rounding error from adding a sliver of a tile.
    return std::pair{Max(FloorToInt((seenStart - start) / step), 0),
                     Min(CeilToInt((seenEnd - start) / step), CeilToInt((end - start) / step - 0.001f))};
  };
  const auto [left, right] = range(area.x, area.High().x, seen.x, seen.High().x, tile.x);
  const auto [low, high] = range(area.y, area.High().y, seen.y, seen.High().y, tile.y);
  for (int row = low; row < high; ++row) {
    for (int column = left; column < right; ++column) {
      const Vec2 corner = area.Low() + tile * Vec2{static_cast<float>(column), static_cast<float>(row)};
      // Tiles at the right and upper ends are cut, not squeezed: in that example the last starts
      // at 90 and shows a third of the sprite.
      const Vec2 size{Min(tile.x, area.High().x - corner.x), Min(tile.y, area.High().y - corner.y)};
      DrawPart(sprite, {0, 0, pixels.x * size.x / tile.x, pixels.y * size.y / tile.y},
               {corner.x, corner.y, size.x, size.y}, tint);
    }
  }
}

void Painter::Draw(const TextLayout& text, Vec2 corner, const Color& tint) {
  if (text.IsEmpty()) return;
  const Affine map = _map;
  const float unit = 1 / text._pixelsPerUnit;
  _map = map * Affine{{unit, 0}, {0, unit}, corner + Vec2{0, text._area.y}};  // right and up from the upper left
  // At its own size, text is moved to whole pixels, since letters between pixels would be blurred.
  if (IsPlain(_map) && IsNear(_map.right.x, 1) && IsNear(_map.up.y, 1)) _map = {{1, 0}, {0, 1}, Rounded(_map.shift)};

  const auto& style = text._style;
  // Whole pixels, and at least one, so that a thin outline does not vanish in small text.
  const int outline = style.outline > 0 ? Max(RoundToInt(style.outline * text._pixelsPerUnit), 1) : 0;
  // Each pass goes through all the pieces before the next begins, so the shadow or outline of one
  // piece never covers the letters of another. A null colour means the piece's own; otherwise only
  // the piece's alpha is kept.
  const auto drawAll = [&](int grown, Vec2 shift, const Color* color) {
    for (const auto& piece : text._pieces) {
      if (!piece.font) continue;
      // Pieces are placed downwards from the upper left corner, whereas the painter's y goes up.
      const Vec2 place{piece.corner.x + shift.x, -piece.corner.y + shift.y};
      const Color own = color ? color->WithAlpha(color->a * piece.color.a) : piece.color;
      DrawRun(*piece.font, piece.text, text._pixelSize, grown, place, own * tint);
    }
  };
  if (style.shadow.SquaredLength() > 0) drawAll(outline, style.shadow * text._pixelsPerUnit, &style.shadowColor);
  if (outline > 0) drawAll(outline, {}, &style.outlineColor);
  drawAll(0, {}, nullptr);
  for (const auto& piece : text._pieces) {
    if (!piece.sprite) continue;
    const Vec2 low{piece.corner.x, -piece.corner.y - piece.size.y};
    Draw(*piece.sprite, {low.x, low.y, piece.size.x, piece.size.y}, piece.color * tint);
  }
  _map = map;
}

void Painter::DrawRun(const Font& font, std::string_view text, int size, int outline, Vec2 corner, const Color& color) {
  const auto picture = _backend->uploads.Find(font, text, size, outline);
  const auto grown = static_cast<float>(outline);
  // An outline makes the picture larger on all sides, so it starts that much further left and up,
  // and the letters stay in place.
  const Vec2 upperLeft = corner + Vec2{-grown, grown};
  const Rect area{upperLeft.x, upperLeft.y - picture.size.y, picture.size.x, picture.size.y};
  _backend->AddQuad(picture.texture, _blend, Mapped(_map, area), {0, 1}, {1, 0}, Pixel::From(color));
}

void Painter::DrawMesh(std::span<const Vertex> vertices, std::span<const int> triangles, const Texture* texture) {
  const auto picture = texture ? _backend->uploads.Find(*texture) : Uploads::Whole();
  if ((texture && !picture.texture) || vertices.empty()) return;
  const std::size_t first = _backend->Add(picture.texture, _blend, vertices.size());
  // Valid for the whole loop because nothing is added to the vertices meanwhile.
  SDL_Vertex* target = &_backend->vertices[first];
  for (const auto& vertex : vertices) {
    const Vec2 place = _map(vertex.position);
    const Pixel& color = vertex.color;
    *target++ = {{place.x, _backend->size.y - place.y},
                 {color.r, color.g, color.b, color.a},
                 {Clamp01(vertex.uv.x), 1 - Clamp01(vertex.uv.y)}};
  }
  // Indices count from the mesh's own first vertex, which need not be the first of the batch.
  for (const int index : triangles) _backend->triangles.push_back(static_cast<int>(first) + index);
}

void Painter::DrawDarkness(std::span<const Light> lights, const Color& unlit, const Color& lit) {
  std::vector<Light> pixels(lights.begin(), lights.end());
  // Only the horizontal scale counts, so lights stay round even if the map stretches.
  for (auto& light : pixels) light = {_map(light.position), light.radius * Scale(_map).x};
  _backend->DrawDarkness(pixels, unlit, lit);
}

}  // namespace engine
