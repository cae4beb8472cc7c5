/*
 * Draws a sprite under its object's transform, either directly or through a copy whose alpha has
 * been multiplied by the masks. Draw chooses between plain, tiled and sliced drawing, and sends
 * renderers that interact with masks to MaskedSprite. That method notes the versions of its
 * inputs, compares them with those of the last build and computes pixels again only if they
 * differ. Masks reach it through one shared list, which they join in OnEnable and leave in
 * OnDisable, so it must not hold a mask beyond that. Bounds are cached in the same way, by
 * transform version, area and flips.
 */
#include "engine/graphics/sprite_renderer.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/objects/transform.h"

namespace engine {
namespace {

// Built on first use, so it does not depend on the order of static initialization. It holds plain
// pointers and owns nothing.
std::vector<SpriteMask*>& Masks() {
  static std::vector<SpriteMask*> masks;
  return masks;
}

// How much a mask covers a point, interpolated between its pixels.
class Cover {
 public:
  // toMask leads from the space of the drawn sprite to that of the mask.
  Cover(const Sprite& sprite, const Affine& toMask)
      : _pixels(sprite.GetTexture().PixelsToDraw()),
        _stride(sprite.GetTexture().Width()),
        _left(ToInteger(sprite.Area().x)),
        _bottom(ToInteger(sprite.Area().y)),
        _width(ToInteger(sprite.Area().width)),
        _height(ToInteger(sprite.Area().height)) {
    const float scale = sprite.PixelsPerUnit();
    // Pixel centres lie at halves, so half a pixel is taken off to make whole numbers mean
    // centres. An area 100 pixels wide with its pivot at 0.5 gives 49.5, midway between pixels 49
    // and 50.
    const Vec2 pivot = sprite.Pivot() * sprite.Area().Size() - Vec2{0.5f, 0.5f};
    _toPixel = Affine::Scale({scale, scale}, pivot) * toMask;
  }

  float At(Vec2 point) const {
    const Vec2 place = _toPixel(point);
    const float x = std::floor(place.x), y = std::floor(place.y);
    // Column -1 is still allowed because its right neighbour is column 0, which lets the edge fade
    // out. Testing before the casts also keeps far points from overflowing an int.
    if (x < -1 || y < -1 || x >= static_cast<float>(_width) || y >= static_cast<float>(_height)) return 0;
    const int column = static_cast<int>(x), row = static_cast<int>(y);
    const float right = place.x - x, up = place.y - y;
    // At x = 2.25, column 2 counts for 0.75 and column 3 for 0.25.
    const float low = Alpha(column, row) * (1 - right) + Alpha(column + 1, row) * right;
    const float high = Alpha(column, row + 1) * (1 - right) + Alpha(column + 1, row + 1) * right;
    return low * (1 - up) + high * up;
  }

 private:
  // Coordinates are relative to the sprite's area. Outside it the cover is 0, even where the
  // texture goes on with other pictures.
  float Alpha(int x, int y) const {
    if (x < 0 || y < 0 || x >= _width || y >= _height) return 0;
    return static_cast<float>(_pixels[static_cast<std::size_t>(_bottom + y) * _stride + _left + x].a) / 255;
  }

  std::span<const Pixel> _pixels;
  int _stride, _left, _bottom, _width, _height;
  Affine _toPixel;
};

REGISTER_COMPONENT(SpriteRenderer);
REGISTER_COMPONENT(SpriteMask);

}  // namespace

// The masked sprite, rebuilt only when something that it depends on has changed or moved.
struct SpriteRenderer::Masked {
  // The inputs of the last build and those of the current draw. They are swapped, not copied, so
  // both keep their storage.
  std::vector<std::uint64_t> madeFrom, now;
  std::unique_ptr<Sprite> sprite;
  std::vector<Pixel> pixels;

  // Whatever shapes the masked pixels has to be noted here, or a stale picture would be drawn.
  // Color and blend are left out because the painter applies them later. Sizes count in
  // thousandths of a unit, so 1.25 is noted as 1250.
  void NoteInputs(const SpriteRenderer& renderer, const Sprite& source) {
    now.clear();
    now.insert(now.end(),
               {source.Id(), source.GetTexture().Version(), renderer.GetTransform().Version(),
                static_cast<std::uint64_t>(renderer._flipX + 2 * renderer._flipY),
                static_cast<std::uint64_t>(renderer._mode), static_cast<std::uint64_t>(renderer._maskInteraction),
                static_cast<std::uint64_t>(ToInteger(renderer.Size().x * 1000)),
                static_cast<std::uint64_t>(ToInteger(renderer.Size().y * 1000))});
    for (const auto* mask : Masks()) {
      const auto shape = mask->GetSprite();
      // A mask without a sprite is noted too, so giving it one later causes a rebuild.
      now.insert(now.end(),
                 {mask->Id(), mask->GetTransform().Version(), shape.Id(), shape ? shape->GetTexture().Version() : 0u});
    }
  }
};

// Defined here because Masked is a complete type only in this file.
void SpriteRenderer::DeleteMasked::operator()(Masked* masked) const { delete masked; }

Vec2 SpriteRenderer::Size() const {
  if (_mode == SpriteMode::Tiled) return _size;
  return _sprite ? _sprite->Size() : Vec2();
}

// Needs a sprite, which callers check first. A size of 2 by 1 with the pivot at (0.5, 0) gives
// {-1, 0, 2, 1}.
Rect SpriteRenderer::LocalArea() const {
  const Vec2 size = Size(), pivot = _sprite->Pivot();
  return {-size.x * pivot.x, -size.y * pivot.y, size.x, size.y};
}

// The flip applies before the transform, so the sprite is mirrored about its own pivot.
Affine SpriteRenderer::ToWorld() const {
  return Affine::Of(GetTransform()) * Affine::Scale({_flipX ? -1.f : 1.f, _flipY ? -1.f : 1.f});
}

Rect SpriteRenderer::Bounds() const {
  if (!_sprite) return {};
  const Rect area = LocalArea();
  const int flip = _flipX + 2 * _flipY;
  // Comparing the area covers changes of sprite, mode and size in one test.
  if (_boundsVersion != GetTransform().Version() || _boundsArea != area || _boundsFlip != flip) {
    _bounds = ToWorld().Bounds(area);
    _boundsVersion = GetTransform().Version();
    _boundsArea = area;
    _boundsFlip = flip;
  }
  return _bounds;
}

void SpriteRenderer::Draw(Painter& painter) {
  if (!_sprite || _color.a <= 0) return;
  const Rect area = LocalArea();
  painter.SetMap(painter.Map() * ToWorld());
  painter.SetBlend(_blend);
  // This comes before the tests for tiling because the masked copy already contains the repeated
  // tiles.
  if (_maskInteraction != MaskInteraction::None) {
    painter.Draw(MaskedSprite(*_sprite, area), area, _color);
  } else if (_mode == SpriteMode::Tiled && _sprite->GetBorders().AreAny()) {
    painter.DrawSliced(*_sprite, area, _color);
  } else if (_mode == SpriteMode::Tiled) {
    painter.DrawTiled(*_sprite, area, _color);
  } else {
    painter.Draw(*_sprite, area, _color);
  }
}

const Sprite& SpriteRenderer::MaskedSprite(const Sprite& source, const Rect& area) {
  if (!_masked) _masked.reset(new Masked);
  auto& masked = *_masked;
  masked.NoteInputs(*this, source);
  // On the first call madeFrom is empty while now is not, so a sprite that does not exist yet is
  // never returned.
  if (masked.now == masked.madeFrom) return *masked.sprite;
  std::swap(masked.now, masked.madeFrom);

  const float scale = source.PixelsPerUnit();
  const int width = Clamp(CeilToInt(area.width * scale), 1, Texture::MaxASide);
  const int height = Clamp(CeilToInt(area.height * scale), 1, Texture::MaxASide);
  std::vector<Cover> covers;
  for (const auto* mask : Masks()) {
    const auto shape = mask->GetSprite();
    // From the renderer to the world, then into the mask. If no mask has a sprite, cover stays 0:
    // VisibleInside hides everything and VisibleOutside shows everything.
    if (shape) covers.emplace_back(*shape, Affine::Of(mask->GetTransform()).Inverse() * ToWorld());
  }
  const auto& cut = source.Area();
  const auto& texture = source.GetTexture();
  const auto pixels = texture.PixelsToDraw();
  const int left = ToInteger(cut.x), bottom = ToInteger(cut.y);
  const int tileWidth = Max(ToInteger(cut.width), 1), tileHeight = Max(ToInteger(cut.height), 1);
  masked.pixels.resize(static_cast<std::size_t>(width) * height);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      const Vec2 point = area.Low() + Vec2{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f} / scale;
      float cover = 0;
      // The strongest mask counts, so overlapping soft edges do not add up.
      for (const auto& c : covers) cover = Max(cover, c.At(point));
      const float visible = _maskInteraction == MaskInteraction::VisibleInside ? cover : 1 - cover;
      // The remainder repeats the tile from the lower left: with tiles 32 pixels wide, x = 70
      // reads column 6.
      Pixel pixel = pixels[static_cast<std::size_t>(bottom + y % tileHeight) * texture.Width() + left + x % tileWidth];
      // Adding a half rounds to the nearest value: 255 at 0.5 becomes 128.
      pixel.a = static_cast<std::uint8_t>(static_cast<float>(pixel.a) * visible + 0.5f);
      masked.pixels[static_cast<std::size_t>(y) * width + x] = pixel;
    }
  }
  const bool hasSize = masked.sprite && masked.sprite->Area().Size() == Vec2(Vec2Int{width, height});
  if (!hasSize) {
    masked.sprite = std::make_unique<Sprite>(std::make_shared<Texture>(width, height),
                                             Sprite::Cut{.pivot = source.Pivot(), .pixelsPerUnit = scale});
  }
  masked.sprite->GetTexture().SetPixels(masked.pixels);
  return *masked.sprite;
}

void SpriteMask::OnEnable() { Masks().push_back(this); }
void SpriteMask::OnDisable() { std::erase(Masks(), this); }

}  // namespace engine
